#pragma once

#include "core/Engine.h"
#include "engine/base/Ref.h"

#include <vector>

namespace morvane {

class ActionEvent;
class ActionState;
class Actor;
class AInstanceAble;
class GraphicActorAgent;
struct ParticleEventParameter;

// The part of GraphicActorAgent that executes the events of the actor's states, and keeps the objects and sounds that
// they start: it places them every frame, stops them, and takes over those that outlive their event.
class EventEffects {
public:
    explicit EventEffects(GraphicActorAgent& agent) : m_Agent(agent) {}

    // False if the event was dropped: by its trigger rate, the actor's death or the trigger module.
    bool Trigger(ActionState& state, ActionEvent& event);
    void Stop(ActionState* state, ActionEvent& event, bool bForce);
    void StopLater(ActionState* state, ActionEvent& event);
    void UpdateDelayedStops();
    static void Pause(ActionEvent& event, bool bPause);

    void Place(ActionEvent& event) const;
    void PlaceAll() const;
    void SetFreezed(bool bFreeze);

    // The object is frozen with the actor, and destroyed with it at the latest.
    void Adopt(AInstanceAble& able);
    void Forget(const AInstanceAble& able);
    void ForgetSound(uint32_t channel);
    void Clear();

private:
    // States and events are pooled: their Refs expire with the graph, before another actor can get them.
    struct Firing {
        Ref<ActionState> pState;
        Ref<ActionEvent> pEvent;
        bool operator==(const Firing&) const = default;
    };
    struct DelayStopEvent {
        Firing firing;
        int32_t delayTime; // the run time at which the stop was asked for
    };

    static void ShowParticle(Actor& actor, ActionEvent& event, const ParticleEventParameter& particle);
    void Execute(Actor& actor, ActionState& state, ActionEvent& event) const;
    int32_t RunTime() const;

    GraphicActorAgent& m_Agent;
    std::vector<Firing> m_vTriggeredActionEvent;
    std::vector<DelayStopEvent> m_vDelayStopEvents;
    std::vector<Ref<AInstanceAble>> m_vOtherAbles;
};

}
