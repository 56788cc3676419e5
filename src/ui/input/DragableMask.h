/*
 * Declares a mask that hands its position to KeepForNextUse when a drag begins, before OnDrag
 * changes it.
 */
#pragma once

#include "core/Engine.h"
#include "engine/ui/events/UIEventReceiver.h"
#include "ui/tween/KeepForNextUse.h"

namespace morvane {

// Follows a drag along one axis, between two local positions.
class DragableMask : public UIEventReceiver {
    TYPE(DragableMask, UIEventReceiver)
public:
    void Init(bool isHorizontal, float min, float max);
    void OnBeginDrag(PointerData&) override { KeepForNextUse(&GetTransform(), EKeptProperty::Position); }
    void OnDrag(PointerData& pointer) override;

private:
    bool m_IsHorizontal = false;
    // Until Init or the authored fields set a range, the mask is held at 0 on its axis.
    float m_Min = 0, m_Max = 0;

    FIELDS(m_IsHorizontal, m_Min, m_Max)
};

}
