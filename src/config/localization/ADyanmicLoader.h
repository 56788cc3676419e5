#pragma once

#include "framework/instance/InstanceOperiaon.h"

namespace engine {
class Sprite;
}

namespace morvane {

// Fills images with pictures, and places with instances, for one owner, and gives all of it back when the owner goes.
// Of several pictures asked for one image only the last one shows.
//
//     DynamicLoader loader;                                            // a member of the panel
//     loader.LoadObjectAsset(icon, "Assets/UI/Icons/Coin.png");
//     loader.LoadInstance("Assets/Effects/Glow.prefab", &button->GetTransform());
class ADyanmicLoader : public Tracked, public IInstanceAbleCallback {
public:
    ADyanmicLoader() = default;
    ADyanmicLoader(const ADyanmicLoader&) = delete;
    virtual ~ADyanmicLoader() { ADyanmicLoader::ClearLoaded(); }

    // `target` is an image, a raw image or a sprite renderer. Until the picture is there it shows `defaultSprite`, or
    // nothing. Answers the request; none if there is nothing to load.
    AssetOperiaon* LoadObjectAsset(EngineObject* target, const std::string& strPath, bool bPermanent = false,
        bool bAysnc = false, Sprite* defaultSprite = nullptr);

    // Of a file, of a template, or of the file that the text of this id names, which may be another in each language.
    // Instances that are parts of the interface fill their parent.
    InstanceOperiaon* LoadInstance(const std::string& strFile, Transform* pParent, bool bAsync = true,
        const InstanceCallback& onCallback = {}, IUserData* userPtr = nullptr);
    InstanceOperiaon* LoadInstance(SceneObject* pPrefab, Transform* pParent, bool bAsync = true,
        const InstanceCallback& onCallback = {}, IUserData* userPtr = nullptr);
    InstanceOperiaon* LoadInstance(uint32_t nTextID, Transform* pParent, bool bAsync = true,
        const InstanceCallback& onCallback = {}, IUserData* userPtr = nullptr);

    // Whether there is such an instance, or one is on its way: of that file, of that template or with that user
    // pointer.
    bool IsInstanced(const std::string& strFile) const { return Has(strFile, nullptr); }
    bool IsInstanced(IUserData* pPrefabOrUserPtr) const { return Has({}, pPrefabOrUserPtr); }
    // The oldest ones, or all if `count` is 0.
    void RemoveInstanced(const std::string& strFile, int count = 1) { Remove(strFile, nullptr, count); }
    void RemoveInstanced(IUserData* pPrefabOrUserPtr, int count = 1) { Remove({}, pPrefabOrUserPtr, count); }

    virtual void ClearLoaded(); // the images show nothing then

    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

protected:
    // Whether what has been loaded is still wanted.
    virtual bool LoadSignCheck() = 0;
    virtual bool LoadInstanceSignCheck() = 0;

    virtual bool OnLoadAsset(EngineObject* target, Asset* asset); // shows it; false if it is no picture for that
    virtual void OnSpawInstanced(AInstanceAble* /*pAble*/) {}

private:
    struct AssetData {
        Ref<EngineObject> pObject;
        Ref<Asset> pAsset;                // what it shows
        Ref<AssetOperiaon> assetOperiaon; // for what it will show

        void GiveUpRequest();
        void Destroy();
    };
    struct InstanceData {
        std::string strFile;
        Ref<IUserData> pPrefab, userPtr;
        InstanceCallback onCallback;
        Ref<InstanceOperiaon> pOperiaon; // until it has come
        Ref<AInstanceAble> pAble;

        bool IsLive() const { return pOperiaon || (pAble && !pAble->IsRecyled()); }
        bool Is(const std::string& file, const IUserData* prefabOrUserPtr) const;
        void Destroy();
    };

    void OnLoadAssetCallback(AssetOperiaon& request);
    void Forget(const Ref<EngineObject>& target);

    InstanceOperiaon* Add(InstanceOperiaon* request, Transform* pParent, InstanceData data);
    void OnSpawnInstance(InstanceOperiaon& request);
    void OnSpawnInstanceSign(InstanceOperiaon& request) { request.SetUsed(LoadInstanceSignCheck()); }
    bool Has(const std::string& file, const IUserData* prefabOrUserPtr) const;
    void Remove(const std::string& file, const IUserData* prefabOrUserPtr, int count);

    std::vector<AssetData> m_vDynamicLoad; // one for each target
    std::vector<InstanceData> m_vInstance; // in the order they were asked for
};

// One that always wants what it asked for.
class DynamicLoader : public ADyanmicLoader {
protected:
    bool LoadSignCheck() override { return true; }
    bool LoadInstanceSignCheck() override { return true; }
};

}
