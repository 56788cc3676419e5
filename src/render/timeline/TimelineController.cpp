/*
 * Runs a director as a cut scene, tells the callers when it starts and ends, and keeps bound
 * objects at its slots. Play queues a callback and starts the director, whose played event leads
 * to OnPlayTimeline, which reports the start and takes the camera over. The exits empty m_Waiting
 * before they report false, so a callback hears of the end once and may queue a new play. Marks of
 * m_Plays tell code that has called out whether a newer play has begun meanwhile. InitTracks pairs
 * slots with tracks by name before the first binding, and LateUpdate then moves what is bound.
 */
#include "render/timeline/TimelineController.h"

#include "actor/Actor.h"
#include "config/actions/AUserActionManager.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Engine.h"
#include "framework/module/ModuleManager.h"
#include "render/camera/CameraKit.h"
#include "render/timeline/EventTrack.h"
#include "startup/host/GameFramework.h"
#include "world/EActorType.h"
#include "world/ETerrainHeightType.h"

#include <algorithm>
#include <utility>

namespace morvane {

REGISTER(TimelineController)
REGISTER(TimelineLooper)

const PlayableBindSlot PlayableBindSlot::DEFAULT{};

static constexpr double TimelineEndMargin = 0.1f; // seconds

// ---- Playing

void TimelineController::Waiting::Report(bool isStarted) const {
    // Runs on a copy or on a list already taken out of m_Waiting, so a callback may call Play
    // without disturbing this loop.
    for (const PlayCallback& callback : callbacks) callback(isStarted, userData);
}

bool TimelineController::IsAtEnd() const {
    // A timeline of 10 s counts as ended from about 9.9 s, so the end is noticed even if the time
    // never lands exactly on the duration.
    return playableDirector->Duration() <= playableDirector->Time() + TimelineEndMargin;
}

bool TimelineController::Play(const PlayCallback& OnCallback, const UserData& useData) {
    // Both checks come before the callback is stored, so a refused Play leaves nothing waiting.
    if (!IsActiveAndEnabled() || IsRecyled()) return false;
    if (!playableDirector || !playableDirector->IsActiveAndEnabled()) return false;

    if (OnCallback) {
        m_Waiting.callbacks.push_back(OnCallback);
        m_Waiting.userData = useData;
    }

    // After EndPlay the director may still count as playing, for instance on its held last frame.
    // That needs a restart, while a stopped or paused one is simply played.
    if (playableDirector->IsPlaying() && m_bHasEnded) playableDirector->Restart();
    else playableDirector->Play();
    m_bHoldModePlayEnd = false;
    return true;
}

void TimelineController::Stop() {
    // Taken out before the director stops: OnStopTimeline then finds nothing to report, and a
    // callback that a listener adds meanwhile belongs to the next play.
    const Waiting waiting = std::exchange(m_Waiting, {});
    if (!playableDirector) return;

    const Epoch::Mark play = m_Plays.Now();
    playableDirector->Stop();
    if (play) { // no listener has started it again
        m_bHoldModePlayEnd = true;
        ReleaseCamera();
    }
    waiting.Report(false);
}

void TimelineController::OnPlayTimeline(Director& director) {
    if (&director != playableDirector.Get()) return;

    const bool hadEnded = std::exchange(m_bHasEnded, false);
    // Playing on after a pause is a resume, as the director was neither stopped nor reported as
    // ended. A resume is not recorded as a user action again.
    const bool isResumed = std::exchange(m_bRunning, true) && !hadEnded;
    const Epoch::Mark play = m_Plays.Next();
    // The copy keeps the old startedCount, while m_Waiting already counts all as told. If two
    // callbacks know of the start and a third joins during the play, only the third is called
    // here.
    const Waiting waiting = m_Waiting;
    m_Waiting.startedCount = waiting.callbacks.size();
    for (size_t i = waiting.startedCount; i < waiting.callbacks.size(); ++i) {
        waiting.callbacks[i](true, waiting.userData);
        if (!play || !director.IsPlaying() || m_bHasEnded) return; // the callback has ended this play
    }

    SyncGameCamera();
    m_bHoldModePlayEnd = false; // even if it starts at its end, or the camera would never be released
    if (!isResumed && userActionData.IsValid()) AUserActionManager::AddRecordAction(userActionData);
}

void TimelineController::OnStopTimeline(Director& director) {
    // Comes before anything is reported, so that listeners find the objects at their final places.
    if (&director == playableDirector.Get() && HasLeaptToEnd()) FollowSlots();

    const Waiting waiting = std::exchange(m_Waiting, {});
    if (&director == playableDirector.Get()) m_bRunning = false;
    // Taken before the framework is told. If a listener starts the timeline again, the mark
    // expires and the instance is not sent to the pool under the new play.
    const Epoch::Mark play = m_Plays.Now();
    if (auto* framework = ModuleManager::GetMainFramework<GameFramework>())
        log::Guard(framework->Type().name, [&] { framework->OnTimelineStop(this); });

    if (&director == playableDirector.Get()) {
        if (autoDestroy && play) ReturnToPool();
        AUserActionManager::AddRecordAction(userActionData);
    }
    waiting.Report(false);
}

// A director also stops while its object is being deactivated or destroyed. The pool cannot take the object then.
void TimelineController::ReturnToPool() {
    if (IsRecyled()) return;
    if (playableDirector->IsActiveAndEnabled()) return RecyleDestroy(1);

    // The return is put off, and dropped if the controller is gone, has been recycled or has
    // started another play by then.
    Engine::Post([self = Ref<TimelineController>(this), play = m_Plays.Now()] {
        if (self && play) self->RecyleDestroy(1);
    });
}

void TimelineController::ClearGameCamera() {
    // If the camera was not taken over, nothing is ended here, and the waiting callbacks stay
    // queued.
    if (m_bSyncCameraStatus) EndPlay();
}

void TimelineController::EndPlay() {
    const Waiting waiting = std::exchange(m_Waiting, {});
    // The director itself is not stopped; the flag makes a later Play restart it and count as a
    // new play. The camera is released before the report, so callbacks run with that already done.
    m_bHasEnded = true;
    ReleaseCamera();
    waiting.Report(false);
}

// ---- Slots

Transform* TimelineController::GetBindSlot(std::string_view slot) const {
    // An empty name finds nothing, and of several slots with the same name the first wins.
    for (const Ref<Transform>& transform : slots)
        if (transform && !slot.empty() && transform->Name() == slot) return transform.Get();
    return nullptr;
}

void TimelineController::InitTracks() {
    // The list is built once. It reads the authored bindings, so it has to be built before Rebind
    // replaces them.
    if (!playableDirector || !m_TackSlots.empty()) return;

    for (const Ref<Transform>& transform : slots) {
        if (!transform) continue;
        PlayableBindSlot& slot = m_TackSlots.emplace_back();
        slot.strName = transform->Name();
        slot.pSlot = transform;
    }

    // A track belongs to the slots that share the name of its authored binding. If several tracks
    // match one slot, the last one stays.
    for (const auto& track : playableDirector->Tracks()) {
        EngineObject* source = playableDirector->GetBinding(*track);
        for (PlayableBindSlot& slot : m_TackSlots) {
            if (!source || source->Name() != slot.strName) continue;

            slot.binding = track.get();
            slot.source = source;
            auto* userTrack = As<IUserTrackAsset>(track.get());
            if (!userTrack) continue;

            slot.playableAsset = userTrack;
            if (!playableDirector->IsPlaying()) userTrack->Reset(playableDirector.Get()); // or markers fire twice
        }
    }
}

void TimelineController::Rebind(const PlayableBindSlot& slot, EngineObject* target) {
    if (!slot.binding) return;

    // Both places need the new target: the director keeps the binding, while the steps of a user
    // track ask the track for its binder.
    playableDirector->SetBinding(*slot.binding, target);
    if (auto* track = As<IUserTrackAsset>(slot.binding)) track->SetBinder(BindingAsTransform(target));
}

static void PlaceAtBindSlot(AInstanceAble& able, const Transform& slot) {
    able.SetPosition(slot.Position());
    able.SetScale(slot.LossyScale());
    able.SetEulerAngle(slot.EulerAngles());
}

void TimelineController::BindTrackObject(
    std::string_view trackName, AInstanceAble* pObject, IUserData* pUserData, bool bGenericBinding) {
    InitTracks();
    // An unknown name is ignored without notice.
    const auto slot = std::ranges::find(m_TackSlots, trackName, &PlayableBindSlot::strName);
    if (playableDirector && slot != m_TackSlots.end()) Bind(*slot, pObject, pUserData, bGenericBinding);
}

void TimelineController::Bind(
    PlayableBindSlot& slot, AInstanceAble* pObject, IUserData* pUserData, bool bGenericBinding) {
    // The slot first returns to its authored state, so nothing of the previous object remains if
    // the new one is null.
    Unbind(slot);
    slot.pAble = pObject;
    slot.pUserAT = pUserData;
    slot.bGenericBinding = bGenericBinding;
    // The logic object takes precedence; without one the instance itself serves as the track's
    // user pointer.
    if (slot.playableAsset) slot.playableAsset->SetUserPointer(pUserData ? pUserData : pObject);
    // The slot now holds just the logic object, and FollowSlots binds the model once the node has
    // one.
    if (!pObject) return;

    pObject->RegisterCallback(this);
    // An animation track needs the Animator component itself, other tracks the scene object.
    if (slot.binding && slot.binding->OutputType().IsA(Animator::type)) Rebind(slot, pObject->GetBehaviour<Animator>());
    else Rebind(slot, pObject->GetObject());

    const Transform* place = slot.pSlot.Get();
    if (!place) return;
    PlaceAtBindSlot(*pObject, *place);
    // The node gets the same pose as its model, or the two would disagree.
    if (auto* node = As<AWorldNode>(pUserData)) {
        node->SetFinalPosition(FVector3(place->Position()));
        node->SetEulerAngle(FVector3(place->EulerAngles()));
        node->SetScale(FVector3(place->LossyScale()));
    }
}

void TimelineController::Unbind(PlayableBindSlot& slot) {
    // Name, place and authored source are kept, so the slot can be bound again.
    slot.pAble = nullptr;
    slot.pUserAT = nullptr;
    if (slot.playableAsset) slot.playableAsset->SetUserPointer(nullptr);
    if (playableDirector) Rebind(slot, slot.source.Get());
}

void TimelineController::RestoreTracks() {
    for (PlayableBindSlot& slot : m_TackSlots) Unbind(slot);
}

// The logic object stays bound: it may outlive its model.
void TimelineController::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    // The logic object is read as an argument before Bind clears the slot. If it is a world node
    // that later gets a new model, FollowSlots binds that one.
    for (PlayableBindSlot& slot : m_TackSlots)
        if (IsGone(eType) && slot.pAble.Get() == pAble) Bind(slot, nullptr, slot.pUserAT.Get(), slot.bGenericBinding);
}

