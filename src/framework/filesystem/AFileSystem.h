#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/scene/Routine.h"
#include "framework/filesystem/AssetBundleInfo.h"
#include "framework/filesystem/AssetOperiaon.h"
#include "framework/filesystem/Package.h"
#include "framework/module/AModule.h"

#include <deque>
#include <span>

namespace morvane {

class InstancePools;

// How content is stored: loose files, which can't be loaded, bundles as plain files, or bundles inside packages.
enum class EFileSystemType : int { AssetData, AssetBundle, EncrptyPak };

struct IFileSystemCallBack {
    virtual void OnAssetCallback(Asset* asset) = 0; // those who waited for it have been called
    virtual void OnAssetGrab(Asset* asset) = 0;
    virtual void OnAssetRelease(Asset* asset) = 0;
    virtual void OnAssetDispose(Asset* asset) = 0;
};

// Limits how long the loader works within a frame, in real time.
struct LoadBudget {
    double start; // of the wall clock
    int64_t milliseconds;
    bool isChecked; // false: there is no limit

    double Elapsed() const { return (theClock.WallTime() - start) * 1000; }
    bool IsSpent() const { return isChecked && Elapsed() >= static_cast<double>(milliseconds); }
    float Rest() const; // how many seconds to wait after it was spent
};

// Gives the game its content: assets, scenes and files, by path, from wherever the build keeps them. Its user makes it,
// gives it to the main framework and calls it every frame; game code reaches it through FileSystemUtil.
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

    // ---- Life
    void PreBuild();
    using AModule::Init;
    // A build with numbered packages is always packed. The version is that of the build: updates may have raised it.
    void Init(EFileSystemType eType, const std::string& srrVersion, int base_pack_cnt, bool bStreamSceneAB);
    void InitPackages(); // opens the content; without it nothing can be loaded
    void Awake() override;
    void OnDestroy() override;
    void Shutdown();

    void Update(float fFrame, bool bCostCheck);
    void Clear();                            // gives up all requests and frees what nobody holds
    void Free(float fDelta);                 // frees what nobody holds, after so many seconds
    void ClearReqing(bool bIncludeInstance); // forgets all requests
    void EnableCoroutines(bool bEnable);     // requests are served by a routine at the end of the frame, not by Update
    // How much work a frame takes, about: milliseconds, and instances made; and how many seconds those stay idle.
    void SetCapability(int oneFrameCost, int maxInstanceCnt, int destroyDelayTime);
    InstancePools* GetInstancePool() const { return m_pInstancePool.get(); } // once it has joined a framework
    int GetCurLoadingCount();

    // ---- Assets. Records are made when first asked for, and stay. Loading one that nobody holds is allowed: the
    // caller takes a reference as soon as it wants to keep it. Loads at once if it can: `bAsync` asks for loading over
    // several frames, and without `bImmediately` the bundles wait for their turn.
    Asset* LoadAsset(const std::string& strFile, bool bAsync, bool bImmediately, bool bPremanent);
    Asset* FindAndLoadAsset(const std::string& strFile, bool bAsync, bool bImmediately, bool bPremanent);
    // Requests; none for an empty name.
    AssetOperiaon* ReadFile(const std::string& strFile, const AssetCallback& onCallback);
    AssetOperiaon* AsyncReadFile(const std::string& strFile, const AssetCallback& onCallback);
    // `strFile` is the file whose bundle holds the scene; empty for a scene of the program itself.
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

    // ---- Bundles
    // The record of the bundle that holds a file, or of that name; none if there is no such bundle.
    AssetBundleInfo* TryGetAssetInfo(const std::string& file, bool bAbName);
    void BuildDependsDepth(AssetBundleInfo& assetbundle);
    void ReqCreateBundle(AssetBundleInfo& ReqAB, bool bImmediately);
    std::shared_ptr<Stream> OpenStream(const std::string& abPath); // goes on unchanged if an update comes meanwhile
    // Of a bundle that is open without being used: closes it after ten seconds, unless that has changed.
    void OnAssetBundleLoadAsset(Asset* asset, AssetBundleInfo* assetAb);
    const OrderedMap<std::string, std::unique_ptr<AssetBundleInfo>>& AssetBundles() const { return m_vAssetBundles; }

