#include "framework/filesystem/AssetBundleInfo.h"

#include "framework/filesystem/AFileSystem.h"

namespace morvane {

AssetBundleInfo::~AssetBundleInfo() {
    if (assetbundle) assetbundle->Close(true);
    if (!asyncRequest) return;
    asyncRequest->completed.Add(asyncRequest.get(), [](AsyncOperation& operation) {
        if (auto* late = As<Bundle>(operation.result)) late->Close(true);
    });
}

void AssetBundleInfo::LoadAndUsed(bool bImmediately) {
    m_pFileSystem.BuildDependsDepth(*this);
    for (AssetBundleInfo* bundle : depends) {
        bundle->lastTime = 0;
        ++bundle->refCnt;
        m_pFileSystem.ReqCreateBundle(*bundle, bImmediately);
    }
}

bool AssetBundleInfo::CheckLoaded() {
    for (AssetBundleInfo* bundle : depends) {
        bundle->lastTime = 0;
        if (bundle->bReqing) return false;
    }
    return true;
}

void AssetBundleInfo::Unload(bool bUnload) {
    if (refCnt == 0) return;
    for (AssetBundleInfo* bundle : std::vector(depends)) // closing forgets them
        if (bundle->refCnt > 0 && --bundle->refCnt == 0) bundle->Close(bUnload);
}

// What it needs is found anew at the next use, as an update may have changed it.
void AssetBundleInfo::Close(bool bUnload) {
    lastTime = 0;
    if (m_bPermanent) return;
    depends.clear();
    bReqing = false;
    if (assetbundle) assetbundle->Close(bUnload);
}

void AssetBundleInfo::setPermanent(bool bPermanent) {
    if (!bPermanent) return;
    m_pFileSystem.BuildDependsDepth(*this);
    for (AssetBundleInfo* bundle : depends) bundle->m_bPermanent = true;
}

void AssetBundleInfo::OnCreated(AsyncOperation& operation) {
    asyncRequest = nullptr;
    assetbundle = As<Bundle>(operation.result);
    bool isWanted = std::exchange(bReqing, false);
    if (assetbundle && !isWanted) assetbundle->Close(true); // it was given up meanwhile
}

}
