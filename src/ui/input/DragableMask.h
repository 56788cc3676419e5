#pragma once

#include "core/Engine.h"
#include "engine/ui/events/UIEventReceiver.h"

#include <optional>

namespace morvane {

// Follows a drag along one axis, between two local positions.
class DragableMask : public UIEventReceiver {
    TYPE(DragableMask, UIEventReceiver)
public:
    void Init(bool isHorizontal, float min, float max);
    void OnDrag(PointerData& pointer) override;
    void OnPooled() override; // back to where it was before the first drag

private:
    bool m_IsHorizontal = false;
    float m_Min = 0, m_Max = 0;
    std::optional<Vector3> m_PlaceBefore;

    FIELDS(m_IsHorizontal, m_Min, m_Max)
};

}
