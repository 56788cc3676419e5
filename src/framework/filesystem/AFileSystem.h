#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/scene/Routine.h"
#include "framework/filesystem/AssetBundleInfo.h"
#include "framework/filesystem/AssetOperiaon.h"
#include "framework/filesystem/Package.h"
#include "framework/module/AModule.h"

#include <deque>
#include <span>

namespace engine {
class SceneObject;
class Transform;
}

namespace morvane {

class AInstanceAble;
class InstanceOperiaon;
class InstancePools;

// How content is stored: as loose files (which cannot be loaded), as bundle files, or as bundles inside packages.
enum class EFileSystemType : int { AssetData, AssetBundle, EncrptyPak };

struct IFileSystemCallBack {
    virtual void OnAssetCallback(Asset* asset) = 0; // after its waiting requests were called back
    virtual void OnAssetGrab(Asset* asset) = 0;
    virtual void OnAssetRelease(Asset* asset) = 0;
    virtual void OnAssetDispose(Asset* asset) = 0;
};

// Limits how long the loader works within a frame, in real time.
struct LoadBudget {
    double start; // wall-clock seconds
    int64_t milliseconds;
    bool isChecked; // false: there is no limit

    double Elapsed() const { return (theClock.WallTime() - start) * 1000; }
    bool IsSpent() const { return isChecked && Elapsed() >= static_cast<double>(milliseconds); }
    float Rest() const; // seconds to pause once the budget is spent
};

// Loads the game's assets, scenes and files by path. The host owns it, and updates it until the start-up is over. From
// then on, the game's scripts call FileSystemUtil::Update in each frame, or nothing loads.
//
//     files->PreBuild();                                       // folders
//     files->Init(EFileSystemType::EncrptyPak, "1.0.0", 2, false);
//     GameDelegate::StartUp(files);                            // calls InitPackages once the storage works
//     files->Init(&framework);                                 // joins the framework
//     files->Update(seconds, true);                            // every frame
class AFileSystem : public AModule {
    TYPE(AFileSystem, AModule)
public:
    AFileSystem();
    ~AFileSystem() override;

    // ---- Lifetime

    void PreBuild();
    using AModule::Init;
    // A build with numbered packages is always packed. `srrVersion` is the build's version; a stored update may raise
    // it.
    void Init(EFileSystemType eType, const std::string& srrVersion, int base_pack_cnt, bool bStreamSceneAB);
    void Init(EFileSystemType eType, const std::string& /*basePkgName*/, const std::string& srrVersion,
        int base_pack_cnt, const std::string& /*strEncryptKey*/, bool bStreamSceneAB) {
        Init(eType, srrVersion, base_pack_cnt, bStreamSceneAB);
    }
    void InitPackages(); // opens the content; required before any load
    void Awake() override;
    void OnDestroy() override;
    void Shutdown();

    void Update(float fFrame, bool bCostCheck);
    void Clear();                            // drops all requests and frees unreferenced assets
    void Free(float fDelta);                 // frees unreferenced assets after `fDelta` seconds
    void ClearReqing(bool bIncludeInstance); // drops queued requests without calling back
    void EnableCoroutines(bool bEnable);     // serve requests from an end-of-frame routine instead of Update
    // Sets the milliseconds of work and the instances created per frame, and the seconds that an instance may stay
    // idle.
    void SetCapability(int oneFrameCost, int maxInstanceCnt, int destroyDelayTime);
    InstancePools* GetInstancePool() const { return m_pInstancePool.get(); } // null until it has joined a framework
    int GetCurLoadingCount();

    // ---- Assets

    // Returns the asset's record and starts loading it; the caller grabs it to keep it. `bAsync` spreads the load over
    // several frames, and without `bImmediately` the bundles wait in the queue. `assignAssetType` has no effect.
    Asset* LoadAsset(const std::string& strFile, bool bAsync, bool bImmediately, bool bPremanent,
        const TypeInfo* assignAssetType = nullptr);
    // Like LoadAsset, but leaves a record alone that is already loading, loaded or failed.
    Asset* FindAndLoadAsset(const std::string& strFile, bool bAsync, bool bImmediately, bool bPremanent,
        const TypeInfo* assignAssetType = nullptr);
    // These queue a request, and return null for an empty name.
    AssetOperiaon* ReadFile(const std::string& strFile, const AssetCallback& onCallback);
    AssetOperiaon* AsyncReadFile(const std::string& strFile, const AssetCallback& onCallback);
    // `strFile` is the file whose bundle holds the scene; empty for a built-in scene.
    AssetOperiaon* LoadScene(
        const std::string& strFile, const std::string& strSceneName, ELoadSceneMode mode, bool bAysnc);
    AssetOperiaon* BuildAssetOp(const std::string& strFile); // for AssetOperiaon::Refresh
    bool IsInLoadQueue(const std::string& strFile);

    void InnerAssetGrab(const std::string& strFile);
    void InnerAssetRelease(const std::string& strFile);
    void AddReleaseAsset(Asset* asset) { m_vReleasePool.Add(asset); }