    // ---- What there is
    Package* GetPackages() const { return m_pPackages.get(); }
    const Package::EnterData* FindEnterData(const std::string& abName) const;
    const Package::EnterData* AddFile(const std::string& strAbName, const std::string& strAbPath,
        const std::string& md5, const std::vector<std::string>& dependAbs);
    bool RefreshLocalUpdate(bool bRefreshPackage); // applies the list of updates in the update folder
    void MergeMappingAB(const AbMapping& abMapping, bool bClear);
    const std::string* GetFileAbName(std::string_view fileName) const; // null if the mapping does not tell

    EFileSystemType GetStreamType() const { return m_eType; }
    EFileSystemType eType() const { return m_eType; }
    const std::string& GetVersion() const { return m_strVersion; }
    const std::string& GetPlublishVersion() const { return m_strPublishVersion; }
    bool IsStreamSceneAB() const { return m_bStreamSceneAB; }
    void EnableDebug(bool bDebug) { m_bEnableDebug = bDebug; } // more lines in the log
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

    // ---- The storage. Names are complete if `bAbs`: of an entry of an open package, or of a file.
    virtual void EnableCatchHandle(bool bFileCatch, int catchCount) = 0; // keeps so many files open between reads
    virtual void DeleteAllPackages() = 0;                                // closes them
    virtual void* LoadPackage(const std::string& strPakFile) = 0;        // null if it is no sound package
    virtual void UnloadPackage(const std::string& strPakFile) = 0;
    // The bytes from `offsetRead` on, as many as there are and fit. Answers their number, or a negative one.
    virtual int ReadBuffer(const std::string& strFile, std::span<uint8_t> buffer, int offsetRead, bool bAbs) = 0;
    virtual int GetFileSize(const std::string& strFile, bool bAbs) = 0; // 0 or less if it is missing
    // All of it, until the next call; empty if it can't be read.
    virtual std::span<const uint8_t> ReadFile(const std::string& strFile, bool bAbs) = 0;

protected:
    virtual void OnPreBuild() = 0; // may set other folders, and turn routines on
    virtual void OnInnerAwake() = 0;
    virtual void OnInit() = 0; // may set other folders for packed storage, and the size of read buffers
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

    bool OpenContent(bool bUpdates);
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
    AFrameworkBase* RoutineHost() const; // whose routines serve the queues; null if Update does
    void StartQueueRoutine();
    static Routine ServeQueues(Ref<AFileSystem> files);

    EFileSystemType m_eType = EFileSystemType::AssetData;
    bool m_bEnableDebug = false, m_bStreamSceneAB = false;
    int m_nPackageCnt = 0;
    std::vector<std::string> m_vPackageFiles; // those that are open, the newest last
    std::unique_ptr<Package> m_pPackages;
    NameMap<std::string> m_vFileABMapping;

    Assets m_vResources, m_vPermanentResources; // owned
    Listeners<Asset> m_vCheckingPool;           // those under way
    Listeners<Asset> m_vReleasePool;            // those that may go once their delay has passed
    Requests m_vReqAssetOps, m_vAsyncReqAssetOps;
    Listeners<IFileSystemCallBack> m_vCallback;

    OrderedMap<std::string, std::unique_ptr<AssetBundleInfo>> m_vAssetBundles;
    std::deque<AssetBundleInfo*> m_vReqCreateBundleQueue;
    std::vector<AssetBundleInfo*> m_vUnloadAssetBunds; // open, perhaps without being used

    std::unique_ptr<InstancePools> m_pInstancePool;

    int64_t m_lOneFrameCost = 300;
    int m_nDealCreateBundleMaxCnt = 100; // creations of bundles, and requests, in one pass
    float m_fWatingSecond = 0;
    RoutineRef m_pRoutine; // serves the queues
};

}
