#pragma once

#include "engine/base/Event.h"
#include "framework/filesystem/Asset.h"

namespace morvane {

class AssetOperiaon;
using AssetCallback = Callback<AssetOperiaon&>;

// A request for a file of content or a scene. It is filled in right after the call that made it, comes back in its
// callback in a later frame, and is reused after that: a Ref to it reads null then.
//
//     AssetOperiaon* request = FileSystemUtil::AsyncReadFile("Assets/UI/Coin.png", {this, &Shop::OnCoin});
//     if (request) request->userData = slot;
class AssetOperiaon : public Object {
    TYPE(AssetOperiaon, Object)
public:
    static AssetOperiaon* Malloc();
    static void Free(AssetOperiaon* request);
    void Clear();

    std::string strFile;
    bool bPermanent = false; // the record outlasts AFileSystem::Free
    bool bScene = false;
    ELoadSceneMode loadMode = ELoadSceneMode::Single;
    std::string sceneName;
    const TypeInfo* assingType = nullptr; // a note of the caller's: what is loaded does not depend on it
    AssetCallback OnCallback;
    UserData userData, userData1;

    Ref<Asset> pAsset; // the record that serves it; none if that was given up before it was loaded

    void SetDelay(float fDelay); // seconds before it is looked at
    int GetDelayMS() const { return m_nDelay; }
    void UpdateDelay(int oneMS) { m_nDelay -= oneMS; }

    bool isDone() const { return pAsset && pAsset->Status >= Asset::EStatus::Loaded; }
    bool isValid() const { return pAsset && pAsset->Status == Asset::EStatus::Loaded && pAsset->IsValid(); }
    EngineObject* GetOrigin() const { return pAsset ? pAsset->GetOrigin() : nullptr; }
    template<class T> T* GetOrigin() const { return pAsset ? pAsset->GetOrigin<T>() : nullptr; }
    float GetProgress() const { return pAsset ? pAsset->GetProgress() : 0; }

    void Refresh(bool bAsync); // has one from AFileSystem::BuildAssetOp processed inside the call

private:
    friend class AFileSystem;
    const std::string& Key() const { return bScene ? sceneName : strFile; }

    int m_nDelay = 0;                            // milliseconds
    static inline Ref<AFileSystem> m_pProcessor; // the file system that was built last
};

}