    void RegisterCallback(IFileSystemCallBack* callback) { m_vCallback.Add(callback); }
    void UnRegisterCallback(IFileSystemCallBack* callback) { m_vCallback.Remove(callback); }
    void OnAssetCallback(Asset* asset) { m_vCallback.Call(&IFileSystemCallBack::OnAssetCallback, asset); }
    void OnAssetGrab(Asset* asset) { m_vCallback.Call(&IFileSystemCallBack::OnAssetGrab, asset); }
    void OnAssetRelease(Asset* asset) { m_vCallback.Call(&IFileSystemCallBack::OnAssetRelease, asset); }
    void OnAssetDispose(Asset* asset) { m_vCallback.Call(&IFileSystemCallBack::OnAssetDispose, asset); }

    // ---- Instances; see InstancePools. Without pools, these do nothing and return null or 0.

    InstanceOperiaon* SpawnInstance(const std::string& strFile, bool bAsync);
    InstanceOperiaon* SpawnInstance(SceneObject* pPrefab, bool bAsync);
    void DeSpawnInstance(AInstanceAble* pAble, int nCheckMax);
    void PreSpawnInstance(const std::string& strFile, bool bAsync, bool bFrontQueue);
    void PreSpawnInstance(SceneObject* pPrefab, bool bFrontQueue);
    void PreDeSpawnInstance(const std::string& strFile, int cnt);
    void PreDeSpawnInstance(SceneObject* pPrefab, int cnt);
    int GetPreSpawnStats(const std::string& strFile);
    int GetPreSpawnStats(const SceneObject* pPrefab);
    int StatsInstanceCount(const std::string& strFile); // in use or requested
    int StatsInstanceCount(int guid);
    void ClearAllPreSpawn(float fDelay);
    void SetInstanceDelayDestroyParam(int destroyDelayTime);
    Transform* GetPoolRoot();

    // ---- Bundles

    // Returns the record of the bundle that holds a file (or, with `bAbName`, of that name), or null.
    AssetBundleInfo* TryGetAssetInfo(const std::string& file, bool bAbName);
    void BuildDependsDepth(AssetBundleInfo& assetbundle);
    void ReqCreateBundle(AssetBundleInfo& ReqAB, bool bImmediately);
    std::shared_ptr<Stream> OpenStream(const std::string& abPath); // unaffected by later updates
    // Closes the bundle after ten seconds if it is still unreferenced.
    void OnAssetBundleLoadAsset(Asset* asset, AssetBundleInfo* assetAb);
    const OrderedMap<std::string, std::unique_ptr<AssetBundleInfo>>& AssetBundles() const { return m_vAssetBundles; }

    // ---- The index and settings
    Package* GetPackages() const { return m_pPackages.get(); }
    const Package::EnterData* FindEnterData(const std::string& abName) const;
    const Package::EnterData* AddFile(const std::string& strAbName, const std::string& strAbPath,
        const std::string& md5, const std::vector<std::string>& dependAbs);
    bool RefreshLocalUpdate(bool bRefreshPackage); // applies the list of updates in the update folder
    void MergeMappingAB(const AbMapping& abMapping, bool bClear);
    const std::string* GetFileAbName(std::string_view fileName) const; // null if the file is not mapped

    EFileSystemType GetStreamType() const { return m_eType; }
    EFileSystemType eType() const { return m_eType; }
    const std::string& GetVersion() const { return m_strVersion; }
    const std::string& GetPlublishVersion() const { return m_strPublishVersion; }
    bool IsStreamSceneAB() const { return m_bStreamSceneAB; }
    void EnableDebug(bool bDebug) { m_bEnableDebug = bDebug; } // logs more
    bool isEnableDebug() const { return m_bEnableDebug; }
    void SetSreamReadBufferSize(uint32_t size) { m_nSreamReadBufferSize = size; }
    uint32_t GetSreamReadBufferSize() const { return m_nSreamReadBufferSize; }

    // ---- Folders. All but the first two end in a slash.

    const std::string& GetAssetPath() const { return m_strAssetPath; }
    const std::string& GetStreamPath() const { return m_strStreamPath; }
    const std::string& StreamPackagesPath() const { return m_strStreamPackagesPath; }
    const std::string& GetStreamRawPath() const { return m_strStreamRawPath; }
    const std::string& GetStreamBinaryPath() const { return m_strStreamBinaryPath; }
    const std::string& GetPersistenDataPath() const { return m_strPersistentDataPath; }
    const std::string& GetUpdateDataPath() const { return m_strUpdateDataPath; }
    const std::string& GetLocalUpdateFile() const { return m_strLocalUpdateFile; }
    const std::string& GetLocalVersionFile() const { return m_strLocalUpdateVersionFile; }

