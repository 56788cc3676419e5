#pragma once

#include "core/UserData.h"
#include "engine/scene/AsyncOperation.h"

namespace morvane {

class AFileSystem;
class AssetBundleInfo;
class AssetOperiaon;

enum class ELoadSceneMode : int { Single, Additive }; // the engine's LoadMode

// One content file or scene, loaded once and shared. The file system owns the records and keeps them even while they
// are unloaded. A user takes a reference and releases it when done:
//
//     icon = request.pAsset.Get();    icon->Grab();
//     image->sprite = icon->GetOrigin<Sprite>();
//     ...                             if (icon) icon->Release(60);     // unload after 60 seconds
class Asset : public Object {
    TYPE(Asset, Object)
public:
    enum class EStatus : int { None, Loading, Loaded, Failed };

    ~Asset() override;

    std::string Path; // for a scene, the file whose bundle holds it; empty for a built-in scene
    EStatus Status = EStatus::None;

    int RefCnt() const { return m_nRef; }
    void Grab();
    void Release(float fDelta); // the last release unloads it after `fDelta` seconds, or at once for 0

    // Returns the loaded object; null while unloaded and for a scene. An image file is both a texture and a sprite.
    EngineObject* GetOrigin() const;
    template<class T> T* GetOrigin() const {
        T* typed = As<T>(m_ObjectAssetOfType);
        return typed ? typed : As<T>(m_ObjectAsset);
    }
    bool IsValid() const { return GetOrigin() != nullptr; }
    int GetInstanceID() const { return m_ObjectAsset ? m_ObjectAsset->InstanceId() : 0; }
    float GetProgress() const;
    int CompareTo(const Asset& other) const { return Path != other.Path; } // 0 if the paths are equal
    void SetAssignAssetType(const TypeInfo*) {}                            // the file alone decides what is loaded

    // ---- Driven by the file system

    void AddCallback(AssetOperiaon* request);
    void DoCallback();
    bool Check();        // continues loading; returns true once done and all requests are called back
    bool CheckDispose(); // counts the release delay down; returns true once it is over

protected:
    void Dispose(bool bUnlod);

private:
    friend class AFileSystem;

    void Request(AssetOperiaon& request, bool bAsync, bool bImmediately);

    EStatus DoLoading();
    EStatus LoadScene();
    EStatus LoadObjects();
    void ReleaseBundle(bool bUnlod);

    AFileSystem* m_pFileSystem = nullptr; // outlives every Ref to this asset
    int m_nRef = 0;
    float m_fTime = -1; // seconds left, once released
    bool bAsync = false, bImdmediately = false;
    bool bScene = false;
    ELoadSceneMode loadMode = ELoadSceneMode::Single;
    std::string sceneName;

    AssetBundleInfo* m_ABInfo = nullptr; // set while the asset references the bundle
    std::shared_ptr<AsyncOperation> m_AsyncReq;
    Ref<EngineObject> m_ObjectAsset;
    Ref<EngineObject> m_ObjectAssetOfType; // the sprite of a texture

    std::vector<Ref<AssetOperiaon>> Callbacks; // the waiting requests
    bool callbacking = false;
};

}
