/*
 * Turns what happens to an actor, such as states starting and ending, events, hits and buffs, into
 * work for three helpers: one runs the model's animation, one the objects and sounds of events,
 * one the particles and avatars at slots. State callbacks lead to PlayAction and StopAction, which
 * also drive the avatars' own animators. Each frame InnerUpdatePosition finishes the animation
 * before events and slots are updated. An object that ends is reported through OnInstanceAbleStop,
 * and both helpers that may hold it then forget it.
 */
#include "actor/model/GraphicActorAgent.h"

#include "actionevent/ActionEvent.h"
#include "actionevent/effects/ParticleUtils.h"
#include "actionevent/MoveEvents.h"
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "actor/attributes/ISvrActorData.h"
#include "actor/HitRecords.h"
#include "actor/model/EffectPlacement.h"
#include "actor/model/GraphicAnimationPlayer.h"
#include "config/sound/AudioUtil.h"
#include "core/Variables.h"
#include "engine/animation/Animator.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "framework/module/ABattleWorld.h"
#include "skill/buff/BufferState.h"

namespace morvane {

REGISTER(GraphicActorAgent)

// ---- Life

void GraphicActorAgent::Destroy() {
    m_Slots.ClearAvatars();
    Base::Destroy();
    m_Animation.Unload();
}

void GraphicActorAgent::Reset() {
    Base::Reset();
    m_Animation.Reset();
    m_Slots.HideAvatars();
}

void GraphicActorAgent::ResetRuntime() {
    Base::ResetRuntime();
    m_Slots.ClearParticles();
    m_Events.Clear();
}

void GraphicActorAgent::OnInnerLoadComplete(AActionGraphBinder* pBinder) {
    if (pBinder) m_Animation.Load(*pBinder);
    UpdateSotAvatars();
}

void GraphicActorAgent::OnUnloadObject() {
    Base::OnUnloadObject();
    m_Animation.Unload();
    m_Slots.LeaveModel();
}

void GraphicActorAgent::OnFreezed(bool bFreeze) {
    m_Animation.RefreshSpeed();
    m_Events.SetFreezed(bFreeze);
    m_Slots.SetFreezed(bFreeze);
}

// User data of another type is ignored, and so is the call in animator mode, which has no player.
// ActorActive does nothing with false, so this starts the reading of ActiveLoad clips only while
// IsStarting() is true.
void GraphicActorAgent::OnLogicCall(IUserData* takeData) {
    const auto* battle = As<ABattleWorld>(takeData);
    if (battle && GetAnimationPlayable()) GetAnimationPlayable()->ActorActive(battle->IsStarting());
}

void GraphicActorAgent::OnRenderLayer(int layer) {
    for (const auto& avatar : m_Slots.GetAvatars()) avatar->SetRenderLayer(layer);
}

void GraphicActorAgent::InnerUpdatePosition(FFloat fTime) {
    // The order matters: the animation is finished first, then it leads the avatars, and only then
    // are effects placed, so that they go by this frame's animation. Events whose delayed stop is
    // due are ended before the rest are placed.
    m_Animation.FinishFrame();
    for (const auto& avatar : m_Slots.GetAvatars()) m_Animation.Lead(*avatar);
    m_Events.UpdateDelayedStops();
    m_Events.PlaceAll();
    m_Slots.Update(fTime);
}

// ---- Animation

void GraphicActorAgent::PlayAction(ActionState* pAction) {
    ActorAnimation::Entry entry = pAction ? m_Animation.EntryOf(*pAction) : ActorAnimation::Entry();
    // This return also covers a null pAction, whose default Entry has hash 0; without it the lines
    // below would dereference null.
    if (entry.hash == 0) return;

    for (const auto& avatar : m_Slots.GetAvatars())
        if (avatar->animator)
            avatar->animator->CrossFadeInFixedTime(entry.hash, pAction->GetAnimationBlend().ToFloat(), entry.layer);
    m_Animation.Play(*pAction, entry);
}

void GraphicActorAgent::StopAction(ActionState* pAction, float fadeEndTime) {
    if (!pAction || !pAction->GetCore()) return;

    for (const auto& avatar : m_Slots.GetAvatars())
        if (avatar->animator) m_Animation.LeaveOverride(*pAction, *avatar->animator);
    m_Animation.Stop(*pAction, fadeEndTime);
}

void GraphicActorAgent::SetActionValue(const std::string& ParameID, float value) {
    SetActionValue(static_cast<int>(HashName(ParameID)), value);
}

FFloat GraphicActorAgent::GetActionPlayTime(const ActionState* pState) const {
    return pState ? m_Animation.PlayTime(*pState) : 0;
}

FFloat GraphicActorAgent::GetActionPlayNormalTime(const ActionState* pState) const {
    return pState ? m_Animation.PlayNormalTime(*pState) : 0;
}

bool GraphicActorAgent::BeforeStateBegin(ActionState* pState) {
    // A state that begins before the actor has loaded gets no animation here, and neither does a
    // dummy. The result is true in either case, so the missing animation is not reported to the
    // caller.
    if (m_pActor && m_pActor->IsLoadComplete() && !pState->IsDummy()) PlayAction(pState);
    return true;
}

bool GraphicActorAgent::BeforeStateUpdate(ActionState* pState) {
    m_Animation.BeforeStateUpdate(*pState);
    return true;
}

void GraphicActorAgent::AfterStateUpdate(ActionState* pState) { m_Animation.AfterStateUpdate(*pState); }

bool GraphicActorAgent::BeforeStateEnd(ActionState* pState, float fadeEndTime) {
    if (!pState->IsDummy()) StopAction(pState, fadeEndTime);
    return Base::BeforeStateEnd(pState, fadeEndTime);
}

void GraphicActorAgent::OnActionStateParameterValue(ActionState* pState, float fValue) {
    if (pState->IsRunning()) m_Animation.SetBlendValue(*pState, fValue);
}

bool GraphicActorAgent::OnStuckBegin(ActionState*) {
    m_Animation.RefreshSpeed();
    return true;
}

void GraphicActorAgent::OnStuckEnd(ActionState*) { m_Animation.RefreshSpeed(); }

// ---- Events

void GraphicActorAgent::OnTriggerEvent(ActionState* pState, ActionEvent* pEvent) {
    if (pState && pEvent && m_Events.Trigger(*pState, *pEvent)) Base::OnTriggerEvent(pState, pEvent);
}

void GraphicActorAgent::OnStopEvent(ActionState* pState, ActionEvent* pEvent) {
    // The base call may give the state or the event back to its pool. The Refs expire in that
    // case, so the code after it uses them and not the raw pointers: a lost event ends the method,
    // and a lost state is passed on as null.
    Ref<ActionState> state = pState;
    Ref<ActionEvent> event = pEvent;
    Base::OnStopEvent(pState, pEvent);
    if (!event || !event->m_pCore) return;

    // A move without a speed, which places its mover at once, has kept the start in the event. The mover is this actor,
    // unless the event has moved the target to it. The next firing may find no target, and then keeps no start.
    const auto* move = As<MoveToTargetEventParameter>(event->m_pCore);
    const auto* start = move && !move->bReverse ? event->GetRuntimeBind().Get<Variable3>() : nullptr;
    // A killed actor stays where it is. The start is cleared on the next line in either case, so a
    // second stop of the same event can't move the actor back again.
    if (start && m_pActor && !m_pActor->IsKilled()) m_pActor->SetPosition(start->ToVector3());
    if (move) event->SetRuntimeBind({}, true);

    if (event->m_pCore->delayStopWithAction()) m_Events.StopLater(state.Get(), *event);
    else m_Events.Stop(state.Get(), *event, false);
}

// Goes straight to Stop, without the delay that OnStopEvent grants some events, and without moving
// the actor back to a kept start.
void GraphicActorAgent::DoStopEvent(ActionState* pState, ActionEvent* pEvent, bool bForce) {
    if (pEvent) m_Events.Stop(pState, *pEvent, bForce);
}

void GraphicActorAgent::PauseEvent(ActionEvent* pEvent, bool bPause) {
    if (pEvent) EventEffects::Pause(*pEvent, bPause);
}

void GraphicActorAgent::UpdateEventPosition(ActionEvent* pEvent) {
    if (pEvent) m_Events.Place(*pEvent);
}

void GraphicActorAgent::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (IsGone(eType)) OnInstanceAbleStop(pAble);
}