    // Property forms of the getters.
    const std::string& AssetPath() const { return m_strAssetPath; }
    const std::string& StreamPath() const { return m_strStreamPath; }
    const std::string& StreamRawPath() const { return m_strStreamRawPath; }
    const std::string& StreamBinaryPath() const { return m_strStreamBinaryPath; }
    const std::string& PersistenDataPath() const { return m_strPersistentDataPath; }
    const std::string& UpdateDataPath() const { return m_strUpdateDataPath; }
    const std::string& LocalUpdateFile() const { return m_strLocalUpdateFile; }
    const std::string& LocalVersionFile() const { return m_strLocalUpdateVersionFile; }
    const std::string& Version() const { return m_strVersion; }
    const std::string& PlublishVersion() const { return m_strPublishVersion; }

    // ---- Storage hooks. With `bAbs`, a name is the full name of a package entry or of a file.

    virtual void EnableCatchHandle(bool bFileCatch, int catchCount) = 0; // keeps that many files open between reads
    virtual void DeleteAllPackages() = 0;                                // closes all packages
    virtual void* LoadPackage(const std::string& strPakFile) = 0;        // null if the package is invalid
    virtual void UnloadPackage(const std::string& strPakFile) = 0;
    // Fills the buffer from `offsetRead` on. Returns the number of bytes read, or a negative number on failure.
    virtual int ReadBuffer(const std::string& strFile, std::span<uint8_t> buffer, int offsetRead, bool bAbs) = 0;
    virtual int GetFileSize(const std::string& strFile, bool bAbs) = 0; // 0 or less if it is missing
    // Returns the whole file, valid until the next call; empty on failure.
    virtual std::span<const uint8_t> ReadFile(const std::string& strFile, bool bAbs) = 0;

protected:
    virtual void OnPreBuild() = 0; // may change the folders and enable routines
    virtual void OnInnerAwake() = 0;
    virtual void OnInit() = 0; // may change the folders and the read buffer size
    virtual void OnShutdown() = 0;

    std::string m_strAssetPath, m_strStreamPath, m_strStreamPackagesPath, m_strStreamRawPath, m_strStreamBinaryPath;
    std::string m_strPersistentDataPath, m_strUpdateDataPath, m_strLocalUpdateFile, m_strLocalUpdateVersionFile;
    std::string m_strVersion = "1.0.0", m_strPublishVersion = "1.0.0";
    std::string m_strPackageSuffix = "pak";
    uint32_t m_nSreamReadBufferSize = 0x80000;
    bool m_bCoroutines = false;

private:
    friend class Asset;
    friend class AssetOperiaon;
    friend class Package;
    using Requests = std::vector<Ref<AssetOperiaon>>;
    using Assets = OrderedMap<std::string, Asset*>;

    [[nodiscard]] bool OpenContent(bool bUpdates);
    void OpenPackage(const std::string& file);
    void ReadMapping();
    float InnerUpdate(bool bCostCheck);
    void UnloadIdleBundles();

    AssetOperiaon* Queue(AssetOperiaon* request, bool bAsync);
    void ProcessRequests(Requests& requests, bool bAsync);
    bool ProcessOp(AssetOperiaon& request, bool bAsync, bool bImmediately);
    Asset* FindRecord(const std::string& key) const;
    Asset& MakeRecord(const std::string& key, const std::string& file, bool bPermanent);
    void Load(Asset& asset);
    void EndRecords(Assets& assets);
    void CreateBundle(AssetBundleInfo& bundle);
    AssetBundleInfo* CreateNextBundle();

    bool HasQueued() const;
    AFrameworkBase* RoutineHost() const; // the framework that runs the queue routine; null if Update serves
    void StartQueueRoutine();
    static Routine ServeQueues(Ref<AFileSystem> files);

    EFileSystemType m_eType = EFileSystemType::AssetData;
    bool m_bEnableDebug = false, m_bStreamSceneAB = false;
    int m_nPackageCnt = 0;
    std::vector<std::string> m_vPackageFiles; // the open packages, newest last
    std::unique_ptr<Package> m_pPackages;
    NameMap<std::string> m_vFileABMapping;

    Assets m_vResources, m_vPermanentResources; // owned
    Listeners<Asset> m_vCheckingPool;           // assets being loaded
    Listeners<Asset> m_vReleasePool;            // released assets waiting for their delay
    Requests m_vReqAssetOps, m_vAsyncReqAssetOps;
    Listeners<IFileSystemCallBack> m_vCallback;

    OrderedMap<std::string, std::unique_ptr<AssetBundleInfo>> m_vAssetBundles;
    std::deque<AssetBundleInfo*> m_vReqCreateBundleQueue;
    std::vector<AssetBundleInfo*> m_vUnloadAssetBunds; // open bundles that may be unused

    std::shared_ptr<InstancePools> m_pInstancePool;

    int64_t m_lOneFrameCost = 300;
    int m_nDealCreateBundleMaxCnt = 100; // bundles opened, and loads started, per pass
    float m_fWatingSecond = 0;
    RoutineRef m_pRoutine; // serves the queues
};

}
