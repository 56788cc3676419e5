#pragma once

#include "core/Engine.h"
#include "engine/ui/events/UIEventReceiver.h"
#include "framework/instance/PooledPart.h"

namespace morvane {

// Reports a drag that ends left or right of where it began, however short.
class UISwapEvent : public UIEventReceiver {
    TYPE(UISwapEvent, UIEventReceiver)
public:
    Callback<> OnSwapLeft, OnSwapRight;

    void OnPooled() override { DropOutside(*this, OnSwapLeft, OnSwapRight); }
    void OnBeginDrag(PointerData& pointer) override { m_vBeginPoint = pointer.position; }
    void OnDrag(PointerData&) override {} // Only a receiver of drags gets their begin and end.
    void OnEndDrag(PointerData& pointer) override;

private:
    Vector2 m_vBeginPoint;
};

}
