#pragma once

#include "ui/input/EventTriggerListener.h"

namespace morvane {

// A listener that also reports a held press, again and again, and that a locked feature disables. Both need the
// framework's unlock manager: without one it is a plain listener.
class LongPressTrigger : public EventTriggerListener {
    TYPE(LongPressTrigger, EventTriggerListener)
public:
    uint32_t unlockID = 0;     // The feature whose lock applies, or 0.
    float IntervalTime = 0.3f; // Game seconds until the first OnLongpress, and between the following ones.
    Event<SceneObject*> OnLongpress, OnNormalClick;

    void Reset();

    void Update() override;
    void OnPooled() override;
    void OnDisable() override;
    void OnPointerDown(PointerData& pointer) override;
    void OnPointerUp(PointerData& pointer) override;
    void OnPointerClick(PointerData& pointer) override;
    void OnPointerExit(PointerData& pointer) override;
    void OnPointerGone(const PointerData& pointer) override;

private:
    enum class Lock { NoManager, Locked, Open };
    Lock ReadLock() const;

    bool m_bIsPointDown = false, m_bPressRefused = false;
    double m_fLastInvokeTime = 0;
    float m_fCumulateTime = 0;

    FIELDS(unlockID, IntervalTime)
};

}
