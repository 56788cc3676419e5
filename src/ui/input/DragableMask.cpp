/*
 * Moves the mask by each drag step along its axis and holds it within the stored range.
 */
#include "ui/input/DragableMask.h"

#include "engine/ui/core/UIRect.h"
#include "ui/UIKits.h"

namespace morvane {

REGISTER(DragableMask)

void DragableMask::Init(bool isHorizontal, float min, float max) {
    m_IsHorizontal = isHorizontal;
    m_Min = min;
    m_Max = max;
}

void DragableMask::OnDrag(PointerData& pointer) {
    const Axis axis = m_IsHorizontal ? Axis::Horizontal : Axis::Vertical;
    Vector2 position{GetTransform().LocalPosition().x, GetTransform().LocalPosition().y};
    // In a range of 0 to 100, a mask at 90 that is dragged by 30 canvas units stops at 100. If
    // m_Min exceeds m_Max, m_Min wins.
    Along(position, axis) =
        std::max(m_Min, std::min(Along(position + pointer.delta / UIKits::GetCanvasScaler(), axis), m_Max));
    GetTransform().SetLocalPosition({position.x, position.y, 0});
}

}
