/*
 * Forwards static calls to the main framework's file system and supplies a default result when
 * there is none. The file system is looked up again on each call, so nothing here holds on to it.
 * CallOr and CallIfPresent forward through a method pointer, while WithFiles takes a lambda. The
 * bundle functions do more than forward: they open a record's bundle, at once or asynchronously,
 * and keep its pending state in step. The version functions at the end are plain text processing
 * and need no file system.
 */
#include "framework/filesystem/FileSystemUtil.h"

#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "framework/module/ModuleManager.h"

namespace morvane {

AFileSystem* FileSystemUtil::GetFileSystem() {
    // There may be no main framework, for example before one is set, so callers must be ready for
    // null.
    AFrameworkBase* framework = ModuleManager::mainFramework();
    return framework ? framework->FileSystem() : nullptr;
}

// Calls a method of the file system and returns its result, or `fallback` if there is no file system.
template<class Method, class Fallback, class... Args>
static Fallback CallOr(Method method, Fallback fallback, const Args&... args) {
    // The type of `fallback` is also the return type, and the method's result is converted to it.
    // The fallback is an ordinary argument, so it is built even when a file system exists and it
    // goes unused.
    AFileSystem* files = FileSystemUtil::GetFileSystem();
    return files ? Fallback((files->*method)(args...)) : fallback;
}
template<class Method, class... Args> static void CallIfPresent(Method method, const Args&... args) {
    // A result of the method, if it has one, is dropped, and without a file system the call is
    // silently skipped.
    if (AFileSystem* files = FileSystemUtil::GetFileSystem()) (files->*method)(args...);
}

using Files = AFileSystem;
using Text = std::string;

// The fallbacks of these path functions come from the engine's own folders, so paths can be asked
// for before a file system exists. The update paths below have no such default and come back
// empty, which callers must tell apart from a real path.
Text FileSystemUtil::AssetPath() { return CallOr(&Files::GetAssetPath, theFolders.applicationData); }
Text FileSystemUtil::StreamPath() { return CallOr(&Files::GetStreamPath, theFolders.streamingAssets); }
Text FileSystemUtil::StreamRawPath() { return CallOr(&Files::GetStreamRawPath, theFolders.streamingAssets + "/raws/"); }
Text FileSystemUtil::StreamBinaryPath() {
    return CallOr(&Files::GetStreamBinaryPath, theFolders.applicationData + "/Binarys/");
}
Text FileSystemUtil::PersistenDataPath() {
    return CallOr(&Files::GetPersistenDataPath, theFolders.applicationData + "/../Local/");
}
Text FileSystemUtil::UpdateDataPath() { return CallOr(&Files::GetUpdateDataPath, Text()); }
Text FileSystemUtil::LocalUpdateFile() { return CallOr(&Files::GetLocalUpdateFile, Text()); }
Text FileSystemUtil::LocalVersionFile() { return CallOr(&Files::GetLocalVersionFile, Text()); }
// Without a file system both version functions return a well-formed version, so the result can be
// passed to CompareVersion as it is.
Text FileSystemUtil::Version() { return CallOr(&Files::GetVersion, Text("1.0.0")); }
Text FileSystemUtil::PlublishVersion() { return CallOr(&Files::GetPlublishVersion, Text("1.0.0")); }
EFileSystemType FileSystemUtil::GetStreamType() { return CallOr(&Files::GetStreamType, EFileSystemType::AssetData); }

void FileSystemUtil::Init(EFileSystemType eType, const Text& srrVersion, int base_pack_cnt) {
    if (AFileSystem* files = GetFileSystem()) files->Init(eType, srrVersion, base_pack_cnt, false);
}
void FileSystemUtil::SetCapability(int oneFrameCost, int maxInstanceCnt, int destroyDelayTime) {
    CallIfPresent(&Files::SetCapability, oneFrameCost, maxInstanceCnt, destroyDelayTime);
}
void FileSystemUtil::EnableDebug(bool bDebug) { CallIfPresent(&Files::EnableDebug, bDebug); }
bool FileSystemUtil::isEnableDebug() { return CallOr(&Files::isEnableDebug, false); }
void FileSystemUtil::Update(float fFrame, bool bCostCheck) { CallIfPresent(&Files::Update, fFrame, bCostCheck); }
void FileSystemUtil::RefreshLocalUpdate() { CallIfPresent(&Files::RefreshLocalUpdate, true); }
void FileSystemUtil::Free(float fDelta) { CallIfPresent(&Files::Free, fDelta); }

Asset* FileSystemUtil::LoadAsset(
    const Text& strFile, bool bAsync, bool bImmediately, bool bPremanent, const TypeInfo* assignAssetType) {
    // The null is cast because CallOr takes its return type from the fallback: a bare nullptr
    // would make that type nullptr_t, to which an Asset pointer cannot be converted.
    return CallOr(
        &Files::LoadAsset, static_cast<Asset*>(nullptr), strFile, bAsync, bImmediately, bPremanent, assignAssetType);
}
Asset* FileSystemUtil::FindAndLoadAsset(
    const Text& strFile, bool bAsync, bool bImmediately, bool bPremanent, const TypeInfo* assignAssetType) {
    return CallOr(&Files::FindAndLoadAsset, static_cast<Asset*>(nullptr), strFile, bAsync, bImmediately, bPremanent,
        assignAssetType);
}
AssetOperiaon* FileSystemUtil::LoadScene(
    const Text& strFile, const Text& strSceneName, ELoadSceneMode mode, bool bAysnc) {
    return CallOr(&Files::LoadScene, static_cast<AssetOperiaon*>(nullptr), strFile, strSceneName, mode, bAysnc);
}
AssetOperiaon* FileSystemUtil::ReadFile(const Text& strFile, const AssetCallback& onCallback) {
    AFileSystem* files = GetFileSystem();
    return files ? files->ReadFile(strFile, onCallback) : nullptr;
}
AssetOperiaon* FileSystemUtil::AsyncReadFile(const Text& strFile, const AssetCallback& onCallback) {
    return CallOr(&Files::AsyncReadFile, static_cast<AssetOperiaon*>(nullptr), strFile, onCallback);
}
bool FileSystemUtil::IsInLoadQueue(const Text& strFile) { return CallOr(&Files::IsInLoadQueue, false, strFile); }

// Calls `call` with the file system; returns null or 0 if there is none.
template<class Call> static auto WithFiles(const Call& call) {
    // A lambda lets the compiler pick the overload from the arguments, which a bare pointer to an
    // overloaded method cannot do. The second call stands inside decltype and is never run, so the
    // null pointer is not used; it only names the result type, whose default value is null, 0 or,
    // for void, nothing.
    AFileSystem* files = FileSystemUtil::GetFileSystem();
    return files ? call(*files) : decltype(call(*files))();
}

InstanceOperiaon* FileSystemUtil::SpawnInstance(const Text& strFile, bool bAsync) {
    return WithFiles([&](Files& files) { return files.SpawnInstance(strFile, bAsync); });
}
InstanceOperiaon* FileSystemUtil::SpawnInstance(SceneObject* pPrefab, bool bAsync) {
    return WithFiles([&](Files& files) { return files.SpawnInstance(pPrefab, bAsync); });
}
void FileSystemUtil::DeSpawnInstance(AInstanceAble* pAble, int nCheckMax) {
    CallIfPresent(&Files::DeSpawnInstance, pAble, nCheckMax);
}
void FileSystemUtil::PreSpawnInstance(const Text& strFile, bool bAsync, bool bFrontQueue) {
    WithFiles([&](Files& files) { files.PreSpawnInstance(strFile, bAsync, bFrontQueue); });
}
void FileSystemUtil::PreSpawnInstance(SceneObject* pPrefab, bool bFrontQueue) {
    WithFiles([&](Files& files) { files.PreSpawnInstance(pPrefab, bFrontQueue); });
}
void FileSystemUtil::PreDeSpawnInstance(const Text& strFile, int cnt) {
    WithFiles([&](Files& files) { files.PreDeSpawnInstance(strFile, cnt); });
}
void FileSystemUtil::PreDeSpawnInstance(SceneObject* pPrefab, int cnt) {
    WithFiles([&](Files& files) { files.PreDeSpawnInstance(pPrefab, cnt); });
}
int FileSystemUtil::GetPreSpawnStats(const Text& strFile) {
    return WithFiles([&](Files& files) { return files.GetPreSpawnStats(strFile); });
}
int FileSystemUtil::GetPreSpawnStats(const SceneObject* pPrefab) {
    return WithFiles([&](Files& files) { return files.GetPreSpawnStats(pPrefab); });
}
int FileSystemUtil::StatsInstanceCount(const Text& strFile) {
    return WithFiles([&](Files& files) { return files.StatsInstanceCount(strFile); });
}
int FileSystemUtil::StatsInstanceCount(int gui) {
    return WithFiles([&](Files& files) { return files.StatsInstanceCount(gui); });
}
void FileSystemUtil::SetInstanceDelayDestroyParam(int destroyDelayTime) {
    CallIfPresent(&Files::SetInstanceDelayDestroyParam, destroyDelayTime);
}
Transform* FileSystemUtil::PoolRoot() { return CallOr(&Files::GetPoolRoot, static_cast<Transform*>(nullptr)); }

void FileSystemUtil::OnAssetCallback(Asset* asset) { CallIfPresent(&Files::OnAssetCallback, asset); }
void FileSystemUtil::OnAssetGrab(Asset* asset) { CallIfPresent(&Files::OnAssetGrab, asset); }
void FileSystemUtil::OnAssetRelease(Asset* asset) { CallIfPresent(&Files::OnAssetRelease, asset); }
void FileSystemUtil::OnAssetDispose(Asset* asset) { CallIfPresent(&Files::OnAssetDispose, asset); }
void FileSystemUtil::AddReleaseAsset(Asset* asset) { CallIfPresent(&Files::AddReleaseAsset, asset); }

const Package::EnterData* FileSystemUtil::FindEnterData(const Text& abName) {
    return CallOr(&Files::FindEnterData, static_cast<const Package::EnterData*>(nullptr), abName);
}
void FileSystemUtil::AddFile(
    const Text& strAbName, const Text& strAbPath, const Text& md5, const std::vector<Text>& dependAbs) {
    CallIfPresent(&Files::AddFile, strAbName, strAbPath, md5, dependAbs);
}

// ---- Bundles

Bundle* FileSystemUtil::LoadAssetBunlde(AFileSystem* fileSystem, const std::string& abPath) {
    // A file system that is still setting up its index passes itself, as Package::Init does, so
    // the bundle comes from its storage and not from that of the main framework.
    AFileSystem* files = fileSystem ? fileSystem : GetFileSystem();
    if (!files) return nullptr;

    if (files->isEnableDebug()) log::Info(abPath);
    return Bundle::Open(files->OpenStream(abPath), files->GetSreamReadBufferSize(), abPath);
}

void FileSystemUtil::LoadAssetBundle(AssetBundleInfo& ab) {
    // An asynchronous open under way is left to finish, so the bundle is not opened twice. The
    // bundle may therefore still be closed when this returns.
    if (ab.asyncRequest) return;

    // Cleared whatever happens next. If the index has no entry or the open fails, the record stops
    // counting as requested and its bundle stays null, so nobody waits for it forever.
    ab.bReqing = false;
    const Package::EnterData* entry = ab.m_pFileSystem.FindEnterData(ab.abName);
    if (!ab.assetbundle && entry) ab.assetbundle = LoadAssetBunlde(&ab.m_pFileSystem, entry->strABPath);
}

void FileSystemUtil::AsyncLoadAssetBundle(AssetBundleInfo& ab) {
    // One open per record: a second request joins the one already running.
    if (ab.asyncRequest) return;

    AFileSystem& files = ab.m_pFileSystem;
    const Package::EnterData* entry = files.FindEnterData(ab.abName);
    // There is nothing to wait for if the bundle is open already or the index does not know its
    // name. The flag is cleared here because no completion will follow to do it.
    if (ab.assetbundle || !entry) {
        ab.bReqing = false;
        return;
    }

    const std::string& path = entry->strABPath;
    // The record keeps the operation, and this pointer is what makes both load functions return
    // early while the open is running. bReqing is left as it is, since the bundle is not open yet.
    ab.asyncRequest = Bundle::OpenAsync(files.OpenStream(path), files.GetSreamReadBufferSize(), path);
    ab.asyncRequest->completed.Add(&ab, &AssetBundleInfo::OnCreated);
}

// ---- Versions

int64_t FileSystemUtil::ConverVersion(const std::string& version) {
    // Joins the parts without padding, so the result identifies a version but does not rank it:
    // 1.10.0 gives 1100 and 1.9.20 gives 1920. Use CompareVersion to find the newer one.
    std::string digits = version;
    std::erase(digits, '.');
    return ParseNumber<int64_t>(digits).value_or(0);
}

int FileSystemUtil::CompareVersion(std::string_view lhs, std::string_view rhs) {
    // Cuts the first part off the view and returns its number. A part that is empty or not a
    // number counts as 0.
    auto takePart = [](std::string_view& version) {
        // Without a dot, find returns npos, and the minimum turns that into the rest of the text.
        size_t end = std::min(version.find('.'), version.size());
        auto part = ParseNumber<int64_t>(version.substr(0, end)).value_or(0);
        // Skips the dot as well, but never more than is left, because remove_prefix must not go
        // past the end. From "1.2" the first call leaves "2" and the second leaves nothing.
        version.remove_prefix(std::min(end + 1, version.size()));
        return part;
    };

    // Goes on until both are used up, so missing parts count as 0 and "1.2" equals "1.2.0". For
    // 1.10.0 and 1.9.20 the first parts are equal, then 10 against 9 decides and the result is 1.
    while (!lhs.empty() || !rhs.empty()) {
        int64_t left = takePart(lhs), right = takePart(rhs);
        if (left != right) return left < right ? -1 : 1;
    }
    return 0;
}

}
