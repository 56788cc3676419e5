#pragma once

#include "core/Engine.h"
#include "engine/assets/Bundle.h"

namespace morvane {

class AFileSystem;

// Who uses a bundle: the engine's bundle is open as long as somebody does. A record lasts as long as the file system,
// and the package index tells where its bundle lies and what it needs.
class AssetBundleInfo : public Tracked {
public:
    AssetBundleInfo(AFileSystem& pFileSystem, std::string abName) : abName(abName), m_pFileSystem(pFileSystem) {}
    ~AssetBundleInfo();

    const std::string abName;
    Ref<Bundle> assetbundle; // none until it is created
    bool bAsync = false;     // takes some frames to be created
    int refCnt = 0;
    int64_t lastTime = 0; // milliseconds of run time at which it was put on the list of idle bundles; 0 in use

    // Takes a reference on it and on all that it needs, directly or not, and has them created.
    void LoadAndUsed(bool bImmediately);
    bool CheckLoaded(); // whether that is done; a bundle may have failed
    // Gives these references back. The last one closes a bundle, with its objects or without.
    void Unload(bool bUnload);

    void setPermanent(bool bPermanent); // keeps it open for good, with all that it needs; there is no way back
    bool isPermanent() const { return m_bPermanent; }

private:
    friend class AFileSystem;
    friend class FileSystemUtil;

    void OnCreated(AsyncOperation& operation);
    void Close(bool bUnload);

    AFileSystem& m_pFileSystem;
    std::shared_ptr<AsyncOperation> asyncRequest;
    bool bReqing = false; // wanted, and not created yet
    bool m_bPermanent = false;
    std::vector<AssetBundleInfo*> depends; // all that must be open for its assets, itself last; found at first use
};

}
