#pragma once

#include "core/Engine.h"
#include "engine/ui/graphics/UIImage.h"

namespace morvane {

// Evenly spaced ticks that hang from the top edge of a health bar. Every third one is longer.
class HpMark : public UIImage {
    TYPE(HpMark, UIImage)
public:
    Color MarkColor;
    float m_markShortWidth = 3;
    float m_markShortFactor = 0.5f, m_markLongFactor = 0.7f; // lengths, as fractions of the height

    void InitMarks(int marksCnt);

    void OnPopulateMesh(MeshBuilder& mesh) override;

private:
    int m_marksCnt = 10;

    FIELDS(MarkColor, m_markShortWidth, m_markShortFactor, m_markLongFactor, m_marksCnt)
};

}
