#pragma once

#include "ui/input/EventTriggerListener.h"

namespace morvane {

// A pass-through area: lies over other UI and forwards its events to a target object, whose press feedback it plays. It
// raises no events of its own.
class UIPenetrate : public EventTriggerListener {
    TYPE(UIPenetrate, EventTriggerListener)
public:
    // Names the object below the target whose listener gets the events, if the target has none. If blank, the first.
    std::string SearchListenName;

    SceneObject* TriggerGo() const { return m_TriggerGo.Get(); }
    void TriggerGo(SceneObject* target);

    void CheckTargetListen();     // Finds the target's listener, unless it is known.
    bool bCommonListener() const; // Returns whether that listener is on the target itself.

    Transform& GetScaler() const override;
    void OnPointerGone(const PointerData& pointer) override;
    void OnPooled() override; // lets go of a target outside the pooled instance

protected:
    void Handle(UIEvent event, EventData& data) override;

private:
    void Forward(UIEvent event, EventData& data);

    Ref<SceneObject> m_TriggerGo;
    Ref<EventTriggerListener> m_Listener;
    uint32_t m_nForwarding = 0; // A bit for each UIEvent on its way, which the target may pass back here.

    FIELDS(m_TriggerGo, SearchListenName)
};

}
