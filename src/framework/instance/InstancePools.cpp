/*
 * Queues requests for instances, serves them within a limit per pass and keeps recycled instances
 * for reuse, grouped by asset file or prefab. Spawn and PreSpawn only queue; Update or a coroutine
 * runs ServeAll, where Serve loads the asset if a copy is needed, and Deliver makes that copy or
 * takes an idle instance, runs its hooks and calls back. DeSpawn closes the circle: it drops
 * outside listeners and puts the instance under the inactive root, where it waits for its next
 * user or its timeout. Callbacks can change the queue, the pools and the instance itself, so Refs
 * are checked again after calling out.
 */
#include "framework/instance/InstancePools.h"

#include "core/Logger.h"
#include "engine/scene/Scene.h"
#include "engine/timeline/Director.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/DropDown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollArea.h"
#include "engine/ui/controls/SlideControl.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/WebView.h"
#include "engine/video/VideoPlayer.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/AInstancesLimit.h"
#include "framework/instance/AParticleController.h"
#include "framework/instance/PooledPart.h"
#include "framework/module/AFrameworkBase.h"

#include <algorithm>

namespace morvane {

static constexpr int MostIdle = 32; // per kind, unless DeSpawn is given a higher limit

std::vector<Ref<AInstanceAble>>& InstanceKind::Idle() {
    // Instances destroyed while idle leave null Refs behind. Dropping them on access means that
    // size() and front() deal with live instances only.
    std::erase_if(idle, [](auto& able) { return !able; });
    return idle;
}

InstancePools::InstancePools(AFrameworkBase* pFramework, bool bCoroutine, int nMaxInstanceCnt)
    : m_nMaxInstanceCnt(nMaxInstanceCnt), m_bCoroutine(bCoroutine), m_pFramework(pFramework) {
    ms_pCurrent = this;
    GetPoolRoot();
}

InstancePools::~InstancePools() { Shutdown(); }

void InstancePools::Shutdown() {
    Clear();
    // The destructor calls Shutdown again after an explicit one; the exchange makes sure that the
    // root is handed over for destruction only once.
    DestroyLater(std::exchange(m_pPooRoot, nullptr).Get());
    Expire();
}

Transform* InstancePools::GetPoolRoot() {
    // The Ref becomes null if something else destroys the root, and the next call then builds a
    // new one.
    if (!m_pPooRoot) {
        m_pPooRoot = &Scenes::Persistent().Add("PoolRoot", false);
        m_pPooRoot->GetTransform().SetPosition({9000, 9000, 9000});
    }
    return &m_pPooRoot->GetTransform();
}

// ---- Requests

InstanceKind& InstancePools::KindOf(const std::string& strFile, const SceneObject* pPrefab) {
    // The prefab wins if both are given. Looking a kind up creates it, and as kinds are not erased
    // here and a map does not move its elements, references to a kind stay valid while others are
    // added.
    return pPrefab ? m_vPrefabs[pPrefab->InstanceId()] : m_vFiles[strFile];
}

InstanceOperiaon* InstancePools::Queue(const std::string& strFile, SceneObject* pPrefab, bool isFirst) {
    InstanceOperiaon* request = InstanceOperiaon::Malloc();
    request->strFile = strFile;
    request->pAssetPrefab = pPrefab;
    request->Count(KindOf(strFile, pPrefab));

    m_vReqs.insert(isFirst ? m_vReqs.begin() : m_vReqs.end(), request);
    // Inserting at the front moves the other requests up by one, so the index of a running pass
    // has to move along. If the request at 2 is being served and the next index is 3, the served
    // one is now at 3 and the pass goes on at 4 instead of serving it twice.
    if (isFirst) ++m_nNextReq;
    m_bHeadLock = true;
    // Nothing is served yet, as the routine first waits for the end of the frame. This leaves the
    // caller time to fill in the request.
    StartRoutine();
    return request;
}

InstanceOperiaon* InstancePools::Spawn(
    const std::string& strFile, bool bAsync, const InstanceCallback& OnCallback, const InstanceCallback& OnSign) {
    if (strFile.empty() || !AInstancesLimit::CanInstnace(strFile)) return nullptr;

    InstanceOperiaon* request = Queue(strFile, nullptr);
    request->SetAsync(bAsync);
    request->OnCallback = OnCallback;
    request->OnSign = OnSign;
    return request;
}

InstanceOperiaon* InstancePools::Spawn(
    SceneObject* pPrefab, bool bAsync, const InstanceCallback& OnCallback, const InstanceCallback& OnSign) {
    if (!pPrefab) return nullptr;

    InstanceOperiaon* request = Queue({}, pPrefab);
    request->SetAsync(bAsync);
    request->OnCallback = OnCallback;
    request->OnSign = OnSign;
    return request;
}

void InstancePools::PreSpawn(const std::string& strFile, bool bAsync, bool bFrontQueue) {
    // Unlike Spawn, this does not ask AInstancesLimit, and it returns no request that could be
    // cancelled directly.
    if (strFile.empty()) return;

    InstanceOperiaon* request = Queue(strFile, nullptr, bFrontQueue);
    request->SetAsync(bAsync);
    request->SetIsPreload(true);
}

void InstancePools::PreSpawn(SceneObject* pPrefab, bool bFrontQueue) {
    if (pPrefab) Queue({}, pPrefab, bFrontQueue)->SetIsPreload(true);
}

int InstancePools::GetReqCount() const {
    // Requests freed during a pass stay in the list as null Refs until the pass ends, so the size
    // of the list would be too high.
    return static_cast<int>(
        std::count_if(m_vReqs.begin(), m_vReqs.end(), [](const auto& request) { return bool(request); }));
}

void InstancePools::ClearReqing() {
    // The requests end without their callbacks. The list is emptied first, so a pass whose
    // callback got here does not go on with freed requests.
    for (auto& request : std::exchange(m_vReqs, {}))
        if (request) InstanceOperiaon::Free(request.Get());
}

// ---- Serving requests. A callback may spawn more, cancel its request, destroy the instance or shut everything down.

static void Call(const InstanceCallback& callback, InstanceOperiaon& request) {
    const InstanceCallback kept = callback; // the request may be freed meanwhile
    kept(request);
}

// Calls back without an instance and frees the request.
static void EndWithout(InstanceOperiaon& request) {
    // If the callback frees the request, a Spawn inside the same callback may get the very same
    // object from the pool. The Ref has become null by then, whereas a plain pointer would free
    // the new request.
    const Ref<InstanceOperiaon> alive = &request;
    request.pPoolAble = nullptr;
    Call(request.OnCallback, request);
    if (alive) InstanceOperiaon::Free(&request);
}

// Calls OnSign, and ends the request if the caller no longer wants it.
static bool IsWanted(InstanceOperiaon& request) {
    const Ref<InstanceOperiaon> alive = &request;
    // Set before the call, so that a listener's SetUsed(false) is what remains. For a file that
    // has to load, OnSign runs once before loading and again in Deliver, so listeners must cope
    // with more than one call.
    request.SetUsed(true);
    Call(request.OnSign, request);

    if (alive && request.IsUsed() && !request.isInvalid()) return true;
    if (alive) EndWithout(request);
    return false;
}

InstancePools::Step InstancePools::Serve(InstanceOperiaon& request, bool bImmediately) {
    const auto self = KeepAlive();
    // Requests erased by their owner, or whose listener is gone, are freed below without a
    // callback.
    const bool isGivenUp = request.isInvalid() || request.OnCallback.HasLostOwner() || request.OnSign.HasLostOwner();
    if (!isGivenUp && !request.m_pKind) // made by its caller, not by Spawn
        request.Count(KindOf(request.strFile, request.pAssetPrefab.Get()));
    // The given-up case must be tested first, as m_pKind may be null then. With limitCheckCnt 3,
    // the request passes while 3 instances are in use and is dropped at 4.
    if (isGivenUp || (request.limitCheckCnt > 0 && request.m_pKind->used > request.limitCheckCnt)) {
        InstanceOperiaon::Free(&request);
        return Step::Ended;
    }

    // Only a new copy needs the asset. A preload makes a copy even if idle instances exist, as it
    // is meant to add one; other requests skip loading while an idle instance is there to take.
    if (!request.strFile.empty() && (request.IsPreload() || request.m_pKind->Idle().empty()))
        if (auto step = Load(request, bImmediately)) return *step;
    return Deliver(request);
}

std::optional<InstancePools::Step> InstancePools::Load(InstanceOperiaon& request, bool bImmediately) {
    // The flag keeps OnSign from being called again in each pass while the asset is still loading.
    if (!request.IsLoadAssetReqed()) {
        if (!IsWanted(request)) return Step::Ended;
        request.SetLoadAssetReqed(true);
    }

    // Look the asset up every time: it may have been freed since the last pass.
    Asset* asset = FileSystemUtil::FindAndLoadAsset(request.strFile, request.IsAsync(), bImmediately, false);
    if (asset && asset->Status == Asset::EStatus::Loaded && !asset->IsValid())
        asset = FileSystemUtil::LoadAsset(request.strFile, request.IsAsync(), bImmediately, false);
    request.pAsset = asset;

    // The returned step matters to ServeAll: under a budget, a missing asset does not count
    // towards the limit, but a failed load or an asset without a SceneObject does.
    if (!asset) {
        EndWithout(request);
        return Step::Ended;
    }
    if (asset->Status == Asset::EStatus::Failed) {
        Logger::Warning("Asset Load[" + asset->Path + "] Failed");
        EndWithout(request);
        return Step::Made;
    }
    // The request stays queued, and the next pass looks at the asset again.
    if (asset->Status != Asset::EStatus::Loaded) return Step::Waits;
    if (!asset->GetOrigin<SceneObject>()) {
        EndWithout(request);
        return Step::Made;
    }
    return {};
}

InstancePools::Step InstancePools::Deliver(InstanceOperiaon& request) {
    if (!IsWanted(request)) {
        Logger::Info("InnerInstance pOp.pPoolAble = null");
        return Step::Made;
    }

    const Ref<InstanceOperiaon> alive = &request;
    InstanceKind& kind = *request.m_pKind;
    const SceneObject* original = request.pAssetPrefab.Get();
    if (!original && request.pAsset) original = request.pAsset->GetOrigin<SceneObject>();
    // Idle instances are looked up again because OnSign, which has just run, may have changed the
    // pool since Serve checked it.
    const bool isNew = request.IsPreload() || kind.Idle().empty();
    if (isNew && !original) return Step::Waits; // OnSign took the idle instance, so the asset must load

    // The instance's own hooks run before the callback. They may free the request, and end the instance.
    const FollowedTransform parent = request.pByParent;
    const bool followsLayer = request.followByParentLayer;
    const Ref<AInstanceAble> able = isNew ? &Make(request, *original) : &TakeIdle(kind);
    // The instance is lost to this request if it is destroyed, is being destroyed, or was recycled
    // by one of its own hooks. Enable has cleared the recycled flag, so finding it set means that
    // this happened during the delivery.
    auto hasEnded = [&] { return !able || able->m_bEnding || able->IsRecyled(); };
    Enable(*able, parent.Get());
    if (hasEnded()) {
        if (alive) EndWithout(request);
        return Step::Made;
    }
    able->OnPoolReady();
    able->SetParent(parent.Get(), followsLayer); // OnPoolReady has reset the layer
    // With the request gone, nobody would receive the instance, so it is given back instead of
    // staying in the scene.
    if (!alive) {
        able->RecyleDestroy();
        return Step::Made;
    }

    request.pPoolAble = able;
    Call(request.OnCallback, request);

    // Both flags are read before Free clears them. If the callback has freed the request itself,
    // both are false and the instance remains with its user.
    const bool isPreload = alive && request.IsPreload(), isWithdrawn = alive && !request.IsUsed();
    if (alive) InstanceOperiaon::Free(&request);
    if (hasEnded()) return Step::Made;

    // A preloaded instance goes idle without passing through DeSpawn, so its recycled flag and the
    // start of its idle time are set here. NotifyPooled may destroy it, hence the check before
    // Keep.
    if (isPreload) {
        able->m_bRecyled = true;
        able->lastUseTime = theClock.time;
        able->EachOwnObject(&SceneObject::NotifyPooled);
        if (able && !able->m_bEnding) Keep(kind, *able, true);
        return Step::Made;
    }

    able->OnPoolStart();
    // The callback has cleared Used, so the instance is recycled, but only after OnPoolStart has
    // completed its start.
    if (isWithdrawn) DeSpawn(able.Get(), 4);
    return Step::Made;
}

// The copy stays inactive, like an idle instance, so that its hooks run in its place.
AInstanceAble& InstancePools::Make(const InstanceOperiaon& request, const SceneObject& original) {
    // Under the inactive root, the copy of an active original cannot wake. It is switched off
    // there before it moves to the active scene, so it stays asleep until Enable.
    SceneObject& copy = original.Clone(&GetPoolRoot()->Owner());
    copy.SetActive(false);
    copy.MoveTo(Scenes::Active());

    AInstanceAble& able = copy.GetOrAdd<AInstanceAble>();
    able.SetEnabled(true);
    // The binding decides under which kind the instance is counted and later kept.
    if (request.pAssetPrefab) able.SetBindPrefab(request.pAssetPrefab.Get());
    else able.SetBindAsset(request.pAsset.Get());
    return able;
}

// Lists, layouts and loaders fit a widget to its place, so it also gets its own anchors, pivot and size back.
static void PlaceLike(const Transform& original, Transform& transform) {
    transform.SetLocalPosition(original.LocalPosition());
    transform.SetLocalRotation(original.LocalRotation());
    transform.SetLocalScale(original.LocalScale());

    const auto* authored = As<UIRect>(&original);
    auto* rect = As<UIRect>(&transform);
    // Objects that are not widgets are done once their local position, rotation and scale are
    // restored.
    if (!authored || !rect) return;
    rect->SetAnchors(authored->AnchorMin(), authored->AnchorMax());
    rect->SetPivot(authored->Pivot());
    rect->SetSizeDelta(authored->SizeDelta());
    rect->SetAnchoredPosition(authored->AnchoredPosition());
}

// Puts an idle instance into the state and place of a new copy.
AInstanceAble& InstancePools::TakeIdle(InstanceKind& kind) {
    AInstanceAble& able = *kind.Idle().front();
    // It has to leave the lists before any hook runs; otherwise a nested request could hand out
    // the same instance, or the timeout could destroy it in use.
    LeaveIdle(able);
    // Switched off before it leaves the inactive root, as it would otherwise wake before its place
    // and look are restored.
    able.Owner().SetActive(false);
    able.Owner().MoveTo(Scenes::Active());
    able.SetEnabled(true);
    able.SetActive();

    if (const SceneObject* original = able.Original()) PlaceLike(original->GetTransform(), able.GetTransform());

    able.GetRenders(); // so that changes made directly to the renderers are undone, too
    able.ClearMaterialBlock();
    able.EachOwnObject(&SceneObject::NotifyReuse);
    return able;
}

// It joins a hidden parent only later, as it has to wake now: its parts remember their authored state before the
// request's callback changes it.
void InstancePools::Enable(AInstanceAble& able, Transform* parent) {
    able.m_bRecyled = false;
    // If the parent is hidden, the instance stays without it for now; Deliver sets the parent
    // again after OnPoolReady.
    if (!parent || parent->Owner().IsActiveInHierarchy()) able.SetParent(parent);
    const SceneObject* original = able.Original();
    // An original that is itself switched off yields an inactive instance. Without an original,
    // the instance is switched on.
    able.Owner().SetActive(!original || original->IsActiveSelf());
}

// Returns the seconds to pause.
float InstancePools::ServeAll(const LoadBudget* budget) {
    const auto self = KeepAlive();
    float rest = 0;
    m_bHeadLock = false;
    int count = 0;

    // An index is used because callbacks may add requests and so reallocate the list. Each pass
    // starts at the front again, which gives requests that wait for their asset another try.
    for (m_nNextReq = 0; m_nNextReq < m_vReqs.size() && rest == 0;) {
        InstanceOperiaon* request = m_vReqs[m_nNextReq++].Get();
        const Step step = request ? Serve(*request, false) : Step::Waits;
        // With a budget, only requests that ended in Made count; the routine also counts those
        // that ended without work. Waiting requests count in neither case.
        if (budget ? step == Step::Made : step != Step::Waits) ++count; // the count is the routine's only limit

        const bool isLimited = !budget || budget->isChecked;
        // A spent budget decides the pause by itself. Otherwise, with a limit of 3, the third
        // counted request ends the pass with a pause of 0.01 seconds, and the rest stay queued.
        if (budget && budget->IsSpent()) rest = budget->Rest();
        else if (isLimited && count == m_nMaxInstanceCnt) rest = 0.01f;
        else if (budget && m_bHeadLock) break; // requests made by callbacks wait for the next pass
    }

    // Null Refs are removed only after the loop, as removing them earlier would shift requests
    // past m_nNextReq.
    std::erase_if(m_vReqs, [](auto& request) { return !request; });
    return rest;
}

void InstancePools::CheckUpdates() {
    constexpr int MostFrames = 300;
    // The counter stops at 300. The complaint flag is set only if requests are waiting, so an
    // empty queue does not use up the single warning.
    if (m_nFramesWithoutUpdate < MostFrames) ++m_nFramesWithoutUpdate;
    else if (GetReqCount() > 0 && !std::exchange(m_bHasComplained, true))
        Logger::Warning("instances are requested, but nothing calls FileSystemUtil::Update");
}

float InstancePools::Update(const LoadBudget& budget) {
    m_nFramesWithoutUpdate = 0;
    const auto self = KeepAlive();
    // With a routine, this only makes sure that it runs. Without one, a pause returned by ServeAll
    // ends the update early, and no idle instance times out in it.
    if (IsServedByRoutine()) StartRoutine();
    else if (float rest = ServeAll(&budget)) return rest;

    auto longest = std::find_if(m_vDestroying.begin(), m_vDestroying.end(), [](auto& able) { return bool(able); });
    m_vDestroying.erase(m_vDestroying.begin(), longest);
    // The list is ordered by idle time, so if the first live entry is not due, the others need no
    // check. With the default of 60 seconds, an instance last used at 100 is destroyed from 160
    // on.
    if (!m_vDestroying.empty() && m_vDestroying[0]->lastUseTime + m_fDestroyDeltaTime <= theClock.time)
        m_vDestroying[0]->RealDestroy();
    return 0;
}

void InstancePools::StartRoutine() {
    // The check of m_pRoutine keeps a second routine from serving the same queue.
    if (IsServedByRoutine() && !m_pRoutine && GetReqCount() > 0)
        m_pRoutine = m_pFramework->StartCoroutine(ServeRequests(this));
}

// It waits for further requests, as starting a routine allocates.
Routine InstancePools::ServeRequests(Ref<InstancePools> pools) {
    // The pools may go away while the routine sleeps, so the Ref is tested before and after the
    // wait. Once coroutines are disabled, the routine still empties the queue before it ends.
    while (pools && (pools->IsServedByRoutine() || pools->GetReqCount() > 0)) {
        co_await EndOfFrame();
        if (pools && pools->GetReqCount() > 0) pools->ServeAll(nullptr);
    }
}

void InstancePools::EnableCoroutines(bool bEnable) {
    m_bCoroutine = bEnable;
    // Requests that are already queued get their routine here; when disabling, the call has no
    // effect.
    StartRoutine();
}

void InstancePools::SetCapability(int maxInstanceCnt, int destroyDelayTime) {
    m_nMaxInstanceCnt = maxInstanceCnt;
    SetDelayDestroyParam(destroyDelayTime);
}

void InstancePools::SetDelayDestroyParam(int destroyDelayTime) {
    // Zero or a negative delay leaves the present one unchanged.
    if (destroyDelayTime > 0) m_fDestroyDeltaTime = static_cast<float>(destroyDelayTime);
}

// ---- Idle instances

void InstancePools::Keep(InstanceKind& kind, AInstanceAble& able, bool mayGo) {
    kind.Idle().push_back(&able);
    // Without mayGo the instance has no timeout, but ClearAllPreSpawn and PreDeSpawnInstance still
    // reach it.
    if (mayGo) m_vDestroying.push_back(&able);
    able.m_Use.Expire(); // also for what listeners have requested for it while it was recycled
    able.SetParent(GetPoolRoot());
}

void InstancePools::LeaveIdle(AInstanceAble& able) {
    const Ref<AInstanceAble> itself = &able;
    // It must leave both lists: an entry left in m_vDestroying would let Update destroy an
    // instance that is in use again.
    if (able.m_pKind) std::erase(able.m_pKind->Idle(), itself);
    std::erase(m_vDestroying, itself);
}

// Does for the engine's components what the game's do in OnPooled: the engine does not know which listeners belong to
// the instance. A new component with events needs a line here.
static void DropListeners(const SceneObject& object) {
    if (auto* video = object.Get<VideoPlayer>())
        DropOutside(*video, video->prepareCompleted, video->started, video->loopPointReached, video->errorReceived);
    if (auto* director = object.Get<Director>()) {
        director->Stop(); // its listeners may wait for that
        DropOutside(*director, director->played, director->stopped);
        // Tracks bound to objects of the instance itself keep their bindings. Those without a
        // binding, or bound to something outside, are reset.
        for (const auto& track : director->Tracks()) { // what its last user has bound
            const EngineObject* bound = director->GetBinding(*track);
            if (!bound || IsOutside(*director, *bound)) director->ResetBinding(*track);
        }
    }
    // Video players and directors can sit on any object, but the components below are looked for
    // on widgets only.
    if (!As<UIRect>(&object.GetTransform())) return;

    if (auto* graphic = object.Get<Graphic>()) {
        DropOutside(*graphic, graphic->verticesDirtied, graphic->materialDirtied, graphic->layoutDirtied);
        graphic->ClearMesh(); // one that is reused after the canvas pass would show its last user's look
    }
    if (auto* web = object.Get<WebView>()) DropOutside(*web, web->pageStarted, web->pageFinished, web->pageError);
    if (auto* button = object.Get<Button>()) DropOutside(*button, button->clicked);
    if (auto* toggle = object.Get<Toggle>()) {
        DropOutside(*toggle, toggle->valueChanged);
        // A group inside the instance belongs to its authored state and stays.
        if (toggle->Group() && IsOutside(*toggle, *toggle->Group())) toggle->SetGroup(nullptr);
    }
    if (auto* slider = object.Get<SlideControl>()) DropOutside(*slider, slider->valueChanged);
    if (auto* area = object.Get<ScrollArea>()) DropOutside(*area, area->valueChanged);
    if (auto* choice = object.Get<DropDown>()) DropOutside(*choice, choice->valueChanged);
    if (auto* input = object.Get<InputField>()) DropOutside(*input, input->valueChanged, input->editEnded);
}

// Recycles the effects that hang on an instance. They would go on in the pool, and burn on its next user. Other pooled
// instances, such as weapons, are left to their owners.
static void RecyleEffects(AInstanceAble& able) {
    // The effects are collected first because recycling one moves it to another parent, which
    // would change the children during the walk. They are held as Refs, as a listener of one may
    // destroy another.
    std::vector<Ref<AParticleController>> effects;
    able.EachOwnObject([&](const SceneObject& object) {
        for (const SceneObject* child : object.Children())
            if (auto* effect = child->Get<AParticleController>(); effect && effect->IsPooled())
                effects.emplace_back(effect);
    });
    for (const Ref<AParticleController>& effect : effects)
        if (effect) effect->RecyleDestroy();
}

void InstancePools::DeSpawn(AInstanceAble* pAble, int nCheckMax) {
    const auto self = KeepAlive();
    const Ref<AInstanceAble> able = pAble;
    if (!able || able->m_bEnding) return;
    // The order of these checks matters: an instance that cannot be recycled is destroyed even if
    // it is marked as recycled, while a second DeSpawn of an idle one does nothing.
    if (!able->CanRecyle()) return able->RealDestroy();
    if (able->IsRecyled()) return;

    able->m_bRecyled = true; // first, because a listener of OnRecyle may give it back again
    RecyleEffects(*able);
    if (!able || able->m_bEnding) return; // a listener has destroyed it
    able->OnRecyle();
    if (able && !able->m_bEnding)
        able->EachOwnObject([](SceneObject& part) {
            DropListeners(part);
            part.NotifyPooled();
        });
    if (!able || able->m_bEnding) return; // a listener has destroyed it
    InstanceKind* kind = able->m_pKind.Get();
    // With nCheckMax 4 the limit is still 32, so an instance that finds 32 idle ones of its kind
    // is destroyed. Those kept for a prefab get no timeout here, unlike preloaded ones.
    if (!kind || std::ssize(kind->Idle()) >= std::max(nCheckMax, MostIdle)) able->RealDestroy();
    else Keep(*kind, *able, !able->Prefab());
}

void InstancePools::ClearAllPreSpawn(float fDelay) {
    // The list is rebuilt from all kinds, so that it also includes idle instances that were kept
    // without a timeout.
    m_vDestroying.clear();
    auto collect = [&](auto& kinds) {
        for (auto& [key, kind] : kinds)
            for (auto& able : kind.Idle()) m_vDestroying.push_back(able);
    };
    collect(m_vFiles);
    collect(m_vPrefabs);

    // Destroying works on a copy, as each destroyed instance removes itself from the list. With a
    // delay, only its sign matters: the list is sorted by last use across all kinds, as Update
    // looks at its front, and the usual timeout applies.
    if (fDelay <= 0)
        for (auto& able : std::vector(m_vDestroying)) {
            if (able) able->RealDestroy();
        }
    else
        std::stable_sort(m_vDestroying.begin(), m_vDestroying.end(),
            [](const auto& a, const auto& b) { return a->lastUseTime < b->lastUseTime; });
}

void InstancePools::PreDeSpawnInstance(const std::string& strFile, int cnt) {
    // A plain lookup, so that an unknown file does not create an empty kind.
    if (auto kind = m_vFiles.find(strFile); kind != m_vFiles.end()) PreDeSpawnInstance(kind->second, cnt);
}

void InstancePools::PreDeSpawnInstance(SceneObject* pPrefab, int cnt) {
    if (auto kind = m_vPrefabs.find(pPrefab ? pPrefab->InstanceId() : 0); kind != m_vPrefabs.end())
        PreDeSpawnInstance(kind->second, cnt);
}

void InstancePools::PreDeSpawnInstance(InstanceKind& kind, int cnt) {
    if (cnt <= 0) cnt = std::numeric_limits<int>::max();

    // With a count of 5, 2 pending requests and 4 idle instances, both requests are freed without
    // a callback and the 3 longest idle instances are destroyed.
    for (auto& request : m_vReqs)
        if (cnt > 0 && request && request->m_pKind == &kind) {
            InstanceOperiaon::Free(request.Get());
            --cnt;
        }
    // A copy again, because destroying an instance takes it out of the idle list.
    for (auto& able : std::vector(kind.Idle()))
        if (cnt-- > 0 && able) able->RealDestroy();
}

// ---- Statistics

void InstancePools::OnBind(AInstanceAble& able) {
    // An instance with neither asset nor prefab has no kind; it is not counted, and DeSpawn
    // destroys it. Binding it to something else later does not count it as made twice.
    able.m_pKind = able.m_BindAsset || able.m_pPrefab ? &KindOf(able.AssetFile(), able.Prefab()) : nullptr;
    if (able.m_pKind && !std::exchange(able.m_bMade, true)) ++m_nMade;
}

void InstancePools::OnStart(AInstanceAble& able) {
    if (able.m_pCountedAs) return;
    // The kind is remembered separately from m_pKind, so that an instance bound to another asset
    // while in use is still subtracted from the kind it was added to.
    able.m_pCountedAs = able.m_pKind;
    if (able.m_pCountedAs) ++able.m_pCountedAs->used;
}

void InstancePools::OnEnd(AInstanceAble& able) {
    if (able.m_pCountedAs) --able.m_pCountedAs->used;
    able.m_pCountedAs = nullptr;
}

void InstancePools::OnDestroy(AInstanceAble& able) {
    // Takes the instance out of the used and idle counts before adding it to the destroyed ones.
    // As m_bMade is reset, a repeated call does not count it again.
    OnEnd(able);
    LeaveIdle(able);
    if (std::exchange(able.m_bMade, false)) ++m_nDestroyed;
}

// Returns `sum(kind)`, or 0 if there is no such kind.
template<class Kinds, class Key, class Sum> static int Stats(Kinds& kinds, const Key& key, const Sum& sum) {
    // Asking for the statistics of an unknown key leaves the map as it is.
    auto kind = kinds.find(key);
    return kind == kinds.end() ? 0 : sum(kind->second);
}

// `requested` covers ordinary Spawn requests as well as preloads.
static int RequestedOrIdle(InstanceKind& kind) { return kind.requested + static_cast<int>(kind.Idle().size()); }

int InstancePools::GetPreSpawnStats(const std::string& strFile) { return Stats(m_vFiles, strFile, RequestedOrIdle); }
int InstancePools::GetPreSpawnStats(const SceneObject* pPrefab) {
    return Stats(m_vPrefabs, pPrefab ? pPrefab->InstanceId() : 0, RequestedOrIdle);
}

template<class Kinds, class Key> static int UsedOf(Kinds& kinds, const Key& key, bool bIncludeReq) {
    return Stats(kinds, key, [&](InstanceKind& kind) { return kind.used + (bIncludeReq ? kind.requested : 0); });
}

int InstancePools::StatsInstanceCount(const std::string& strFile, bool bIncludeReq) {
    return UsedOf(m_vFiles, strFile, bIncludeReq);
}
int InstancePools::StatsInstanceCount(int guid, bool bIncludeReq) { return UsedOf(m_vPrefabs, guid, bIncludeReq); }

InstancePools::Balance InstancePools::GetBalance() {
    // Made and destroyed are running totals, while used and idle are summed up now. For example,
    // 10 made and 3 destroyed leave 7, such as 5 in use and 2 idle.
    Balance balance{m_nMade, 0, 0, m_nDestroyed};
    auto add = [&](auto& kinds) {
        for (auto& [key, kind] : kinds) {
            balance.used += kind.used;
            balance.idle += static_cast<int>(kind.Idle().size());
        }
    };

    add(m_vFiles);
    add(m_vPrefabs);
    return balance;
}

}