// Following stops 0.1 s before the end. Returns whether one long frame has gone from before that into it, so that the
// bound objects have to follow once more to reach their marks.
bool TimelineController::HasLeaptToEnd() const {
    // With a duration of 10, a last time of 9.7 and a step of 0.3, the frame jumps from before 9.9
    // to 10.0, and this returns true. A step of 0.1 or less does not count, as the last following
    // is then recent enough.
    const double step = playableDirector->useUnscaledTime ? theClock.unscaledDeltaTime : theClock.deltaTime;
    const double followEnd = playableDirector->Duration() - TimelineEndMargin;
    return step > TimelineEndMargin && m_fLastTime < followEnd && m_fLastTime + step >= followEnd;
}

void TimelineController::FollowSlots() {
    for (PlayableBindSlot& slot : m_TackSlots) {
        auto* node = As<AWorldNode>(slot.pUserAT);
        AInstanceAble* model = node ? node->GetObjectAble() : nullptr;
        if (!slot.pAble && model) Bind(slot, model, node, slot.bGenericBinding); // it was still loading

        const Transform* place = slot.pSlot.Get();
        // A generic binding was already placed by Bind and is left alone from then on.
        if (slot.bGenericBinding || !slot.pAble || !place) continue;

        PlaceAtBindSlot(*slot.pAble, *place);
        if (!node) continue;

        node->SetPosition(FVector3(place->Position()));
        node->SetEulerAngle(FVector3(place->EulerAngles()));
        node->SetScale(FVector3(place->LossyScale()));
        if (node->Is<Actor>() && node->GetActorType() == EActorType::Monster)
            node->SetTerrainType(ETerrainHeightType::TerrainH, 0);
    }
}

