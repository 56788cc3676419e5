#pragma once

#include "framework/filesystem/AFileSystem.h"

namespace engine {
class SceneObject;
class Transform;
}

namespace morvane {

class AInstanceAble;
class InstanceOperiaon;

// The game's access to the main framework's file system. Without one, the folder functions return defaults and the
// loading functions return null.
class FileSystemUtil {
public:
    FileSystemUtil() = delete;

    static AFileSystem* GetFileSystem();
    static bool IsEditorMode() { return false; }

    static std::string AssetPath();
    static std::string StreamPath();
    static std::string StreamRawPath();
    static std::string StreamBinaryPath();
    static std::string PersistenDataPath();
    static std::string UpdateDataPath();
    static std::string LocalUpdateFile();
    static std::string LocalVersionFile();
    static std::string Version();
    static std::string PlublishVersion();
    static EFileSystemType GetStreamType();

    static void Init(EFileSystemType eType, const std::string& srrVersion, int base_pack_cnt);
    static void SetCapability(int oneFrameCost, int maxInstanceCnt, int destroyDelayTime);
    static void EnableDebug(bool bDebug);
    static bool isEnableDebug();
    static void Update(float fFrame, bool bCostCheck);
    static void RefreshLocalUpdate(); // also rereads the package index
    static void Free(float fDelta);

    static Asset* LoadAsset(const std::string& strFile, bool bAsync, bool bImmediately, bool bPremanent,
        const TypeInfo* assignAssetType = nullptr);
    static Asset* FindAndLoadAsset(const std::string& strFile, bool bAsync, bool bImmediately, bool bPremanent,
        const TypeInfo* assignAssetType = nullptr);
    static AssetOperiaon* LoadScene(
        const std::string& strFile, const std::string& strSceneName, ELoadSceneMode mode, bool bAysnc);
    static AssetOperiaon* ReadFile(const std::string& strFile, const AssetCallback& onCallback);
    static AssetOperiaon* AsyncReadFile(const std::string& strFile, const AssetCallback& onCallback);
    static bool IsInLoadQueue(const std::string& strFile);

    // Instances; see InstanceOperiaon and InstancePools.
    static InstanceOperiaon* SpawnInstance(const std::string& strFile, bool bAsync);
    static InstanceOperiaon* SpawnInstance(SceneObject* pPrefab, bool bAsync);
    static void DeSpawnInstance(AInstanceAble* pAble, int nCheckMax);
    static void PreSpawnInstance(const std::string& strFile, bool bAsync, bool bFrontQueue);
    static void PreSpawnInstance(SceneObject* pPrefab, bool bFrontQueue);
    static void PreDeSpawnInstance(const std::string& strFile, int cnt);
    static void PreDeSpawnInstance(SceneObject* pPrefab, int cnt);
    static int GetPreSpawnStats(const std::string& strFile);
    static int GetPreSpawnStats(const SceneObject* pPrefab);
    static int StatsInstanceCount(const std::string& strFile); // in use or requested
    static int StatsInstanceCount(int gui);
    static void SetInstanceDelayDestroyParam(int destroyDelayTime);
    static Transform* PoolRoot();

    static void OnAssetCallback(Asset* asset);
    static void OnAssetGrab(Asset* asset);
    static void OnAssetRelease(Asset* asset);
    static void OnAssetDispose(Asset* asset);
    static void AddReleaseAsset(Asset* asset);

    static const Package::EnterData* FindEnterData(const std::string& abName);
    static void AddFile(const std::string& strAbName, const std::string& strAbPath, const std::string& md5,
        const std::vector<std::string>& dependAbs);

    // Opens a bundle from the file system's storage. A null file system means that of the main framework.
    static Bundle* LoadAssetBunlde(AFileSystem* fileSystem, const std::string& abPath);
    // Opens a record's bundle, at once or over several frames, unless it is already open or being opened.
    static void LoadAssetBundle(AssetBundleInfo& ab);
    static void AsyncLoadAssetBundle(AssetBundleInfo& ab);

    static int64_t ConverVersion(const std::string& version); // "1.2.10" gives 1210; 0 if invalid
    // Compares the parts numerically, so 1.10.0 is newer than 1.9.20. Returns a negative number, 0 or a positive
    // number.
    static int CompareVersion(std::string_view lhs, std::string_view rhs);
};

}
