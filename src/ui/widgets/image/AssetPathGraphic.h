#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "framework/filesystem/AssetOperiaon.h"

namespace morvane {

// Base of images that load their asset by path and show a placeholder meanwhile. Only the last path requested takes
// effect. The asset is held while it is shown and released with a minute's delay, so that showing it again soon needs
// no reload.
template<class Image> class AssetPathGraphic : public Image {
public:
    bool bAysncLoad = false;
    std::string texturePath;     // The path loaded on waking.
    Ref<Sprite> m_DefaultSprite; // The placeholder. If null, a transparent one is used.

    // Shows `standBy` until the asset has loaded. Returns the request, or null if there is nothing to load.
    AssetOperiaon* SetAssetByPath(const std::string& strPath, Sprite* standBy = nullptr);
    // Shows an asset that the caller has loaded. An asset whose path is not the one last requested is ignored.
    void SetAssetRef(Asset* asset);

    ~AssetPathGraphic() override { ReleaseAsset(); } // OnDestroy does not reach one that was never active
    void Awake() override;
    void OnPooled() override; // back to the authored image
    void OnReuse() override;
    void LateUpdate() override;
    void OnDestroy() override;

protected:
    const std::string& Path() const { return m_strPath.empty() ? texturePath : m_strPath; }

private:
    void OnAssetLoadCallback(AssetOperiaon& request);
    void KeepAuthored();
    void ReleaseAsset();

    std::string m_strPath; // The path being shown or loaded.
    Ref<Asset> m_pAssetRef;
    std::optional<Ref<Sprite>> m_AuthoredStandBy; // m_DefaultSprite before the first asset
};

}