void GraphicActorAgent::OnInstanceAbleStop(AInstanceAble* pLaunchData) {
    // Which helper holds the object isn't known here, so both are told.
    if (!pLaunchData) return;
    m_Events.Forget(*pLaunchData);
    m_Slots.Forget(*pLaunchData);
}

// ---- Particles

int GraphicActorAgent::CreateParticle(const std::string& strParaticle, const Vector3& offset,
    const Vector3& eulerAngleOffset, float fScale, const std::string& strSlot, ESlotBindBit bit, float fLifeTime,
    float fParticleSpeed, bool bVisibleSyncOwner) {
    // There are two ways. If the actor has the slot, the particle is handed to m_Slots and gets
    // its id there. Otherwise an object is spawned through a request and 0 is returned, so
    // StopParticle can't end it.
    if (!m_pActor) return 0;
    if (!(fScale > 0)) fScale = 1;

    FVector3 slotOffset;
    if (Transform* slot = m_pActor->GetEventSlot(strSlot, slotOffset))
        return m_Slots.AddParticle(strParaticle,
            {strSlot, slot, offset, eulerAngleOffset, bit, fScale, fLifeTime, fParticleSpeed, bVisibleSyncOwner,
                slotOffset});

    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(strParaticle, true);
    if (!request) return 0;

    ParticleUtils::Placement placement{offset, eulerAngleOffset, DyncmicTransformCollects::FindTransformByName(strSlot),
        static_cast<uint8_t>(bit), fLifeTime, fParticleSpeed, fScale};
    // With no transform to follow, the offset becomes a world position: an offset of (0, 1, 0)
    // with the actor at (5, 0, 3) gives (5, 1, 3). It is added along the world's axes, so a caller
    // whose offset is relative to the actor's facing must turn it first, as PlayOnHitEffect does
    // with AlongAxes.
    if (!placement.slot) {
        placement.position += Vector3(m_pActor->GetPosition());
        placement.euler += FacingOf(*m_pActor);
    }
    ParticleUtils::Describe(*request, *this, placement);
    request->OnCallback = {this, &GraphicActorAgent::OnOtherSpawnFrameCallback};
    return 0;
}

