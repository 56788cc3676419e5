#pragma once

#include "engine/base/Event.h"
#include "framework/filesystem/Asset.h"

namespace morvane {

class AssetOperiaon;
using AssetCallback = Callback<AssetOperiaon&>;

// A request for a content file or a scene. Fill it in right after creating it; its callback runs in a later frame.
// Afterwards it is pooled, and every Ref to it becomes null.
//
//     AssetOperiaon* request = FileSystemUtil::AsyncReadFile("Assets/UI/Coin.png", {this, &Shop::OnCoin});
//     if (request) request->userData = slot;
class AssetOperiaon : public Object {
    TYPE(AssetOperiaon, Object)
public:
    static AssetOperiaon* Malloc();
    static void Free(AssetOperiaon* request); // a second call is ignored
    void Clear();                             // cancels the request
    bool isFreed() const { return m_bFreed; }

    std::string strFile;
    bool bPermanent = false; // the asset survives AFileSystem::Free
    bool bScene = false;
    ELoadSceneMode loadMode = ELoadSceneMode::Single;
    std::string sceneName;
    const TypeInfo* assingType = nullptr; // not used by the loader
    AssetCallback OnCallback;
    UserData userData, userData1;

    Ref<Asset> pAsset; // null if the asset was disposed before it loaded

    void SetDelay(float fDelay); // seconds before the request is processed
    int GetDelayMS() const { return m_nDelay; }
    void UpdateDelay(int oneMS) { m_nDelay -= oneMS; }

    bool isDone() const { return pAsset && pAsset->Status >= Asset::EStatus::Loaded; }
    bool isValid() const { return pAsset && pAsset->Status == Asset::EStatus::Loaded && pAsset->IsValid(); }
    EngineObject* GetOrigin() const { return pAsset ? pAsset->GetOrigin() : nullptr; }
    template<class T> T* GetOrigin() const { return pAsset ? pAsset->GetOrigin<T>() : nullptr; }
    float GetProgress() const { return pAsset ? pAsset->GetProgress() : 0; }
    void ReportFailure() const; // warns once of each file that could not be loaded

    void Refresh(bool bAsync); // processes a request from AFileSystem::BuildAssetOp immediately

private:
    friend class AFileSystem;
    const std::string& Key() const { return bScene ? sceneName : strFile; }

    int m_nDelay = 0; // milliseconds
    bool m_bFreed = false;
    static inline Ref<AFileSystem> m_pProcessor; // the file system whose PreBuild ran last
};

}
