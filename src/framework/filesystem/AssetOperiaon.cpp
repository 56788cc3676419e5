/*
 * Recycles requests through one shared pool: Malloc takes one out, and Free clears it and puts it
 * back.
 */
#include "framework/filesystem/AssetOperiaon.h"

#include "engine/base/Log.h"
#include "engine/base/LogOnce.h"
#include "engine/base/Numbers.h"
#include "engine/base/Pool.h"
#include "framework/filesystem/AFileSystem.h"

namespace morvane {

REGISTER(AssetOperiaon)

// Unlimited, so that a freed request is always found here and never deleted under a stale pointer.
static Pool<AssetOperiaon>& RecycleAssetsOperiaonPool() {
    // Never destroyed, so requests can still be freed while static objects are torn down at exit.
    static auto& pool = *new Pool<AssetOperiaon>;
    return pool;
}

AssetOperiaon* AssetOperiaon::Malloc() {
    AssetOperiaon& request = RecycleAssetsOperiaonPool().Take();
    request.m_bFreed = false;
    return &request;
}

void AssetOperiaon::Free(AssetOperiaon* request) {
    // Asks the pool rather than m_bFreed, because Clear sets that flag on a request that has not
    // been returned yet.
    if (!request || RecycleAssetsOperiaonPool().Has(*request)) return;

    request->Clear();
    RecycleAssetsOperiaonPool().Return(*request);
}

void AssetOperiaon::Clear() {
    strFile.clear();
    sceneName.clear();
    bPermanent = bScene = false;
    loadMode = ELoadSceneMode::Single;
    assingType = nullptr;
    OnCallback = nullptr;
    userData = userData1 = nullptr;
    pAsset = nullptr;
    m_nDelay = 0;
    m_bFreed = true;
}

void AssetOperiaon::ReportFailure() const {
    if (!pAsset || pAsset->Status != Asset::EStatus::Failed) return;

    const std::string message = "Asset Load[" + strFile + "] Failed";
    if (log::IsNew(message)) log::Warning(message);
}

// Stored in milliseconds: 0.25 seconds becomes 250.
void AssetOperiaon::SetDelay(float fDelay) { m_nDelay = ToInteger<int>(fDelay * 1000); }

void AssetOperiaon::Refresh(bool bAsync) {
    // Does nothing until a file system has registered itself as the processor.
    if (m_pProcessor) m_pProcessor->ProcessOp(*this, bAsync, true);
}

}
