#pragma once

#include "framework/filesystem/AFileSystem.h"

namespace engine {
class SceneObject;
class Transform;
}

namespace morvane {

class AInstanceAble;
class InstanceOperiaon;

// The way to the file system of the main framework, for all game code. Before there is one, folders are those of the
// program, and whatever would load something answers none.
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
    static void RefreshLocalUpdate(); // and reads the index of the packages again
    static void Free(float fDelta);

    static Asset* LoadAsset(const std::string& strFile, bool bAsync, bool bImmediately, bool bPremanent);
    static Asset* FindAndLoadAsset(const std::string& strFile, bool bAsync, bool bImmediately, bool bPremanent);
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

    // Opens a bundle from wherever the file system keeps them; null stands for that of the main framework.
    static Bundle* LoadAssetBunlde(AFileSystem* fileSystem, const std::string& abPath);
    // Has a record create its bundle, at once or over some frames, unless it has one or that is under way.
    static void LoadAssetBundle(AssetBundleInfo& ab);
    static void AsyncLoadAssetBundle(AssetBundleInfo& ab);

    static int64_t ConverVersion(const std::string& version); // "1.2.10" is 1210; 0 if it is no version
    // Part by part, as numbers: 1.10.0 is newer than 1.9.20. Negative, 0 or positive.
    static int CompareVersion(std::string_view lhs, std::string_view rhs);
};

}
