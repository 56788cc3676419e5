/*
 * Fires action events from timeline markers and clips, and keeps track of the instances they
 * spawn. Building a playable or resetting the track recycles earlier instances and lists the
 * markers again. A clip fires its own events in OnPlay; its ProcessFrame then lets the track fire
 * the markers that are due. Spawn requests finish later, in OnSpawned, unless DestortInstance has
 * withdrawn them by then.
 */
#include "render/timeline/EventTrack.h"

#include "actionevent/trigger/AEventSystemTrigger.h"
#include "core/Variables.h"
#include "engine/scene/Random.h"
#include "engine/timeline/Director.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/instance/InstanceOperiaon.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/ModuleManager.h"

#include <utility>

namespace morvane {

REGISTER(EventEmitter)
REGISTER(EventEmitterReciver)
REGISTER(EventTrackAsset)
REGISTER(EventPlayableBehavior)
REGISTER(EventPlayableAsset)

// ---- Markers

void EventEmitter::OnInitialize(TimelineTrack& track) {
    Base::OnInitialize(track);
    InitEvent();
}

void EventEmitter::InitEvent() {
    // An empty list returns before the flag is set, so strings that are added later are still
    // parsed.
    if (Events.empty() || std::exchange(m_bParsed, true)) return;

    for (const std::string& text : Events)
        if (EventPtr event = BaseEventParameter::NewEvent(ModuleManager::mainModule(), text))
            m_vEvents.push_back(m_vOwned.emplace_back(std::move(event)).get());
}

void EventEmitter::Emitter(SceneObject* pBinder, IInstanceSpawner* spanwer) {
    auto* framework = ModuleManager::GetMainFramework<AFrameworkModule>();
    AEventSystemTrigger* trigger = framework ? framework->eventSystem() : nullptr;
    if (!trigger) return;

    const auto* track = As<IUserTrackAsset>(Parent());
    // The context is filled in between Begin and the firing, since the events run inside
    // OnTriggerEvent.
    trigger->Begin();
    trigger->InstanceSpawner = spanwer;
    trigger->ATuserData(track ? track->GetUserPointer() : nullptr);
    trigger->pGameObject = pBinder;
    trigger->TriggerEventPos = trigger->TriggerEventRealPos = framework->GetPlayerPosition();
    framework->OnTriggerEvent(m_vEvents, false);
    trigger->End();
}

// ---- The track

void EventTrackAsset::Reset(Director* director) {
    DestortInstance();
    m_Director = director;
    ReadBinding(director);

    for (const auto& clip : Clips())
        if (auto* asset = As<EventPlayableAsset>(clip.get())) asset->pTrackAssets = this;
    ListMarkers();
}

std::unique_ptr<ClipBehaviour> EventTrackAsset::CreatePlayable(TimelineClip& clip) {
    DestortInstance();
    if (auto* asset = As<EventPlayableAsset>(&clip)) asset->pTrackAssets = this;
    ListMarkers();
    return Base::CreatePlayable(clip);
}

void EventTrackAsset::ListMarkers() {
    m_vEvents.clear();
    for (const auto& marker : Markers()) {
        auto* emitter = As<EventEmitter>(marker.get());
        if (!emitter) continue;

        emitter->InitEvent();
        m_vEvents.push_back(emitter);
    }
}

void EventTrackAsset::ProcessFrame(ClipBehaviour& playable) {
    const Ref<ClipBehaviour> alive = &playable; // an event may stop or restart the director
    // The conditions are checked again after each event, which may end the clip, unbind the track
    // or change the list. At time 2, markers at 1, 3 and 2 go like this: 1 fires and is erased, 3
    // moves to index 0 and is passed over, then 2 fires at index 1.
    for (size_t i = 0; alive && GetBinder() && i < m_vEvents.size();) {
        EventEmitter* marker = m_vEvents[i];
        if (marker->time > playable.Time()) {
            ++i;
            continue;
        }

        // Erased before it fires, so that a list rebuilt by the event is left alone. The index
        // stays, because the next marker moves into this place.
        m_vEvents.erase(m_vEvents.begin() + static_cast<ptrdiff_t>(i));
        marker->Emitter(&GetBinder()->Owner(), this);
    }
}

void EventTrackAsset::Spawn(const std::string& strFile, bool bAbs, Vector3 offset, Vector3 euler, Transform* pParent) {
    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(strFile, true);
    if (!request) return;

    // DestortInstance moves the epoch on. A request signed after that finds its mark out of date
    // and is set to unused.
    const Epoch::Mark isWanted = m_GiveBacks.Now();
    request->OnSign = {this, [isWanted](InstanceOperiaon& asked) { asked.SetUsed(bool(isWanted)); }};
    request->OnCallback = {this, &EventTrackAsset::OnSpawned};
    request->pByParent = bAbs ? ARootsHandler::ScenesRoot() : pParent;
    // The pose travels with the request, because it can be applied only once the instance exists.
    request->userData0 = Variable3(offset);
    request->userData1 = Variable3(euler);
    request->userData2 = Variable1{.intVal = bAbs ? 1 : 0};
}

void EventTrackAsset::OnSpawned(InstanceOperiaon& request) {
    AInstanceAble* able = request.GetAble();
    if (!able) return;

    const bool isLocal = VariableUtil::ToInt(request.userData2) != 0;
    able->SetPosition(VariableUtil::ToVec3(request.userData0), isLocal);
    able->SetEulerAngle(VariableUtil::ToVec3(request.userData1), isLocal);
    // Lets OnInstanceCallback drop the instance from the list when something else disposes of it.
    able->RegisterCallback(this);
    m_vInstances.push_back(able);
}

void EventTrackAsset::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (IsGone(eType)) std::erase(m_vInstances, Ref<AInstanceAble>(pAble));
}

