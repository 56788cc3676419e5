#include "ui/widgets/hud/HpMark.h"

#include "engine/render/Sprite.h"

namespace morvane {

REGISTER(HpMark)

void HpMark::InitMarks(int marksCnt) {
    if (std::exchange(m_marksCnt, marksCnt) != marksCnt) SetVerticesDirty();
}

void HpMark::OnPopulateMesh(MeshBuilder& mesh) {
    constexpr int LongEvery = 3;

    mesh.Clear();
    if (m_marksCnt <= 0) return;

    const Rect area = PixelAdjustedRect();
    const float spacing = area.width / static_cast<float>(m_marksCnt);
    for (int i = 0; i < m_marksCnt; ++i) {
        const float length = (i % LongEvery == 0 ? m_markLongFactor : m_markShortFactor) * area.height;
        const Rect downward{area.x + static_cast<float>(i) * spacing, area.Max().y, m_markShortWidth, -length};
        mesh.AddQuad(downward, MarkColor, {0, 0, 1, 1});
    }
}

}