// ---- Hooks

void TimelineController::Awake() {
    Base::Awake();
    m_bSyncCameraStatus = false;
    if (!playableDirector) return;

    // Playing must not begin before this, or the start would be neither reported nor recorded.
    playableDirector->stopped.Add(this, &TimelineController::OnStopTimeline);
    playableDirector->played.Add(this, &TimelineController::OnPlayTimeline);
}

void TimelineController::OnEnable() {
    CameraKit::OnCameraEnable.Add(this, &TimelineController::OnCameraEnable);
    // With playOnAwake the camera is taken over on enabling, without waiting for the played event.
    if (playableDirector && playableDirector->playOnAwake) SyncGameCamera();
    Base::OnEnable();
}

void TimelineController::OnDisable() {
    CameraKit::OnCameraEnable.Remove(this);
    if (IsRecyled()) ReleaseCamera(false); // only preloaded, so its camera was never shown
    // Has to follow the release above, as EndPlay's own release would hand the camera's pose over.
    EndPlay();
    Base::OnDisable();
}

void TimelineController::OnDestroy() {
    Base::OnDestroy();
    // If OnDisable has run already, the waiting list is empty and no callback hears of the end
    // twice.
    EndPlay();
}

void TimelineController::LateUpdate() {
    if (!playableDirector) return;
    // HasLeaptToEnd compares with the time of the frame before, so m_fLastTime may only be updated
    // after this.
    if (playableDirector->Time() > 0 && (!IsAtEnd() || HasLeaptToEnd())) FollowSlots();

    // Tested again, because FollowSlots calls into instances and nodes, which could have taken the
    // director away.
    if (!playableDirector) return;
    m_fLastTime = playableDirector->Time();
    const bool isHolding = playableDirector->wrapMode == TimelineWrap::Hold;
    if (m_bHoldModePlayEnd || !holdEndCheck || !isHolding || !IsAtEnd()) return;

    // Set before the callbacks run. One of them may call Play, which clears the flag; setting it
    // afterwards would hide the end of that new play.
    m_bHoldModePlayEnd = true;
    ClearGameCamera();
}