// One at a time, because the listeners of one instance may recycle the others.
void EventTrackAsset::DestortInstance() {
    // Withdraws the pending requests first, so that they do not add to the list being emptied.
    m_GiveBacks.Next();
    while (!m_vInstances.empty()) {
        const Ref<AInstanceAble> able = m_vInstances.front();
        // Removed before it is recycled, so callbacks that change the list cannot disturb this
        // loop.
        m_vInstances.erase(m_vInstances.begin());
        if (able) able->RecyleDestroy(2);
    }
}

// ---- Clips

std::unique_ptr<ClipBehaviour> EventPlayableAsset::CreatePlayable() {
    std::unique_ptr<EventPlayableBehavior> behaviour(Create<EventPlayableBehavior>());
    for (const std::string& text : vEvents)
        behaviour->AddEvent(BaseEventParameter::NewEvent(ModuleManager::mainModule(), text), false);

    if (pTrackAssets) behaviour->SetBinder(pTrackAssets->GetBinder());
    behaviour->SetTrackAsset(pTrackAssets.Get());
    return behaviour;
}

void EventPlayableBehavior::AddEvent(EventPtr pEvent, bool bClear) {
    // Returns before bClear is looked at, so a null event leaves the list as it is.
    if (!pEvent) return;
    if (bClear) m_vEvents.clear();
    m_vEvents.push_back(std::move(pEvent));
}

void EventPlayableBehavior::OnPlay() {
    Base::OnPlay();
    const auto* framework = ModuleManager::GetMainFramework<AFramework>();
    AEventSystemTrigger* trigger = framework ? framework->eventSystem() : nullptr;
    if (!trigger) return;

    // The track may have been bound to another object since the run began.
    if (m_pTrackAsset && m_pTrackAsset->GetBinder()) m_pBinder = m_pTrackAsset->GetBinder();
    trigger->Begin();
    // Clip events carry this behaviour as user data, where markers carry the track's user pointer.
    trigger->ATuserData(this);
    if (m_pBinder) trigger->TriggerEventPos = trigger->TriggerEventRealPos = FVector3(m_pBinder->Position());

    for (size_t i = 0; i < m_vEvents.size(); ++i) {
        const float rate = m_vEvents[i]->triggerRate;
        AFrameworkBase* dice = trigger->GetFramework();
        // Each event is rolled for separately. Without a framework, a rate of 0.3 fires if the
        // random value is 0.3 or less.
        if (dice ? dice->CheckerRandom(rate) : rate >= thePresentationRandom.Value())
            trigger->OnTriggerEvent(m_vEvents[i].get());
    }
    trigger->End();
}

void EventPlayableBehavior::ProcessFrame(EngineObject* bound) {
    if (!m_pBinder) m_pBinder = BindingAsTransform(bound);
    // Has to come before the track's ProcessFrame, which fires no marker while the track has no
    // binder.
    if (m_pTrackAsset && !m_pTrackAsset->GetBinder()) m_pTrackAsset->SetBinder(BindingAsTransform(bound));

    if (m_pTrackAsset) m_pTrackAsset->ProcessFrame(*this);
    PlaceInstances();
}

}
