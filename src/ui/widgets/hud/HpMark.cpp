/*
 * Builds the tick quads of a health bar, with a rebuild requested only when InitMarks really
 * changes the count.
 */
#include "ui/widgets/hud/HpMark.h"

#include "engine/base/Assign.h"
#include "engine/render/Sprite.h"
#include "ui/widgets/list/ListGeometry.h"

#include <cmath>

namespace morvane {

REGISTER(HpMark)

void HpMark::InitMarks(int marksCnt) {
    if (Assign(m_marksCnt, marksCnt)) SetVerticesDirty();
}

void HpMark::OnPopulateMesh(MeshBuilder& mesh) {
    constexpr int LongEvery = 3;

    mesh.Clear();
    const Rect area = PixelAdjustedRect();
    const int count = std::min(m_marksCnt, SaturatedCount(std::ceil(area.width))); // more would only cover each other
    if (count <= 0) return;

    const float spacing = area.width / static_cast<float>(count);
    for (int i = 0; i < count; ++i) {
        const float length = (i % LongEvery == 0 ? m_markLongFactor : m_markShortFactor) * area.height;
        // The negative height makes the quad hang down from the top edge. Ten marks on a width of
        // 100 start at offsets 0, 10 and so on to 90, so none begins at the right edge.
        const Rect downward{area.x + static_cast<float>(i) * spacing, area.Max().y, m_markShortWidth, -length};
        mesh.AddQuad(downward, MarkColor, {0, 0, 1, 1});
    }
}

}
