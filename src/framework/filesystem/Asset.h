#pragma once

#include "core/UserData.h"
#include "engine/scene/AsyncOperation.h"

namespace morvane {

class AFileSystem;
class AssetBundleInfo;
class AssetOperiaon;

enum class ELoadSceneMode : int { Single, Additive }; // the engine's LoadMode

// One file of content or one scene, loaded once for all who need it. The file system owns the records and keeps them,
// loaded or not; a holder takes a reference, and gives it back when it is done:
//
//     icon = request.pAsset.Get();    icon->Grab();
//     image->sprite = icon->GetOrigin<Sprite>();
//     ...                             if (icon) icon->Release(60);     // seconds until it may go
class Asset : public Object {
    TYPE(Asset, Object)
public:
    enum class EStatus : int { None, Loading, Loaded, Failed };

    ~Asset() override;

    std::string Path; // the file; of a scene, that whose bundle holds it: empty for a scene of the program itself
    EStatus Status = EStatus::None;

    int RefCnt() const { return m_nRef; }
    void Grab();
    void Release(float fDelta); // the last reference starts the delay; without one the asset is gone at once

    // What was loaded; none while it is not, and for a scene. A picture is a texture and a sprite.
    EngineObject* GetOrigin() const;
    template<class T> T* GetOrigin() const {
        T* typed = As<T>(m_ObjectAssetOfType);
        return typed ? typed : As<T>(m_ObjectAsset);
    }
    bool IsValid() const { return GetOrigin() != nullptr; }
    int GetInstanceID() const { return m_ObjectAsset ? m_ObjectAsset->InstanceId() : 0; }
    float GetProgress() const;

private:
    friend class AFileSystem;

    void Request(AssetOperiaon& request, bool bAsync, bool bImmediately);
    bool Check();        // goes on loading; true once there is nothing left to do, and all requests have been answered
    bool CheckDispose(); // likewise, of one that waits for its end
    void Dispose(bool bUnlod);

    EStatus DoLoading();
    EStatus LoadScene();
    EStatus LoadObjects();
    void ReleaseBundle(bool bUnlod);
    void DoCallback();

    AFileSystem* m_pFileSystem = nullptr; // outlives all references to this
    int m_nRef = 0;
    float m_fTime = -1; // seconds left, once released
    bool bAsync = false, bImdmediately = false;
    bool bScene = false;
    ELoadSceneMode loadMode = ELoadSceneMode::Single;
    std::string sceneName;

    AssetBundleInfo* m_ABInfo = nullptr; // while a reference is held on it
    std::shared_ptr<AsyncOperation> m_AsyncReq;
    Ref<EngineObject> m_ObjectAsset;
    Ref<EngineObject> m_ObjectAssetOfType; // the sprite of a texture

    std::vector<Ref<AssetOperiaon>> Callbacks; // the requests that wait for it
    bool callbacking = false;
};

}
