/*
 * Compares only the x positions of a drag's begin and end; equal ones call neither callback.
 */
#include "ui/input/UISwapEvent.h"

namespace morvane {

REGISTER(UISwapEvent)

void UISwapEvent::OnEndDrag(PointerData& pointer) {
    if (pointer.position.x < m_vBeginPoint.x) OnSwapLeft();
    else if (pointer.position.x > m_vBeginPoint.x) OnSwapRight();
}

}
