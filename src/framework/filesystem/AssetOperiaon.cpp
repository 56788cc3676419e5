#include "framework/filesystem/AssetOperiaon.h"

#include "engine/base/Numbers.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/module/ObjectPool.h"

namespace morvane {

REGISTER(AssetOperiaon)

static auto& RecycleAssetsOperiaonPool() {
    static auto& pool = *new ObjectSetPool<AssetOperiaon>(128, EPoolType::Discard);
    return pool;
}

AssetOperiaon* AssetOperiaon::Malloc() { return RecycleAssetsOperiaonPool().Get(); }

void AssetOperiaon::Free(AssetOperiaon* request) {
    request->Clear();
    RecycleAssetsOperiaonPool().Release(request);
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
}

void AssetOperiaon::SetDelay(float fDelay) { m_nDelay = ToInteger<int>(fDelay * 1000); }

void AssetOperiaon::Refresh(bool bAsync) {
    if (m_pProcessor) m_pProcessor->ProcessOp(*this, bAsync, true);
}

}
