#pragma once

#include "core/Engine.h"
#include "engine/assets/Bundle.h"

namespace morvane {

class AFileSystem;

// The reference count of a bundle, which stays open while it is referenced. The record lasts as long as the file
// system; the bundle's path and dependencies come from the package index.
class AssetBundleInfo : public Tracked {
public:
    AssetBundleInfo(AFileSystem& pFileSystem, std::string abName) : abName(abName), m_pFileSystem(pFileSystem) {}
    ~AssetBundleInfo();

    const std::string abName;
    Ref<Bundle> assetbundle; // null while closed
    bool bAsync = false;     // open it over several frames
    int refCnt = 0;
    int64_t lastTime = 0; // run time in milliseconds when it was listed as idle; 0 while in use

    // References the bundle and all its direct and indirect dependencies, and requests that they be opened.
    void LoadAndUsed(bool bImmediately);
    void AsyncRequest(bool bImmediately) { LoadAndUsed(bImmediately); }
    bool CheckLoaded(); // true once none of them is pending; some may have failed
    bool CheckAsyncLoaded() { return CheckLoaded(); }
    // Drops those references. A bundle closes with its last one; `bUnload` then destroys its objects at once.
    void Unload(bool bUnload);
    // Takes the same references as LoadAndUsed and drops them with the last copy of the result.
    std::shared_ptr<void> Hold();

    void setPermanent(bool bPermanent); // keeps it and its dependencies open; cannot be undone
    bool isPermanent() const { return m_bPermanent; }
    bool initedDeps() const { return !depends.empty(); }

private:
    friend class AFileSystem;
    friend class FileSystemUtil;

    void OnCreated(AsyncOperation& operation);
    void Close(bool bUnload);

    AFileSystem& m_pFileSystem;
    std::shared_ptr<AsyncOperation> asyncRequest;
    bool bReqing = false; // requested but not yet open
    bool m_bPermanent = false;
    std::vector<AssetBundleInfo*> depends; // all dependencies, then the bundle itself; built on first use
};

}
