#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "framework/filesystem/AssetOperiaon.h"

namespace morvane {

// Base of images that load their picture by its path, and show another one until it has come. Only the path asked for
// last counts. While the picture is shown it is held; a minute after that it may go, so that it need not be loaded
// again if it soon comes back.
template<class Image> class AssetPathGraphic : public Image {
public:
    bool bAysncLoad = false;
    std::string texturePath;     // of the picture that it begins with
    Ref<Sprite> m_DefaultSprite; // shown while there is no other; none: a transparent one

    // Shows `standBy` until the picture is there. Answers the request, none if there is nothing to load.
    AssetOperiaon* SetAssetByPath(const std::string& strPath, Sprite* standBy = nullptr);
    // Shows what somebody else has loaded. That of another path than it was given is refused.
    void SetAssetRef(Asset* asset);

    void Awake() override;
    void LateUpdate() override;
    void OnDestroy() override;

protected:
    const std::string& Path() const { return m_strPath.empty() ? texturePath : m_strPath; }

private:
    void OnAssetLoadCallback(AssetOperiaon& request);

    std::string m_strPath; // of the picture that is shown or on its way
    Ref<Asset> m_pAssetRef;
};

}