void TimelineController::OnReuse() { m_StateWhenNew.PutBack(); }

void TimelineController::OnPoolReady() {
    Base::OnPoolReady();
    // Recorded the first time only, or a later pass would store poses that a cut scene has already
    // changed.
    if (!m_StateWhenNew.IsEmpty()) return;
    EachOwnObject([this](SceneObject& part) {
        // The root is left out, so putting the state back does not move the instance as a whole.
        if (&part != &Owner()) m_StateWhenNew.Remember(part);
    });
}

void TimelineController::OnPoolStart() {
    Base::OnPoolStart();
    // The flag may be left from the previous use and would keep LateUpdate from noticing the end.
    m_bHoldModePlayEnd = false;
    if (!playableDirector || !playableDirector->playOnAwake) return;

    SyncGameCamera();
    playableDirector->Play();
}

void TimelineController::GiveBackSpawned() {
    if (!playableDirector) return;
    for (const auto& track : playableDirector->Tracks())
        if (auto* events = As<EventTrackAsset>(track.get())) events->DestortInstance();
}

void TimelineController::OnRecyle() {
    const Waiting waiting = std::exchange(m_Waiting, {});
    m_Plays.Next(); // cancels a pending return to the pool
    m_bHoldModePlayEnd = false;
    // The game's objects are unbound before the base class recycles the instance, so the pooled
    // director does not keep hold of them.
    RestoreTracks();
    ReleaseCamera();
    GiveBackSpawned();

    Base::OnRecyle();
    // Reported last, when the instance has been cleaned up and can no longer be played by a
    // callback.
    waiting.Report(false);
}

// ---- TimelineLooper

void TimelineLooper::Awake() { timeliner = Owner().Get<Director>(); }

void TimelineLooper::Update() {
    // With LoopBegin 2 and LoopEnd 5, a time of 5.02 goes back to exactly 2 and the extra 0.02 is
    // dropped. Equal bounds, such as the default zeros, switch the loop off.
    if (LoopBegin < LoopEnd && timeliner && timeliner->Time() >= LoopEnd) timeliner->SetTime(LoopBegin);
}

}