int GraphicActorAgent::CreateParticleExplicit(const std::string& strParticle, const Vector3& offset,
    const Vector3& eulerAngleOffset, Transform* pTrans, float fScale, ESlotBindBit bit, float fLifeTime,
    float fParticleSpeed, bool bVisibleSyncOwner) {
    std::string_view slot = pTrans ? pTrans->Name() : std::string_view();
    return m_Slots.AddParticle(strParticle,
        {slot, pTrans, offset, eulerAngleOffset, bit, fScale > 0 ? fScale : 1, fLifeTime, fParticleSpeed,
            bVisibleSyncOwner});
}

void GraphicActorAgent::StopParticle(int nId) {
    if (nId != 0) m_Slots.StopParticle(nId);
}

void GraphicActorAgent::OnOtherSpawnFrameCallback(InstanceOperiaon& pCb) {
    ParticleUtils::OnSpawnFrameHit(pCb);

    AInstanceAble* able = pCb.GetAble();
    // The object arrives after CreateParticle has returned, and by then it may have been recycled
    // or the actor destroyed. Adopting it is what ties an object without an id to the actor's
    // freeze and end.
    if (able && !able->IsRecyled() && m_pActor && !m_pActor->IsDestroy()) m_Events.Adopt(*able);
}

void GraphicActorAgent::PlayOnHitEffect(const std::vector<ActorAttackData>& attack_data, EVolumeType eAttackVolume) {
    const ActionState* state = m_pActor ? m_pActor->GetCurrentRuningActionState() : nullptr;
    const BoundFrame* frame = state ? state->GetFirstFrameByType(eAttackVolume) : nullptr;
    if (!frame) return;

    const ActionFrame& hit = *frame->pAction;
    if (!hit.sound_hit.empty()) AudioUtil::PlayEffect(hit.sound_hit);
    if (hit.target_effect_hit.empty()) return;

    auto show = [&](const Vector3& offset) {
        CreateParticle(hit.target_effect_hit, offset, {}, 1, {}, ESlotBindBit::All, -1, -1, true);
    };
    const Vector3& offset = hit.target_effect_hit_offset;
    show(Vector3(m_pActor->AlongAxes(offset)));

    for (const ActorAttackData& attack : attack_data) {
        if (!attack.target_ptr) continue;

        Vector3 away = Vector3(m_pActor->GetPosition()) - Vector3(attack.target_ptr->GetPosition());
        // The height is dropped before normalising, so it doesn't shorten the horizontal part: a
        // difference of (3, 7, 4) becomes (0.6, 0, 0.8). With an offset of (2, 1, 5) show then
        // gets (1.2, 1, 1.6); offset.z isn't used in this loop.
        away = Normalize(Vector3{away.x, 0, away.z});
        show({away.x * offset.x, offset.y, away.z * offset.x});
    }
}

