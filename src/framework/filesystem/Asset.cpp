/*
 * Takes one asset from request to unload and back. Request attaches a waiting request, and Check
 * is repeated until it returns true, moving the load on through DoLoading: reference the bundles,
 * wait until they are open, then take out the object or open the scene. DoCallback hands the
 * outcome to the waiting requests. Status, m_ABInfo and m_AsyncReq carry the progress from one
 * call to the next. Dispose resets them, so the same record can be loaded again.
 */
#include "framework/filesystem/Asset.h"

#include "engine/base/Log.h"
#include "engine/base/Scoped.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "framework/filesystem/AFileSystem.h"

namespace morvane {

REGISTER(Asset)

Asset::~Asset() {
    // Requests still waiting here are freed without being called back.
    for (auto& request : Callbacks)
        if (request) AssetOperiaon::Free(request.Get());
}

// ---- References

void Asset::Grab() {
    ++m_nRef;
    m_pFileSystem->OnAssetGrab(this);
}

void Asset::Release(float fDelta) {
    --m_nRef;
    m_pFileSystem->OnAssetRelease(this);
    if (m_nRef > 0) return;

    // Also levels out a surplus release, which would leave the count at -1.
    m_nRef = 0;
    m_fTime = fDelta;
    if (fDelta <= 0) Dispose(true);
    else m_pFileSystem->AddReleaseAsset(this);
}

bool Asset::CheckDispose() {
    // Grabbed again during the delay: the countdown ends and the asset stays loaded.
    if (m_nRef > 0) m_fTime = -1;
    else if ((m_fTime -= theClock.deltaTime) <= 0) Dispose(!bScene);
    return m_fTime < 0;
}

void Asset::Dispose(bool bUnlod) {
    Status = EStatus::None;
    m_nRef = 0;
    m_fTime = -1;

    m_pFileSystem->m_vCheckingPool.Remove(this);
    m_pFileSystem->m_vReleasePool.Remove(this);
    m_pFileSystem->OnAssetDispose(this);

    // Must precede ReleaseBundle, which clears m_ABInfo.
    if (m_ABInfo && m_ABInfo->assetbundle && !bScene) m_ABInfo->assetbundle->Unload(Path);
    ReleaseBundle(bUnlod);

    // A scene load still under way compares itself with this field, so clearing it keeps that
    // scene from opening.
    m_AsyncReq = nullptr;
    m_ObjectAsset = m_ObjectAssetOfType = nullptr;
    bScene = bAsync = bImdmediately = false;
    DoCallback(); // waiting requests are called back without an asset
}

// Clearing the pointer first means the references are given back once, however often this is
// called.
void Asset::ReleaseBundle(bool bUnlod) {
    if (AssetBundleInfo* bundle = std::exchange(m_ABInfo, nullptr)) bundle->Unload(bUnlod);
}

// ---- Loaded objects

EngineObject* Asset::GetOrigin() const { return m_ObjectAsset ? m_ObjectAsset.Get() : m_ObjectAssetOfType.Get(); }

float Asset::GetProgress() const {
    if (!bAsync) return 0.5f;
    // The operation covers the second half: a progress of 0.5 gives 0.75.
    if (m_AsyncReq) return (m_AsyncReq->progress + 1) / 2;
    return Status == EStatus::Loading ? 0 : 1; // 0 while it waits for its bundles
}

// ---- Loading

void Asset::AddCallback(AssetOperiaon* request) { Callbacks.push_back(request); }

// The settings belong to the record, so the newest request decides them for those already waiting
// too.
void Asset::Request(AssetOperiaon& request, bool async, bool immediately) {
    request.pAsset = this;
    AddCallback(&request);
    bScene = request.bScene;
    sceneName = request.sceneName;
    loadMode = request.loadMode;
    bAsync = async;
    bImdmediately = immediately;
}

bool Asset::Check() {
    if (Status == EStatus::None) Status = EStatus::Loading;
    if (Status == EStatus::Loaded && !m_ObjectAsset) { // the object was destroyed, or this is a scene: load again
        Status = EStatus::Loading;
        return false;
    }

    if (Status == EStatus::Loading) Status = DoLoading();
    if (Status == EStatus::Loading) return false;

    // A failed asset keeps no bundles, whereas a loaded object holds them until Dispose.
    if (Status == EStatus::Failed) ReleaseBundle(true);
    DoCallback();
    return Status != EStatus::Loading; // a callback may have requested it again
}

Asset::EStatus Asset::DoLoading() {
    AFileSystem& files = *m_pFileSystem;
    if (files.GetStreamType() == EFileSystemType::AssetData) {
        log::Error("UnSupport FileSystem Type...");
        log::Write(LogLevel::Break, {});
        return EStatus::Failed;
    }

    if (bScene && Path.empty()) return files.IsStreamSceneAB() ? EStatus::Failed : LoadScene();
    // Taken on the first pass only; later passes find m_ABInfo set and don't count the bundles
    // again.
    if (!m_ABInfo) {
        m_ABInfo = files.TryGetAssetInfo(Path, false);
        if (!m_ABInfo) return EStatus::Failed;
        m_ABInfo->LoadAndUsed(bImdmediately);
    }
    if (!m_ABInfo->CheckLoaded()) return EStatus::Loading;

    // The wait also ends when a bundle could not be opened, which leaves assetbundle null.
    EStatus status = !m_ABInfo->assetbundle ? EStatus::Failed : bScene ? LoadScene() : LoadObjects();
    if (files.isEnableDebug() && status != EStatus::Loading)
        log::Info((status == EStatus::Loaded ? "DoLoading Loaded Succeed:" : "DoLoading Loaded Failed:") + Path);
    return status;
}

// The scene takes its own references on the bundles, since it can stay open long after this record is released. A load
// that has been given up meanwhile opens nothing, or it would replace the scenes of the next session.
Asset::EStatus Asset::LoadScene() {
    auto mode = static_cast<LoadMode>(loadMode);
    // Null for a built-in scene, which has no bundle.
    auto holdBundles = [this] { return m_ABInfo ? m_ABInfo->Hold() : nullptr; };
    bool isLoaded;
    if (bAsync || m_AsyncReq) { // an earlier request may have started an asynchronous load
        if (!m_AsyncReq)
            m_AsyncReq = AsyncOperation::Start(
                [self = Ref<Asset>(this), name = sceneName, mode, bundles = holdBundles()](AsyncOperation& operation) {
                    const bool isWanted = self && self->m_AsyncReq.get() == &operation;
                    if (!isWanted || !Scenes::Load(name, mode, bundles)) operation.error = "not loaded";
                });
        if (!m_AsyncReq->isDone) return EStatus::Loading;
        isLoaded = std::exchange(m_AsyncReq, nullptr)->error.empty();
    } else {
        isLoaded = Scenes::Load(sceneName, mode, holdBundles());
    }

    // Gives back only the record's own reference: the count went to 1 in DoLoading and 2 in Hold,
    // and is 1 again while the scene keeps its hold.
    ReleaseBundle(false);
    return isLoaded ? EStatus::Loaded : EStatus::Failed;
}

Asset::EStatus Asset::LoadObjects() {
    Bundle& bundle = *m_ABInfo->assetbundle;
    if (!m_ObjectAsset && bAsync) {
        if (!m_AsyncReq) m_AsyncReq = bundle.LoadAsync(Path);
        if (!m_AsyncReq->isDone) return EStatus::Loading;
        m_ObjectAsset = std::exchange(m_AsyncReq, nullptr)->result;
    } else if (!m_ObjectAsset) {
        // A synchronous request doesn't wait for an asynchronous load already running; it drops
        // that operation and loads directly.
        m_AsyncReq = nullptr;
        m_ObjectAsset = bundle.Load(Path);
    }

    if (As<Texture>(m_ObjectAsset)) m_ObjectAssetOfType = bundle.Load(Path, &Sprite::type); // loaded with the texture
    return m_ObjectAsset ? EStatus::Loaded : EStatus::Failed;
}

// Once a callback has released the asset, the remaining requests are called back without it.
void Asset::DoCallback() {
    // A callback that releases the asset gets here again through Dispose. The nested call returns,
    // and the outer loop serves the remaining requests.
    if (callbacking || Callbacks.empty()) return;

    {
        const Scoped calling(callbacking, true);
        const int refs = m_nRef;
        bool isGone = Status == EStatus::None;
        for (size_t i = 0; i < Callbacks.size(); ++i) { // a callback may add more
            Ref<AssetOperiaon> request = Callbacks[i];
            if (!request) continue;

            request->pAsset = isGone ? nullptr : this;
            request->OnCallback(*request);
            // Compared with the count before the first callback: from 1, a release to 0 means
            // gone, but a grab to 2 followed by a release to 1 does not.
            isGone = isGone || m_nRef < refs || Status == EStatus::None;
            if (request) AssetOperiaon::Free(request.Get());
        }
        Callbacks.clear();
    }
    m_pFileSystem->OnAssetCallback(this);
}

}
