/*
 * Counts the users of a bundle together with the bundles it depends on. LoadAndUsed adds a
 * reference to each and requests its opening, CheckLoaded tells when none is pending, and Unload
 * takes the references back, closing those that reach 0. Each LoadAndUsed needs one matching
 * Unload; Hold ties that pair to the life of a pointer.
 */
#include "framework/filesystem/AssetBundleInfo.h"

#include "framework/filesystem/AFileSystem.h"

namespace morvane {

AssetBundleInfo::~AssetBundleInfo() {
    if (assetbundle) assetbundle->Close(true);
    if (!asyncRequest) return;

    // A bundle that finishes opening after its record is gone has no owner, so it is closed on
    // arrival.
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
    for (AssetBundleInfo* bundle : std::vector(depends)) // a copy: Close clears the list
        if (bundle->refCnt > 0 && --bundle->refCnt == 0) bundle->Close(bUnload);
}

std::shared_ptr<void> AssetBundleInfo::Hold() {
    LoadAndUsed(true);
    // The pointer holds no object; its deleter gives the references back when the last copy goes.
    return {nullptr, [self = Ref<AssetBundleInfo>(this)](void*) {
                if (self) self->Unload(true);
            }};
}

// The dependencies are resolved again on the next use, as an update may have changed them.
void AssetBundleInfo::Close(bool bUnload) {
    lastTime = 0;
    // Permanent bundles stay open even at a count of 0.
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

    // Close clears bReqing, so false here means nobody waits any more.
    bool isWanted = std::exchange(bReqing, false);
    if (assetbundle && !isWanted) assetbundle->Close(true); // released while it was being opened
}

}