void GraphicActorAgent::OnBeginBuffer(BufferState* buff) {
    if (!buff) return;
    Base::OnBeginBuffer(buff);

    // Filed under the buff's id, by which OnEndBuffer finds and stops it.
    if (!buff->begin_effect.empty())
        CreateBufferSlotParticle(buff->id, buff->parent_slot, buff->begin_effect, buff->offset, buff->rotateOffset,
            static_cast<ESlotBindBit>(buff->bindBit), buff->begin_scale, true);
    if (!buff->begin_sound.empty()) AudioUtil::PlayEffect(buff->begin_sound);
}

void GraphicActorAgent::OnBufferTick(BufferState* buff) {
    // A tick's effect isn't filed under the buff, and its id is dropped, so OnEndBuffer can't stop
    // it. This life span ends it instead.
    constexpr float LifeSeconds = 10;
    if (!buff) return;

    if (!buff->step_effect.empty())
        CreateParticle(buff->step_effect, buff->offset, buff->rotateOffset, 1, buff->parent_slot, ESlotBindBit::None,
            LifeSeconds, -1, true);
    if (!buff->step_sound.empty()) AudioUtil::PlayEffect(buff->step_sound);
}

void GraphicActorAgent::OnEndBuffer(BufferState* buff, bool bDeleteOnly) {
    if (buff) StopBufferSlotParticles(buff->id);
    Base::OnEndBuffer(buff, bDeleteOnly);
}

void GraphicActorAgent::CreateBufferSlotParticle(uint32_t nBufferId, const std::string& strSlot,
    const std::string& strFile, const Vector3& offset, const Vector3& rotateOffset, ESlotBindBit bit, float scaleFactor,
    bool bVisibleSyncOwner) {
    m_Slots.AddBuffParticle(
        nBufferId, strFile, {strSlot, nullptr, offset, rotateOffset, bit, scaleFactor, -1, -1, bVisibleSyncOwner});
}

void GraphicActorAgent::UpdateSlotParticlePosition(SoltParticle* pParticle) {
    if (pParticle) m_Slots.Place(*pParticle);
}

void GraphicActorAgent::UpdateBufferPosition(std::span<SoltParticle* const> vParticles) {
    for (SoltParticle* particle : vParticles) UpdateSlotParticlePosition(particle);
}

// ---- Avatars

void GraphicActorAgent::UpdateSotAvatars() {
    if (!m_pActor) return;

    const auto* serverData = m_pActor->GetActorParameter()->GetSvrData().As<ISvrActorData>();
    const ActionStateGraph* graph = m_pActor->GetActionStateGraph();
    // A list in the server data wins even when it is empty: the present avatars are then cleared
    // and none are created from the graph.
    if (serverData && serverData->GetSlotAvatars()) CreateSlotAvatars(serverData->GetSlotAvatars());
    else if (graph) CreateSlotAvatars(graph->GetSlotAvatars());
}

void GraphicActorAgent::CreateSlotAvatars(const std::vector<SlotAvatar>* avatars) {
    if (!avatars) return;

    const std::vector<SlotAvatar> descriptions = *avatars; // an avatar's action may free the graph that lists them
    // The old avatars must go first, because the new ones are numbered from 0 again and would
    // share their ids.
    m_Slots.ClearAvatars();
    for (int id = 0; id < std::ssize(descriptions); ++id) CreateSlotAvatar(descriptions[id], id);
}

void GraphicActorAgent::CreateSlotAvatar(const SlotAvatar& slot_avatar, int slotGuid) {
    m_Slots.AddAvatar(slot_avatar, slotGuid);
}

}
