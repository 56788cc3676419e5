#include "framework/filesystem/FileSystemUtil.h"

#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "framework/instance/InstancePools.h"
#include "framework/module/ModuleManager.h"

namespace morvane {

AFileSystem* FileSystemUtil::GetFileSystem() {
    AFrameworkBase* framework = ModuleManager::mainFramework();
    return framework ? framework->FileSystem() : nullptr;
}

// What the method of the file system answers, or the fallback without one.
template<class Method, class Fallback, class... Args>
static Fallback Ask(Method method, Fallback fallback, const Args&... args) {
    AFileSystem* files = FileSystemUtil::GetFileSystem();
    return files ? Fallback((files->*method)(args...)) : fallback;
}
template<class Method, class... Args> static void Tell(Method method, const Args&... args) {
    if (AFileSystem* files = FileSystemUtil::GetFileSystem()) (files->*method)(args...);
}

using Files = AFileSystem;
using Text = std::string;

Text FileSystemUtil::AssetPath() { return Ask(&Files::GetAssetPath, theFolders.applicationData); }
Text FileSystemUtil::StreamPath() { return Ask(&Files::GetStreamPath, theFolders.streamingAssets); }
Text FileSystemUtil::StreamRawPath() { return Ask(&Files::GetStreamRawPath, theFolders.streamingAssets + "/raws/"); }
Text FileSystemUtil::StreamBinaryPath() {
    return Ask(&Files::GetStreamBinaryPath, theFolders.applicationData + "/Binarys/");
}
Text FileSystemUtil::PersistenDataPath() {
    return Ask(&Files::GetPersistenDataPath, theFolders.applicationData + "/../Local/");
}
Text FileSystemUtil::UpdateDataPath() { return Ask(&Files::GetUpdateDataPath, Text()); }
Text FileSystemUtil::LocalUpdateFile() { return Ask(&Files::GetLocalUpdateFile, Text()); }
Text FileSystemUtil::LocalVersionFile() { return Ask(&Files::GetLocalVersionFile, Text()); }
Text FileSystemUtil::Version() { return Ask(&Files::GetVersion, Text("1.0.0")); }
Text FileSystemUtil::PlublishVersion() { return Ask(&Files::GetPlublishVersion, Text("1.0.0")); }
EFileSystemType FileSystemUtil::GetStreamType() { return Ask(&Files::GetStreamType, EFileSystemType::AssetData); }

void FileSystemUtil::Init(EFileSystemType eType, const Text& srrVersion, int base_pack_cnt) {
    if (AFileSystem* files = GetFileSystem()) files->Init(eType, srrVersion, base_pack_cnt, false);
}
void FileSystemUtil::SetCapability(int oneFrameCost, int maxInstanceCnt, int destroyDelayTime) {
    Tell(&Files::SetCapability, oneFrameCost, maxInstanceCnt, destroyDelayTime);
}
void FileSystemUtil::EnableDebug(bool bDebug) { Tell(&Files::EnableDebug, bDebug); }
bool FileSystemUtil::isEnableDebug() { return Ask(&Files::isEnableDebug, false); }
void FileSystemUtil::Update(float fFrame, bool bCostCheck) { Tell(&Files::Update, fFrame, bCostCheck); }
void FileSystemUtil::RefreshLocalUpdate() { Tell(&Files::RefreshLocalUpdate, true); }
void FileSystemUtil::Free(float fDelta) { Tell(&Files::Free, fDelta); }

Asset* FileSystemUtil::LoadAsset(const Text& strFile, bool bAsync, bool bImmediately, bool bPremanent) {
    return Ask(&Files::LoadAsset, static_cast<Asset*>(nullptr), strFile, bAsync, bImmediately, bPremanent);
}
Asset* FileSystemUtil::FindAndLoadAsset(const Text& strFile, bool bAsync, bool bImmediately, bool bPremanent) {
    return Ask(&Files::FindAndLoadAsset, static_cast<Asset*>(nullptr), strFile, bAsync, bImmediately, bPremanent);
}
AssetOperiaon* FileSystemUtil::LoadScene(
    const Text& strFile, const Text& strSceneName, ELoadSceneMode mode, bool bAysnc) {
    return Ask(&Files::LoadScene, static_cast<AssetOperiaon*>(nullptr), strFile, strSceneName, mode, bAysnc);
}
AssetOperiaon* FileSystemUtil::ReadFile(const Text& strFile, const AssetCallback& onCallback) {
    AFileSystem* files = GetFileSystem();
    return files ? files->ReadFile(strFile, onCallback) : nullptr;
}
AssetOperiaon* FileSystemUtil::AsyncReadFile(const Text& strFile, const AssetCallback& onCallback) {
    return Ask(&Files::AsyncReadFile, static_cast<AssetOperiaon*>(nullptr), strFile, onCallback);
}
bool FileSystemUtil::IsInLoadQueue(const Text& strFile) { return Ask(&Files::IsInLoadQueue, false, strFile); }

// What `ask` answers of the pools of instances; null or 0 without them.
template<class Ask> static auto AskPools(const Ask& ask) {
    AFileSystem* files = FileSystemUtil::GetFileSystem();
    InstancePools* pools = files ? files->GetInstancePool() : nullptr;
    return pools ? ask(*pools) : decltype(ask(*pools))();
}
InstanceOperiaon* FileSystemUtil::SpawnInstance(const Text& strFile, bool bAsync) {
    return AskPools([&](auto& pools) { return pools.Spawn(strFile, bAsync); });
}
InstanceOperiaon* FileSystemUtil::SpawnInstance(SceneObject* pPrefab, bool bAsync) {
    return AskPools([&](auto& pools) { return pools.Spawn(pPrefab, bAsync); });
}
void FileSystemUtil::DeSpawnInstance(AInstanceAble* pAble, int nCheckMax) {
    AskPools([&](auto& pools) { pools.DeSpawn(pAble, nCheckMax); });
}
void FileSystemUtil::PreSpawnInstance(const Text& strFile, bool bAsync, bool bFrontQueue) {
    AskPools([&](auto& pools) { pools.PreSpawn(strFile, bAsync, bFrontQueue); });
}
void FileSystemUtil::PreSpawnInstance(SceneObject* pPrefab, bool bFrontQueue) {
    AskPools([&](auto& pools) { pools.PreSpawn(pPrefab, bFrontQueue); });
}
void FileSystemUtil::PreDeSpawnInstance(const Text& strFile, int cnt) {
    AskPools([&](auto& pools) { pools.PreDeSpawnInstance(strFile, cnt); });
}
void FileSystemUtil::PreDeSpawnInstance(SceneObject* pPrefab, int cnt) {
    AskPools([&](auto& pools) { pools.PreDeSpawnInstance(pPrefab, cnt); });
}
int FileSystemUtil::GetPreSpawnStats(const Text& strFile) {
    return AskPools([&](auto& pools) { return pools.GetPreSpawnStats(strFile); });
}
int FileSystemUtil::GetPreSpawnStats(const SceneObject* pPrefab) {
    return AskPools([&](auto& pools) { return pools.GetPreSpawnStats(pPrefab); });
}
int FileSystemUtil::StatsInstanceCount(const Text& strFile) {
    return AskPools([&](auto& pools) { return pools.StatsInstanceCount(strFile, true); });
}
int FileSystemUtil::StatsInstanceCount(int gui) {
    return AskPools([&](auto& pools) { return pools.StatsInstanceCount(gui, true); });
}
void FileSystemUtil::SetInstanceDelayDestroyParam(int destroyDelayTime) {
    AskPools([&](auto& pools) { pools.SetDelayDestroyParam(destroyDelayTime); });
}
Transform* FileSystemUtil::PoolRoot() {
    return AskPools([](auto& pools) { return pools.GetPoolRoot(); });
}

void FileSystemUtil::OnAssetCallback(Asset* asset) { Tell(&Files::OnAssetCallback, asset); }
void FileSystemUtil::OnAssetGrab(Asset* asset) { Tell(&Files::OnAssetGrab, asset); }
void FileSystemUtil::OnAssetRelease(Asset* asset) { Tell(&Files::OnAssetRelease, asset); }
void FileSystemUtil::OnAssetDispose(Asset* asset) { Tell(&Files::OnAssetDispose, asset); }
void FileSystemUtil::AddReleaseAsset(Asset* asset) { Tell(&Files::AddReleaseAsset, asset); }

const Package::EnterData* FileSystemUtil::FindEnterData(const Text& abName) {
    return Ask(&Files::FindEnterData, static_cast<const Package::EnterData*>(nullptr), abName);
}
void FileSystemUtil::AddFile(
    const Text& strAbName, const Text& strAbPath, const Text& md5, const std::vector<Text>& dependAbs) {
    Tell(&Files::AddFile, strAbName, strAbPath, md5, dependAbs);
}

// ---- Bundles

Bundle* FileSystemUtil::LoadAssetBunlde(AFileSystem* fileSystem, const std::string& abPath) {
    AFileSystem* files = fileSystem ? fileSystem : GetFileSystem();
    if (!files) return nullptr;
    if (files->isEnableDebug()) log::Info(abPath);
    return Bundle::Open(files->OpenStream(abPath), files->GetSreamReadBufferSize(), abPath);
}

void FileSystemUtil::LoadAssetBundle(AssetBundleInfo& ab) {
    if (ab.asyncRequest) return;
    ab.bReqing = false;
    const Package::EnterData* entry = ab.m_pFileSystem.FindEnterData(ab.abName);
    if (!ab.assetbundle && entry) ab.assetbundle = LoadAssetBunlde(&ab.m_pFileSystem, entry->strABPath);
}

void FileSystemUtil::AsyncLoadAssetBundle(AssetBundleInfo& ab) {
    if (ab.asyncRequest) return;
    AFileSystem& files = ab.m_pFileSystem;
    const Package::EnterData* entry = files.FindEnterData(ab.abName);
    if (ab.assetbundle || !entry) return void(ab.bReqing = false);
    const std::string& path = entry->strABPath;
    ab.asyncRequest = Bundle::OpenAsync(files.OpenStream(path), files.GetSreamReadBufferSize(), path);
    ab.asyncRequest->completed.Add(&ab, &AssetBundleInfo::OnCreated);
}

// ---- Versions

int64_t FileSystemUtil::ConverVersion(const std::string& version) {
    std::string digits = version;
    std::erase(digits, '.');
    return ParseNumber<int64_t>(digits).value_or(0);
}

int FileSystemUtil::CompareVersion(std::string_view lhs, std::string_view rhs) {
    auto takePart = [](std::string_view& version) {
        size_t end = std::min(version.find('.'), version.size());
        auto part = ParseNumber<int64_t>(version.substr(0, end)).value_or(0);
        version.remove_prefix(std::min(end + 1, version.size()));
        return part;
    };
    while (!lhs.empty() || !rhs.empty()) {
        int64_t left = takePart(lhs), right = takePart(rhs);
        if (left != right) return left < right ? -1 : 1;
    }
    return 0;
}

}
