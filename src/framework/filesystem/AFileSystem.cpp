/*
 * Serves asset, scene, bundle and instance loads for a framework in one of three storage modes. A
 * request waits in one of two queues until ProcessRequests hands it to an Asset record, which is
 * polled in m_vCheckingPool until its Check returns true; bundles wait in a queue of their own.
 * Either Update or a coroutine empties the queues, while Update polls assets, runs the instance
 * pool and closes idle bundles. PreBuild must set the paths before Init reads them, and Init must
 * come before InitPackages. Records live in a regular and a permanent map, and Free looks only at
 * the regular one.
 */
#include "framework/filesystem/AFileSystem.h"

#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/base/Bytes.h"
#include "engine/base/FindIn.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/base/Trim.h"
#include "engine/scene/Destroy.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/filesystem/PackageStream.h"
#include "framework/filesystem/UpdateFolder.h"
#include "framework/instance/AInstancesLimit.h"
#include "framework/instance/InstancePools.h"
#include "framework/module/ModuleManager.h"

#include <filesystem>

namespace morvane {

REGISTER(AFileSystem)

float LoadBudget::Rest() const {
    auto limit = static_cast<double>(milliseconds);
    // Pauses for at least the budget itself, and longer after a big overrun: with a limit of 10
    // ms, 12 ms spent gives max(10, 2), a pause of 0.01 s, and 35 ms gives max(10, 25), a pause of
    // 0.025 s.
    return static_cast<float>(std::max(limit, Elapsed() - limit) * 0.001);
}

// ---- Start-up

void AFileSystem::PreBuild() {
    m_strStreamPath = theFolders.streamingAssets;
    m_strStreamPackagesPath = m_strStreamPath + "/packages/";
    m_strStreamRawPath = m_strStreamPath + "/raws/";
    m_strAssetPath = theFolders.applicationData;
    m_strStreamBinaryPath = m_strAssetPath + "/../Binarys/";
    m_strPersistentDataPath = theFolders.persistent + "/";
    m_strUpdateDataPath = m_strPersistentDataPath + "updates/";
    m_strLocalUpdateVersionFile = m_strPersistentDataPath + "localversion.txt";
    m_strLocalUpdateFile = m_strUpdateDataPath + "updates.json";

    // A static member, so the last file system to run PreBuild is the one stored for all requests.
    AssetOperiaon::m_pProcessor = this;
    OnPreBuild();
}

void AFileSystem::Init(EFileSystemType eType, const std::string& srrVersion, int base_pack_cnt, bool bStreamSceneAB) {
    m_bEnableDebug = false;
    m_bStreamSceneAB = bStreamSceneAB;
    // Shipped packages decide the type: any positive count turns AssetBundle into EncrptyPak.
    // AssetData stays as it is.
    if (base_pack_cnt > 0 && eType != EFileSystemType::AssetData) eType = EFileSystemType::EncrptyPak;
    m_strVersion = m_strPublishVersion = srrVersion;
    m_eType = eType;
    // Callbacks registered before Init are dropped, so register them afterwards.
    m_vCallback.Clear();
    m_nPackageCnt = base_pack_cnt;

    // Indexed by the value of eType, so the order must match EFileSystemType.
    constexpr const char* Names[] = {"AssetData", "AssetBundle", "EncrptyPak"};
    log::Info(std::string("FileSystemType:") + Names[static_cast<int>(eType)]);

    if (eType != EFileSystemType::AssetData) {
        UpdateFolder(*this).Recover();

        std::string local;
        (void)engine::ReadFile(m_strLocalUpdateVersionFile, local); // a missing file reads as empty
        // The local file overrides m_strVersion only; m_strPublishVersion keeps the given version,
        // which OpenContent passes to the package. With "1.0" given and "1.2" in the file, they
        // are "1.2" and "1.0".
        if (const std::string_view version = Trim(local); !version.empty()) m_strVersion = version;
        std::error_code error; // a failure shows when an update is written
        std::filesystem::create_directories(m_strUpdateDataPath, error);
    }
    OnInit();
}

void AFileSystem::InitPackages() {
    if (m_eType == EFileSystemType::AssetData) return;

    m_pPackages = std::make_unique<Package>(*this);
    bool isOpen = OpenContent(true);
    // More open files than shipped ones means that an update added some, such as 3 files with
    // m_nPackageCnt at 2. Only then is a second attempt without updates worth making.
    const bool isUpdated = m_vPackageFiles.size() > static_cast<size_t>(m_nPackageCnt);
    if (!isOpen && isUpdated) { // A bad update must not lock out the shipped content.
        m_pPackages = std::make_unique<Package>(*this);
        isOpen = OpenContent(false);
    }
    if (!isOpen) {
        m_pPackages = nullptr;
        return log::Error("包解析失败!");
    }
    if (m_eType == EFileSystemType::AssetBundle) RefreshLocalUpdate(false);
    m_strVersion = m_pPackages->GetVersion();
}

bool AFileSystem::OpenContent(bool bUpdates) {
    const bool isPacked = m_eType == EFileSystemType::EncrptyPak;
    if (isPacked) {
        EnableCatchHandle(true, 64);
        DeleteAllPackages();
        m_vPackageFiles.clear();
        for (int i = 1; i <= m_nPackageCnt; ++i)
            OpenPackage(m_strStreamPackagesPath + "package_" + std::to_string(i) + "." + m_strPackageSuffix);
        // Follows the shipped packages, so that update packages end up behind them in
        // m_vPackageFiles, where OpenStream looks first. It also precedes ReadMapping, which takes
        // the mapping from the open packages.
        if (bUpdates) RefreshLocalUpdate(false);
    }

    m_vFileABMapping.clear();
    ReadMapping();
    std::string base = isPacked ? "base_pkg" : m_strStreamPackagesPath + "base_pkg";
    return m_pPackages->Init(m_strStreamPackagesPath, base, m_strPublishVersion);
}

void AFileSystem::OpenPackage(const std::string& file) {
    if (!LoadPackage(file)) return;
    // Opening a file again moves it to the end, which gives it precedence in OpenStream and keeps
    // the list free of duplicates. A file that fails to load leaves the list unchanged.
    std::erase(m_vPackageFiles, file);
    m_vPackageFiles.push_back(file);
}

void AFileSystem::ReadMapping() {
    const bool isPacked = m_eType == EFileSystemType::EncrptyPak;
    auto merge = [&](std::string_view text) {
        AbMapping mapping;
        std::string error = FromJson(text, mapping);
        if (!error.empty()) return log::Error("the mapping of files to bundles can't be read: " + error);
        // MergeMappingAB ignores an empty mapping even when told to clear, so without this line
        // the old entries would stay.
        if (isPacked) m_vFileABMapping.clear(); // an update's mapping may be empty
        MergeMappingAB(mapping, true);
    };

    if (isPacked) {
        auto bytes = ReadFile("mapping.txt", true);
        if (!bytes.empty()) merge(AsText(bytes));
        return;
    }

    // Two sources in turn: a readable, non-empty local mapping replaces the shipped one as a
    // whole, and a damaged one is logged and leaves it in place.
    if (auto text = theResources.Text("mapping")) merge(*text);
    std::string local;
    if (engine::ReadFile(m_strPersistentDataPath + "localmapping.txt", local)) merge(local);
}

void AFileSystem::MergeMappingAB(const AbMapping& abMapping, bool bClear) {
    if (abMapping.mapping.empty()) return;
    if (bClear) m_vFileABMapping.clear();
    // A later entry for the same file wins, and entries without a file or a bundle name are
    // skipped.
    for (auto& entry : abMapping.mapping)
        if (!entry.file.empty() && !entry.abName.empty()) m_vFileABMapping[entry.file] = entry.abName;
}

const std::string* AFileSystem::GetFileAbName(std::string_view fileName) const {
    return FindIn(m_vFileABMapping, fileName);
}

const Package::EnterData* AFileSystem::FindEnterData(const std::string& abName) const {
    return m_pPackages ? m_pPackages->FinData(abName) : nullptr;
}

const Package::EnterData* AFileSystem::AddFile(const std::string& strAbName, const std::string& strAbPath,
    const std::string& md5, const std::vector<std::string>& dependAbs) {
    return m_pPackages ? m_pPackages->AddFile(strAbName, strAbPath, md5, dependAbs) : nullptr;
}

bool AFileSystem::RefreshLocalUpdate(bool bRefreshPackage) {
    // None makes FindAndLoadAsset load the asset again; with Failed it would return the failed
    // record as it is.
    for (const Assets* assets : {&m_vPermanentResources, &m_vResources})
        for (auto& [key, asset] : *assets) // the update may bring the missing asset
            if (asset->Status == Asset::EStatus::Failed) asset->Status = Asset::EStatus::None;
    return !m_pPackages || m_pPackages->RefreshLocalUpdate(m_strUpdateDataPath, bRefreshPackage);
}

// ---- Lifetime in a framework

void AFileSystem::Awake() {
    // The pool lives from Awake to Shutdown. Outside that span the instance methods below do
    // nothing or return null or 0.
    m_pInstancePool = std::make_shared<InstancePools>(m_pFramework.Get(), m_bCoroutines, 30);
    OnInnerAwake();
}

void AFileSystem::OnDestroy() {
    Clear();
    m_vCallback.Clear();
}

AFileSystem::AFileSystem() = default;
AFileSystem::~AFileSystem() {
    m_pInstancePool = nullptr;
    EndRecords(m_vResources);
    // Shutdown leaves permanent records alone, so they end here.
    EndRecords(m_vPermanentResources);
}

void AFileSystem::Shutdown() {
    ClearReqing(true);
    // The member is already null while the pool shuts down, so calls that come back here find no
    // pool.
    if (auto pools = std::exchange(m_pInstancePool, nullptr)) pools->Shutdown();
    m_vCheckingPool.Clear();
    m_vReleasePool.Clear();
    EndRecords(m_vResources);
    m_vCallback.Clear();
    OnShutdown();
}

void AFileSystem::EndRecords(Assets& assets) {
    for (auto& [key, asset] : assets) {
        asset->Status = Asset::EStatus::None;
        asset->ReleaseBundle(true);
        FreeLater(asset);
    }
    assets.Clear();
}

void AFileSystem::ClearReqing(bool bIncludeInstance) {
    if (bIncludeInstance && m_pInstancePool) m_pInstancePool->ClearReqing();
    // Each queue is emptied before its requests are freed, so it never holds a request that this
    // loop has freed. Slots may be null, because ProcessRequests clears them as it goes.
    for (Requests* requests : {&m_vReqAssetOps, &m_vAsyncReqAssetOps})
        for (auto& request : std::exchange(*requests, {}))
            if (request) AssetOperiaon::Free(request.Get());
}

void AFileSystem::Clear() {
    m_fWatingSecond = 0;
    ClearReqing(true);
    Free(0);
}

void AFileSystem::Free(float fDelta) {
    if (m_pInstancePool) m_pInstancePool->Free(fDelta);

    std::vector<Ref<Asset>> unused; // collected first: listeners may load other assets
    // Permanent assets are not looked at, and an asset that is still loading or waiting in
    // m_vCheckingPool is left alone even without users.
    for (auto& [key, asset] : m_vResources)
        if (asset->RefCnt() <= 0 && asset->Status > Asset::EStatus::Loading && !m_vCheckingPool.Has(asset))
            unused.push_back(asset);
    for (auto& asset : unused)
        if (asset) asset->Release(fDelta);
}

void AFileSystem::EnableCoroutines(bool bEnable) {
    m_bCoroutines = bEnable;
    StartQueueRoutine();
    if (m_pInstancePool) m_pInstancePool->EnableCoroutines(bEnable);
}

void AFileSystem::SetCapability(int oneFrameCost, int maxInstanceCnt, int destroyDelayTime) {
    m_lOneFrameCost = oneFrameCost;
    if (m_pInstancePool) m_pInstancePool->SetCapability(maxInstanceCnt, destroyDelayTime);
}

// ---- The frame

void AFileSystem::Update(float fFrame, bool bCostCheck) {
    // A zero frame time would never end a pause, so a thirtieth of a second stands in.
    if (fFrame <= 0) fFrame = 0.0333f;
    if (m_fWatingSecond > 0) {
        m_fWatingSecond -= fFrame;
        return;
    }

    m_fWatingSecond = std::min(InnerUpdate(bCostCheck), 0.5f);
    UnloadIdleBundles();
}

// Returns the seconds to pause.
float AFileSystem::InnerUpdate(bool bCostCheck) {
    const LoadBudget budget{theClock.WallTime(), m_lOneFrameCost, bCostCheck};
    // With a host, the coroutine serves the three queues and only the stages below run here.
    if (RoutineHost()) StartQueueRoutine();
    else {
        // Requests wait until the queued bundles are created. With bCostCheck and a maximum of 4,
        // the fourth bundle ends the call with a pause of at least 0.01 s, even if the queue is
        // then empty.
        for (int created = 1; !m_vReqCreateBundleQueue.empty(); ++created) {
            CreateNextBundle();
            if (budget.IsSpent()) return budget.Rest();
            if (bCostCheck && created == m_nDealCreateBundleMaxCnt) return 0.01f;
        }
        ProcessRequests(m_vReqAssetOps, false);
        ProcessRequests(m_vAsyncReqAssetOps, true);
    }

    // The loop in Each isn't left early, so the flag makes it pass over the remaining assets; they
    // stay in the pool for a later frame.
    bool isSpent = false;
    m_vCheckingPool.Each([&](Asset& asset) {
        if (isSpent) return;
        if (asset.Check()) m_vCheckingPool.Remove(&asset);
        isSpent = budget.IsSpent();
    });
    if (isSpent) return budget.Rest();

    if (m_pInstancePool)
        if (float rest = m_pInstancePool->Update(budget); rest > 0.01f) return rest;

    m_vReleasePool.Each([&](Asset& asset) {
        if (asset.CheckDispose()) m_vReleasePool.Remove(&asset);
    });
    return 0;
}

AFrameworkBase* AFileSystem::RoutineHost() const {
    // Falls back on the main framework when this file system has none of its own. A null result
    // means that InnerUpdate must empty the queues itself.
    AFrameworkBase* framework = m_pFramework ? m_pFramework.Get() : ModuleManager::mainFramework();
    return m_bCoroutines && framework && framework->frameworkVelmo() ? framework : nullptr;
}

void AFileSystem::StartQueueRoutine() {
    AFrameworkBase* host = RoutineHost();
    // m_pRoutine keeps a second routine from starting beside the first. The routine ends when the
    // queues are empty, so whatever adds to a queue must call this again.
    if (host && !m_pRoutine && HasQueued()) m_pRoutine = host->StartCoroutine(ServeQueues(this));
}

bool AFileSystem::HasQueued() const {
    return !m_vReqCreateBundleQueue.empty() || !m_vReqAssetOps.empty() || !m_vAsyncReqAssetOps.empty();
}

Routine AFileSystem::ServeQueues(Ref<AFileSystem> files) {
    // The file system may be destroyed during a wait or a callback, so the Ref is tested after
    // each one.
    while (files && files->HasQueued()) {
        co_await EndOfFrame();
        for (int created = 0; files && created < files->m_nDealCreateBundleMaxCnt; ++created) {
            if (files->m_vReqCreateBundleQueue.empty()) break;
            // An asynchronous bundle is awaited before the next one starts, so they load one by
            // one; the Ref ends the wait if the bundle is destroyed.
            Ref<AssetBundleInfo> bundle = files->CreateNextBundle();
            while (bundle && bundle->asyncRequest) co_await NextFrame();
        }
        if (files) files->ProcessRequests(files->m_vReqAssetOps, false);
        if (files) files->ProcessRequests(files->m_vAsyncReqAssetOps, true);
    }
}

// ---- Requests

AssetOperiaon* AFileSystem::BuildAssetOp(const std::string& strFile) {
    if (strFile.empty()) return nullptr;
    AssetOperiaon* request = AssetOperiaon::Malloc();
    request->strFile = strFile;
    return request;
}

AssetOperiaon* AFileSystem::Queue(AssetOperiaon* request, bool bAsync) {
    (bAsync ? m_vAsyncReqAssetOps : m_vReqAssetOps).push_back(request);
    StartQueueRoutine();
    return request;
}

AssetOperiaon* AFileSystem::ReadFile(const std::string& strFile, const AssetCallback& onCallback) {
    AssetOperiaon* request = BuildAssetOp(strFile);
    if (request) request->OnCallback = onCallback;
    return request ? Queue(request, false) : nullptr;
}

AssetOperiaon* AFileSystem::AsyncReadFile(const std::string& strFile, const AssetCallback& onCallback) {
    AssetOperiaon* request = BuildAssetOp(strFile);
    if (request) request->OnCallback = onCallback;
    return request ? Queue(request, true) : nullptr;
}

AssetOperiaon* AFileSystem::LoadScene(
    const std::string& strFile, const std::string& strSceneName, ELoadSceneMode mode, bool bAysnc) {
    if (strSceneName.empty()) return nullptr;
    AssetOperiaon* request = AssetOperiaon::Malloc();
    request->strFile = strFile;
    request->bScene = true;
    request->sceneName = strSceneName;
    request->loadMode = mode;
    return Queue(request, bAysnc);
}

// Serves the requests that are queued now. In a long list, it stops after starting about m_nDealCreateBundleMaxCnt
// loads.
void AFileSystem::ProcessRequests(Requests& requests, bool bAsync) {
    const int frame = m_pFramework ? (AFrameworkBase::GetFixedFrame(m_pFramework.Get(), true) * 1000).ToInt() : 33;
    const size_t count = requests.size();
    const bool isLimited = count > static_cast<size_t>(m_nDealCreateBundleMaxCnt);
    int budget = m_nDealCreateBundleMaxCnt;

    // count leaves requests that callbacks add to the next call, and requests.size() covers a
    // callback that empties the queue, as ClearReqing does. The limit counts started loads: with a
    // maximum of 5, the sixth takes the budget from 0 to -1 and ends the loop.
    for (size_t i = 0; i < std::min(count, requests.size()) && (!isLimited || budget >= 0); ++i) {
        AssetOperiaon* request = requests[i].Get();
        if (!request) continue;
        if (request->GetDelayMS() > 0) {
            request->UpdateDelay(frame);
            continue;
        }
        // Emptied before any callback runs, so that ClearReqing can't find and free the same
        // request.
        requests[i] = nullptr;
        if (request->Key().empty()) { // cleared while it was queued
            const Ref<AssetOperiaon> alive = request;
            request->OnCallback(*request);
            AssetOperiaon::Free(alive.Get());
        } else if (ProcessOp(*request, bAsync, false)) {
            --budget;
        }
    }
    std::erase_if(requests, [](auto& request) { return !request; });
}

// An asset that others have loaded before becomes permanent with the first request that asks for it.
template<class Assets> static void MakePermanent(const std::string& key, Assets& others, Assets& permanent) {
    Asset* const* known = others.Find(key);
    if (!known) return;
    // known points into others, so the record must be added before the old entry goes.
    permanent.Add(key, *known);
    others.Remove(key);
}

// Returns whether a load is now in progress.
bool AFileSystem::ProcessOp(AssetOperiaon& request, bool bAsync, bool bImmediately) {
    const std::string& key = request.Key();
    if (key.empty()) return true;

    if (request.bPermanent) MakePermanent(key, m_vResources, m_vPermanentResources);
    Asset* asset = FindRecord(key);
    if (!asset) asset = &MakeRecord(key, request.strFile, request.bPermanent);
    asset->Request(request, bAsync, bImmediately);
    Load(*asset);
    // An asset that is already loaded gives false, so it costs ProcessRequests none of its budget.
    return asset->Status <= Asset::EStatus::Loading;
}

bool AFileSystem::IsInLoadQueue(const std::string& strFile) {
    if (strFile.empty()) return false;

    bool isThere = false;
    for (const Requests* requests : {&m_vAsyncReqAssetOps, &m_vReqAssetOps})
        for (auto& request : *requests) isThere = isThere || (request && request->strFile == strFile);
    m_vCheckingPool.Each([&](Asset& asset) { isThere = isThere || asset.Path == strFile; });
    return isThere;
}

int AFileSystem::GetCurLoadingCount() {
    int count = m_pInstancePool ? m_pInstancePool->GetReqCount() : 0;
    m_vCheckingPool.Each([&](Asset&) { ++count; });
    return count;
}

// ---- Records

Asset* AFileSystem::FindRecord(const std::string& key) const {
    for (const Assets* assets : {&m_vPermanentResources, &m_vResources})
        if (Asset* const* found = assets->Find(key)) return *found;
    return nullptr;
}

Asset& AFileSystem::MakeRecord(const std::string& key, const std::string& file, bool bPermanent) {
    Asset* asset = Create<Asset>();
    asset->Path = file;
    asset->m_pFileSystem = this;
    (bPermanent ? m_vPermanentResources : m_vResources).Add(key, asset);
    return *asset;
}

void AFileSystem::Load(Asset& asset) {
    // An asset that is wanted again must not be disposed of by the release pass.
    m_vReleasePool.Remove(&asset);
    if (asset.Check()) m_vCheckingPool.Remove(&asset);
    else m_vCheckingPool.Add(&asset);
}

Asset* AFileSystem::LoadAsset(
    const std::string& strFile, bool bAsync, bool bImmediately, bool bPremanent, const TypeInfo*) {
    if (strFile.empty()) return nullptr;

    if (bPremanent) MakePermanent(strFile, m_vResources, m_vPermanentResources);
    Asset* asset = FindRecord(strFile);
    if (!asset) asset = &MakeRecord(strFile, strFile, bPremanent);
    asset->bScene = false;
    asset->bAsync = bAsync;
    asset->bImdmediately = bImmediately;

    // Immediate loads are checked right here; others get their first check in a later pass of
    // InnerUpdate.
    if (bImmediately) Load(*asset);
    else {
        m_vReleasePool.Remove(asset);
        m_vCheckingPool.Add(asset);
    }
    return asset;
}

Asset* AFileSystem::FindAndLoadAsset(
    const std::string& strFile, bool bAsync, bool bImmediately, bool bPremanent, const TypeInfo*) {
    Asset* asset = FindRecord(strFile);
    // Failed and unfinished assets count as loaded here, so this method doesn't retry a failed one
    // until RefreshLocalUpdate resets it. A permanent request always goes on to LoadAsset, which
    // moves the record if needed.
    bool isLoaded = asset && asset->Status != Asset::EStatus::None;
    return isLoaded && !bPremanent ? asset : LoadAsset(strFile, bAsync, bImmediately, bPremanent);
}

void AFileSystem::InnerAssetGrab(const std::string& strFile) {
    // Only regular assets are counted here; Free never looks at permanent ones.
    if (Asset** asset = m_vResources.Find(strFile)) (*asset)->Grab();
}
void AFileSystem::InnerAssetRelease(const std::string& strFile) {
    if (Asset** asset = m_vResources.Find(strFile)) (*asset)->Release(60);
}

// ---- Instances

InstanceOperiaon* AFileSystem::SpawnInstance(const std::string& strFile, bool bAsync) {
    return m_pInstancePool ? m_pInstancePool->Spawn(strFile, bAsync) : nullptr;
}
InstanceOperiaon* AFileSystem::SpawnInstance(SceneObject* pPrefab, bool bAsync) {
    return m_pInstancePool ? m_pInstancePool->Spawn(pPrefab, bAsync) : nullptr;
}
void AFileSystem::DeSpawnInstance(AInstanceAble* pAble, int nCheckMax) {
    if (m_pInstancePool) m_pInstancePool->DeSpawn(pAble, nCheckMax);
}
void AFileSystem::PreSpawnInstance(const std::string& strFile, bool bAsync, bool bFrontQueue) {
    if (m_pInstancePool) m_pInstancePool->PreSpawn(strFile, bAsync, bFrontQueue);
}
void AFileSystem::PreSpawnInstance(SceneObject* pPrefab, bool bFrontQueue) {
    if (m_pInstancePool) m_pInstancePool->PreSpawn(pPrefab, bFrontQueue);
}
void AFileSystem::PreDeSpawnInstance(const std::string& strFile, int cnt) {
    if (m_pInstancePool) m_pInstancePool->PreDeSpawnInstance(strFile, cnt);
}
void AFileSystem::PreDeSpawnInstance(SceneObject* pPrefab, int cnt) {
    if (m_pInstancePool) m_pInstancePool->PreDeSpawnInstance(pPrefab, cnt);
}
int AFileSystem::GetPreSpawnStats(const std::string& strFile) {
    return m_pInstancePool ? m_pInstancePool->GetPreSpawnStats(strFile) : 0;
}
int AFileSystem::GetPreSpawnStats(const SceneObject* pPrefab) {
    return m_pInstancePool ? m_pInstancePool->GetPreSpawnStats(pPrefab) : 0;
}
int AFileSystem::StatsInstanceCount(const std::string& strFile) {
    return m_pInstancePool ? m_pInstancePool->StatsInstanceCount(strFile, true) : 0;
}
int AFileSystem::StatsInstanceCount(int guid) {
    return m_pInstancePool ? m_pInstancePool->StatsInstanceCount(guid, true) : 0;
}
void AFileSystem::ClearAllPreSpawn(float fDelay) {
    if (m_pInstancePool) m_pInstancePool->ClearAllPreSpawn(fDelay);
}
void AFileSystem::SetInstanceDelayDestroyParam(int destroyDelayTime) {
    if (m_pInstancePool) m_pInstancePool->SetDelayDestroyParam(destroyDelayTime);
}
Transform* AFileSystem::GetPoolRoot() { return m_pInstancePool ? m_pInstancePool->GetPoolRoot() : nullptr; }

// ---- Bundles

AssetBundleInfo* AFileSystem::TryGetAssetInfo(const std::string& file, bool bAbName) {
    const Package::EnterData* entry = m_pPackages ? m_pPackages->GetAbNameAndPath(file, bAbName) : nullptr;
    if (!entry) return nullptr;
    // Keyed by bundle, so files in the same bundle share one AssetBundleInfo. The map owns it
    // through a unique_ptr, so the raw pointers in depends hold while its entry exists.
    std::unique_ptr<AssetBundleInfo>* known = m_vAssetBundles.Find(entry->abName);
    if (known) return known->get();

    auto* made = new AssetBundleInfo(*this, entry->abName);
    m_vAssetBundles[entry->abName].reset(made);
    made->setPermanent(AInstancesLimit::IsPermanentAB(entry->abName));
    return made;
}

void AFileSystem::BuildDependsDepth(AssetBundleInfo& assetbundle) {
    if (!assetbundle.depends.empty()) return;
    if (m_bEnableDebug) log::Info("BuildDependsDepth AB:" + assetbundle.abName);

    OrderedSet<AssetBundleInfo*> found; // dependencies may form cycles
    found.Add(&assetbundle);
    // found is queue and result in one: it grows during the loop, hence the index, and takes each
    // bundle once, which ends cycles. If A needs B and C, and B needs C, it becomes A, B, C.
    for (size_t i = 0; i < found.Count(); ++i)
        if (const Package::EnterData* entry = FindEnterData(found.begin()[i]->abName))
            for (const std::string& name : entry->dependencies)
                if (AssetBundleInfo* needed = TryGetAssetInfo(name, true)) found.Add(needed);

    assetbundle.depends.assign(found.begin(), found.end());
    // Gives C, B, A for that example: the bundle itself comes last.
    std::reverse(assetbundle.depends.begin(), assetbundle.depends.end());
}

void AFileSystem::ReqCreateBundle(AssetBundleInfo& ReqAB, bool bImmediately) {
    if (ReqAB.assetbundle) return;
    // Set before CreateBundle, which skips a bundle without it. An immediate request still loads
    // asynchronously if bAsync is set.
    ReqAB.bReqing = true;
    if (bImmediately) return CreateBundle(ReqAB);
    m_vReqCreateBundleQueue.push_back(&ReqAB);
    StartQueueRoutine();
}

std::shared_ptr<Stream> AFileSystem::OpenStream(const std::string& abPath) {
    if (m_eType != EFileSystemType::EncrptyPak) return std::make_shared<FileStream>(abPath);

    // Searches the package opened last first, so an update's copy of a bundle hides the shipped
    // one. A size below 0 means that the package lacks the entry.
    for (auto package = m_vPackageFiles.rbegin(); package != m_vPackageFiles.rend(); ++package)
        if (std::string entry = *package + "/" + abPath; GetFileSize(entry, true) >= 0)
            return std::make_shared<PackageStream>(this, entry);
    return std::make_shared<PackageStream>(this, abPath);
}

void AFileSystem::CreateBundle(AssetBundleInfo& bundle) {
    if (!bundle.bReqing) return; // opened or released since it was queued
    if (bundle.bAsync) FileSystemUtil::AsyncLoadAssetBundle(bundle);
    else FileSystemUtil::LoadAssetBundle(bundle);
}

AssetBundleInfo* AFileSystem::CreateNextBundle() {
    // The queue must not be empty; both callers test that first.
    AssetBundleInfo* bundle = m_vReqCreateBundleQueue.front();
    m_vReqCreateBundleQueue.pop_front();
    CreateBundle(*bundle);
    return bundle;
}

// Without a framework the time is 0, and UnloadIdleBundles then drops bundles from its list
// without closing them.
static int64_t RunTime(const AFrameworkBase* framework) { return framework ? framework->GetRunTime() : 0; }

void AFileSystem::OnAssetBundleLoadAsset(Asset* asset, AssetBundleInfo* assetAb) {
    if (!asset || !assetAb || m_eType != EFileSystemType::EncrptyPak) return;
    assetAb->lastTime = RunTime(m_pFramework.Get());
    m_vUnloadAssetBunds.push_back(assetAb);
}

void AFileSystem::UnloadIdleBundles() {
    std::erase_if(m_vUnloadAssetBunds, [now = RunTime(m_pFramework.Get())](AssetBundleInfo* bundle) {
        bool isIdle = bundle->assetbundle && bundle->lastTime > 0;
        // A bundle last used at 5,000 stays listed up to 14,999. At 15,000 it is closed if its
        // refCnt is 0; otherwise it only leaves the list, and its next asset load lists it again.
        if (isIdle && now - bundle->lastTime < 10'000) return false;
        if (isIdle && bundle->refCnt == 0) bundle->Close(true);
        return true;
    });
}

}
