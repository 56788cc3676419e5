/*
 * Fires the effect and sound events of action states and looks after what they start until it
 * ends. Trigger checks and lists an event, shows a particle itself or runs the event through the
 * game's event system, and places the object if there is one. Stop ends what the event started, or
 * hands its object to m_vOtherAbles, which outlives the event's hold on it. PlaceAll, SetFreezed,
 * Forget and ForgetSound walk these lists. Several calls reach code that may free an event or
 * change a list, so references are tested again afterwards and entries are taken out beforehand.
 */
#include "actor/model/EventEffects.h"

#include "actionevent/ActionEvent.h"
#include "actionevent/EffectEvents.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actionevent/TriggerEvents.h"
#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "actor/model/EffectPlacement.h"
#include "actor/model/GraphicActorAgent.h"
#include "config/sound/AudioUtil.h"
#include "core/Wrapping.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/BaseConfig.h"

namespace morvane {

static constexpr int StopDelayMilliseconds = 1000;
static constexpr float DefaultLifeSeconds = 10;
static constexpr Vector3 HiddenEventPosition{-10000, -10000, -10000};

// ---- Firing

bool EventEffects::Trigger(ActionState& state, ActionEvent& event) {
    Actor* actor = m_Agent.GetActor();
    AFrameworkModule* game = actor ? actor->GetGameModule() : nullptr;
    const BaseEventParameter* parameter = event.m_pCore.Get();
    if (!game || !parameter || !game->CheckerRandom(parameter->triggerRate)) return false;
    if ((actor->IsKilled() && !parameter->canTriggerAfterKilled) || actor->IsDestroy()) return false;
    if (!game->eventSystem() || !game->eventSystem()->CanTrigger(*parameter)) return false;

    // Listed first: executing the event may end its state, and so stop the event.
    const Firing firing{&state, &event};
    // An event that fires again while listed must not be listed twice, or it would be placed and
    // frozen twice. Its pending stop is dropped as well, since that would cut the new run short.
    if (!std::ranges::count(m_vTriggeredActionEvent, firing)) m_vTriggeredActionEvent.push_back(firing);
    std::erase_if(m_vDelayStopEvents, [&](const DelayStopEvent& stop) { return stop.firing == firing; });

    if (!actor->IsFreezed()) event.OnFreezed(false); // it may have left the list during a freeze
    m_Agent.PrepareEvent(state, event);
    // `firing` holds references that turn null, while `event` itself must not be touched once
    // PrepareEvent or the event's execution has freed it.
    if (firing.pEvent && !event.bSkip) {
        const auto* particle = As<ParticleEventParameter>(parameter);
        if (particle && !state.IsDummy()) ShowParticle(*actor, event, *particle);
        else if (parameter->Is<SoundEventParameter>() && !actor->IsVisible()) event.bSkip = true;
        else Execute(*actor, state, event);
    }

    // Placed at once if an object is already there. One that is still being spawned has not
    // reached the event yet, and Place returns.
    if (firing.pEvent) Place(event);
    return firing.pState && firing.pEvent;
}

void EventEffects::ShowParticle(Actor& actor, ActionEvent& event, const ParticleEventParameter& particle) {
    event.bSkip = true;

    // An object kept from an earlier firing is used again. A speed below 0 leaves the controller's
    // as it is, and a life time of -1 becomes 10 seconds.
    if (auto* controller = As<AParticleController>(event.pObject)) {
        if (particle.speed >= 0) controller->SetSpeed(particle.speed);
        controller->SetLifeTime(particle.lifeTime < 0 ? DefaultLifeSeconds : particle.lifeTime);
        if (!controller->IsLooping()) controller->Play();
        event.OnFreezed(actor.IsFreezed());
    }
    if (event.pObject) return;

    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(particle.partile, true);
    if (!request) return;
    request->userData0 = &actor;
    request->pByParent = ARootsHandler::ParticlesRoot();
    request->OnSign = {&event, &ActionEvent::OnSign};
    request->OnCallback = {&event, &ActionEvent::OnSpawnObject};
    event.SetInstanceOperiaon(request);
}

void EventEffects::Execute(Actor& actor, ActionState& state, ActionEvent& event) const {
    m_Agent.OnExecuteEvent(state, event);

    AEventSystemTrigger& trigger = *actor.GetGameModule()->eventSystem();
    trigger.Begin();
    trigger.ATuserData(&actor);
    trigger.pActionEvent(&event);
    trigger.TriggerActorActionState = &state;
    trigger.TriggerActorActionStateParam = state.GetStateParam();
    trigger.nTriggerActorID = actor.GetInstanceID();
    trigger.nAttackGroup = actor.GetAttackGroup();
    // All bits but the group's own, with % applied before the shift. Group 3 gives 0xFFFFFFF7, and
    // so does group 35.
    trigger.nAttackGroupFiler = ~(1u << actor.GetAttackGroup() % 32);
    trigger.TriggerActorDir = actor.GetDirection();

    trigger.bUsedEventOffset = false;
    m_Agent.GetEventPosition(&event, trigger.TriggerEventPos);
    trigger.TriggerEventRealPos = trigger.TriggerEventPos;

    trigger.OnTriggerEvent(event.m_pCore.Get());
    trigger.End();
}

// ---- Stopping

int32_t EventEffects::RunTime() const {
    const Actor* actor = m_Agent.GetActor();
    const AFrameworkModule* game = actor ? actor->GetGameModule() : nullptr;
    return game ? static_cast<int32_t>(game->GetRunTime()) : 0;
}

void EventEffects::StopLater(ActionState* state, ActionEvent& event) {
    // Appended with the present time, so the list stays in order of age, which UpdateDelayedStops
    // relies on.
    m_vDelayStopEvents.push_back({{state, &event}, RunTime()});
}

void EventEffects::UpdateDelayedStops() {
    while (!m_vDelayStopEvents.empty()) {
        const DelayStopEvent oldest = m_vDelayStopEvents.front();
        // WrapSub keeps the difference right when the 32-bit clock wraps. A stop asked for at 5000
        // still waits at 6000 and runs from 6001 on. If the oldest is not due, none of the later
        // ones is.
        if (WrapSub(RunTime(), oldest.delayTime) <= StopDelayMilliseconds) return;

        // Taken out before Stop, which may change the list.
        m_vDelayStopEvents.erase(m_vDelayStopEvents.begin());
        if (oldest.firing.pEvent) Stop(oldest.firing.pState.Get(), *oldest.firing.pEvent, true);
    }
}

void EventEffects::Stop(ActionState* state, ActionEvent& event, bool bForce) {
    const BaseEventParameter* parameter = event.m_pCore.Get();
    if (!parameter) return;

    const Firing firing{state, &event};
    // A kept event is not stopped even by force. Forced and kept, its object goes to Adopt and
    // lives on; forced and not kept, a particle is recycled first and nothing is left to adopt.
    // With none of the three flags and no force, the event only leaves the list and keeps its
    // object.
    const bool isKept = parameter->stopKeeped();
    const bool isStopping = !isKept && (parameter->stopWithAction() || bForce);
    const bool isHandedOver = parameter->clearWithAction() || bForce;
    const bool showsObject = parameter->Is<ParticleEventParameter>() || parameter->Is<InstanceEventParameter>();
    const bool playsSound = parameter->Is<SoundEventParameter>();
    if (!isKept) std::erase(m_vTriggeredActionEvent, firing);
    if (parameter->stopWithAction()) m_Agent.PauseEvent(&event, false);

    // The calls that follow reach game code, which may free the event.
    if (isStopping && playsSound && firing.pEvent) {
        event.sound3D = false;
        // Set to 0 before the call, so that a ForgetSound during it finds no match.
        if (uint32_t sound = std::exchange(event.sound, 0)) AudioUtil::StopEffect(static_cast<int>(sound));
    }
    // The object is taken off the event first: recycling calls Forget, which would otherwise find
    // it here.
    if (isStopping && showsObject && firing.pEvent)
        if (AInstanceAble* able = std::exchange(event.pObject, nullptr).Get()) able->RecyleDestroy(2);
    if (isStopping && firing.pEvent) event.SetRuntimeBind({}, true);

    if (isHandedOver && firing.pEvent)
        if (AInstanceAble* able = std::exchange(event.pObject, nullptr).Get()) Adopt(*able);

    // The end of a freeze no longer reaches an event that has left the list, or a sound that it forgets.
    if ((isHandedOver || !isKept) && firing.pEvent) event.OnFreezed(false);

    if (!isHandedOver || !firing.pEvent) return;
    event.SetRuntimeBind({}, false);
    // Forgotten, not stopped: a sound that was not ended above plays on.
    event.sound = 0;
}

void EventEffects::Pause(ActionEvent& event, bool bPause) {
    if (As<SoundEventParameter>(event.m_pCore) && event.sound) {
        if (bPause) AudioUtil::PauseEffect(static_cast<int>(event.sound));
        else AudioUtil::ResumeEffect(static_cast<int>(event.sound));
    }

    const auto* particle = As<ParticleEventParameter>(event.m_pCore);
    auto* controller = As<AParticleController>(event.pObject);
    if (!particle || particle->stopKeeped() || !controller) return;
    if (bPause) controller->Pause();
    else controller->Resume();
}

// ---- Placing

// `Record` is a particle or an instance event.
template<class Record>
static void PlaceEventObject(
    const GraphicActorAgent& agent, ActionEvent& event, const Record& record, bool hidesWithOwner) {
    const Actor& actor = *agent.GetActor();
    AInstanceAble& able = *event.pObject;
    if (!actor.IsVisible() && hidesWithOwner) {
        event.bSpawnTransform = true; // it comes back even without the Position bit
        return able.SetPosition(HiddenEventPosition);
    }

    const std::string& slot = record.parent_slot;
    const Vector3& offset = record.offset;
    FVector3 slotOffset;
    const Transform* anchor = nullptr;
    // An actor that is not visible never gets an anchor, so its effects are placed from its final
    // position further down.
    if (actor.IsVisible() && slot == "CameraRoot") anchor = DyncmicTransformCollects::FindTransformByName(slot);
    else if (actor.IsVisible() && slot != "Root") anchor = actor.GetEventSlot(slot, slotOffset);

    EffectPlacement placement;
    if (anchor) {
        bool turns = record.bindBit & static_cast<uint8_t>(ESlotBindBit::Rotation);
        // With the Rotation bit the record's offset turns with the anchor, otherwise it stays
        // along the world's axes. The slot's own offset is added as it is in both cases.
        Vector3 shift = (turns ? anchor->TransformDirection(offset) : offset) + Vector3(slotOffset);
        placement = {shift + anchor->Position(), anchor->EulerAngles(), anchor->LossyScale()};
    } else {
        FVector3 position;
        if (actor.IsVisible()) {
            agent.GetEventPosition(&event, position);
            // The frame's fall has taken a standing actor into the ground, and is yet to be undone.
            if (!actor.FindBindSlot(slot)) position += actor.GetPositionNoAgent(true) - actor.GetPositionNoAgent(false);
        } else position = actor.GetFinalPosition() + actor.AlongAxes(offset);
        placement = {Vector3(position), Vector3(actor.GetEulerAngle()), Vector3(actor.GetScale())};
    }

    placement.eulerAngles += record.euler;
    // After all offsets, so that none of them can move the effect off the middle.
    if (slot == CenterRodeSlot) placement.position.x = 0;
    placement.ApplyTo(able, record.bindBit, record.scale, event.bSpawnTransform, actor);

    // A model that was hidden returns to its actor only after this call, so its slots are still out of sight.
    const AInstanceAble* model = actor.GetObjectAble();
    // While the flag stays set, the next call sets the position again even without the Position
    // bit.
    if (!anchor || !model || model->GetPosition() != BaseConfig::INVAILD_POS) event.bSpawnTransform = false;
}

void EventEffects::Place(ActionEvent& event) const {
    if (!event.pObject || !m_Agent.GetActor()) return;

    // A particle decides by its record whether it hides with the actor; an instance does so in any
    // case.
    if (const auto* particle = As<ParticleEventParameter>(event.m_pCore))
        PlaceEventObject(m_Agent, event, *particle, particle->visibleSyncOwner);
    else if (const auto* instance = As<InstanceEventParameter>(event.m_pCore))
        PlaceEventObject(m_Agent, event, *instance, true);
}

void EventEffects::PlaceAll() const {
    for (const Firing& firing : m_vTriggeredActionEvent)
        if (firing.pEvent) Place(*firing.pEvent);
}

void EventEffects::SetFreezed(bool bFreeze) {
    // By value, so that the references outlive a list that OnFreezed changes. The loops go by
    // index for the same reason.
    auto freeze = [bFreeze](const Firing firing) {
        if (firing.pEvent) firing.pEvent->OnFreezed(bFreeze);
    };
    for (size_t i = 0; i < m_vTriggeredActionEvent.size(); ++i) freeze(m_vTriggeredActionEvent[i]);
    for (size_t i = 0; i < m_vDelayStopEvents.size(); ++i) freeze(m_vDelayStopEvents[i].firing);
    for (size_t i = 0; i < m_vOtherAbles.size(); ++i)
        if (m_vOtherAbles[i]) m_vOtherAbles[i]->OnFreezed(bFreeze);
}

// ---- Objects and sounds that end elsewhere

void EventEffects::Adopt(AInstanceAble& able) {
    able.RegisterCallback(&m_Agent);
    m_vOtherAbles.emplace_back(&able);
}

void EventEffects::Forget(const AInstanceAble& able) {
    std::erase_if(m_vOtherAbles, [&](const Ref<AInstanceAble>& other) { return !other || other.Get() == &able; });
    std::erase_if(m_vTriggeredActionEvent, [&](const Firing& firing) {
        if (!firing.pEvent) return true;
        if (firing.pEvent->pObject.Get() != &able) return false;

        firing.pEvent->pObject = nullptr;
        return !firing.pEvent->HasCatchData();
    });
}

void EventEffects::ForgetSound(uint32_t channel) {
    std::erase_if(m_vTriggeredActionEvent, [&](const Firing& firing) {
        // 0 is the channel of an event without a sound, so it must not match.
        if (!firing.pEvent || channel == 0 || firing.pEvent->sound != channel) return false;

        firing.pEvent->sound = 0;
        firing.pEvent->sound3D = false;
        return !firing.pEvent->HasCatchData();
    });
}

void EventEffects::Clear() {
    m_vDelayStopEvents.clear();
    // Moved out first, so that a Forget called meanwhile finds an empty list and cannot disturb
    // the loop.
    for (const Firing& firing : std::exchange(m_vTriggeredActionEvent, {}))
        if (firing.pEvent) firing.pEvent->Clear();

    // One at a time: each recycling calls Forget, possibly for others too.
    while (!m_vOtherAbles.empty()) {
        Ref<AInstanceAble> able = m_vOtherAbles.back();
        m_vOtherAbles.pop_back();
        if (able) able->Destroy();
    }
}

}
