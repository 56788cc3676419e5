#pragma once

#include "framework/instance/FollowedTransform.h"
#include "framework/instance/InstanceOperiaon.h"

namespace engine {
class Sprite;
}

namespace morvane {

// Loads sprites into images and spawns prefabs under transforms for one owner, and releases them all when the owner is
// destroyed. If several sprites are requested for one image, only the last request takes effect.
//
//     DynamicLoader loader;                                            // a member of the panel
//     loader.LoadObjectAsset(icon, "Assets/UI/Icons/Coin.png");
//     loader.LoadInstance("Assets/Effects/Glow.prefab", &button->GetTransform());
class ADyanmicLoader : public Tracked, public IInstanceAbleCallback {
public:
    ADyanmicLoader() = default;
    ADyanmicLoader(const ADyanmicLoader&) = delete;
    virtual ~ADyanmicLoader() { ADyanmicLoader::ClearLoaded(); }

    // `target` is an image, a raw image or a sprite renderer. It shows `defaultSprite` (transparent if null) until the
    // asset has loaded. Returns the request, or null if there is nothing to load. An image of a pooled instance shows
    // its authored picture again in the next use.
    AssetOperiaon* LoadObjectAsset(EngineObject* target, const std::string& strPath, bool bPermanent = false,
        bool bAysnc = false, Sprite* defaultSprite = nullptr);

    // Spawns a prefab given by path, by object, or by the id of a localized string that holds its path. UI instances
    // are stretched to fill their parent.
    InstanceOperiaon* LoadInstance(const std::string& strFile, Transform* pParent, bool bAsync = true,
        const InstanceCallback& onCallback = {}, IUserData* userPtr = nullptr);
    InstanceOperiaon* LoadInstance(SceneObject* pPrefab, Transform* pParent, bool bAsync = true,
        const InstanceCallback& onCallback = {}, IUserData* userPtr = nullptr);
    InstanceOperiaon* LoadInstance(uint32_t nTextID, Transform* pParent, bool bAsync = true,
        const InstanceCallback& onCallback = {}, IUserData* userPtr = nullptr);

    // Returns whether an instance of that path, prefab or user pointer exists or is being spawned.
    bool IsInstanced(const std::string& strFile) const { return Has(strFile, nullptr); }
    bool IsInstanced(IUserData* pPrefabOrUserPtr) const { return Has({}, pPrefabOrUserPtr); }
    // Removes the `count` oldest matching instances, or all of them if `count` is 0.
    void RemoveInstanced(const std::string& strFile, int count = 1) { Remove(strFile, nullptr, count); }
    void RemoveInstanced(IUserData* pPrefabOrUserPtr, int count = 1) { Remove({}, pPrefabOrUserPtr, count); }

    virtual void ClearLoaded(); // Releases everything; the images become transparent.

    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

protected:
    // Return false to discard an asset or instance that has just been loaded.
    [[nodiscard]] virtual bool LoadSignCheck() = 0;
    [[nodiscard]] virtual bool LoadInstanceSignCheck() = 0;

    // Shows the asset on the target. Returns false if the target cannot show it.
    [[nodiscard]] virtual bool OnLoadAsset(EngineObject* target, Asset* asset);
    virtual void OnSpawInstanced(AInstanceAble* /*pAble*/) {}

private:
    struct AssetData {
        Ref<EngineObject> pObject;
        FollowedTransform place;          // Lost once the target's pooled instance has been recycled.
        Ref<Asset> pAsset;                // The asset being shown.
        Ref<AssetOperiaon> assetOperiaon; // The pending request.

        void GiveUpRequest();
        void Destroy();
    };
    struct InstanceData {
        std::string strFile;
        Ref<IUserData> pPrefab, userPtr;
        InstanceCallback onCallback;
        Ref<InstanceOperiaon> pOperiaon; // Null once the spawn has completed.
        Ref<AInstanceAble> pAble;

        bool IsLive() const { return pOperiaon || (pAble && !pAble->IsRecyled()); }
        bool Is(const std::string& file, const IUserData* prefabOrUserPtr) const;
        void Destroy();
    };

    void OnLoadAssetCallback(AssetOperiaon& request);
    void Forget(const Ref<EngineObject>& target);
    AssetData& EntryOf(EngineObject* target); // adds one if there is none; look it up again after each call out

    InstanceOperiaon* Add(InstanceOperiaon* request, Transform* pParent, InstanceData data);
    void OnSpawnInstance(InstanceOperiaon& request);
    void OnSpawnInstanceSign(InstanceOperiaon& request) { request.SetUsed(LoadInstanceSignCheck()); }
    bool Has(const std::string& file, const IUserData* prefabOrUserPtr) const;
    void Remove(const std::string& file, const IUserData* prefabOrUserPtr, int count);

    std::vector<AssetData> m_vDynamicLoad; // One entry per target.
    std::vector<InstanceData> m_vInstance; // In request order.
};

// A loader that never discards what it has loaded.
class DynamicLoader : public ADyanmicLoader {
protected:
    bool LoadSignCheck() override { return true; }
    bool LoadInstanceSignCheck() override { return true; }
};

}
