/*
 * Carries an image's asset from request through placeholder and display to release. SetAssetByPath
 * records the path and starts the load, and the callback hands the result to SetAssetRef, which
 * swaps the held reference and shows the asset. m_strPath decides which of several overlapping
 * loads counts. KeepAuthored saves the placeholder before the first change, so that OnPooled can
 * put it back.
 */
#include "ui/widgets/image/AssetPathGraphic.h"

#include "ui/tween/KeepForNextUse.h"
#include "ui/widgets/image/AssetImage.h"

namespace morvane {

static constexpr std::string_view EmptyImagePath = "Assets/DatasRef/UI/Textures/default/ui_empty.png";

static bool HasImage(const UIImage& image) { return image.GetSprite(); }
static bool HasImage(const UIRawImage& image) { return image.GetTexture(); }

// A file that is missing, or holds no sprite, leaves the placeholder. Any other asset leaves a raw image without
// texture.
static void ShowAsset(UIImage& image, const Asset& asset, Sprite* standBy) {
    if (!AssetImage::Show(image, asset)) AssetImage::ShowStandBy(image, standBy);
}
static void ShowAsset(UIRawImage& image, const Asset& asset, Sprite* standBy) {
    if (AssetImage::Show(image, asset)) return;

    image.SetUVRect({0, 0, 1, 1});
    if (asset.IsValid()) image.SetTexture(nullptr);
    else AssetImage::ShowStandBy(image, standBy);
}

template<class Image> void AssetPathGraphic<Image>::KeepAuthored() {
    // The optional itself tells whether the placeholder has been saved, so an authored null counts
    // as saved too.
    if (m_AuthoredStandBy) return;
    m_AuthoredStandBy = m_DefaultSprite;
    KeepForNextUse(this, EKeptProperty::Picture);
}

template<class Image>
AssetOperiaon* AssetPathGraphic<Image>::SetAssetByPath(const std::string& strPath, Sprite* standBy) {
    KeepAuthored();
    // Asking for the shown path again keeps the asset and ignores `standBy`; the old placeholder
    // appears only if the image has nothing to show.
    if (!strPath.empty() && strPath == m_strPath && m_pAssetRef && m_pAssetRef->IsValid()) {
        if (m_pAssetRef->RefCnt() <= 0) m_pAssetRef->Grab();
        if (!AssetImage::Show(*this, *m_pAssetRef) && !HasImage(*this))
            AssetImage::ShowStandBy(*this, m_DefaultSprite.Get());
        return nullptr;
    }

    m_DefaultSprite = standBy;
    if (strPath.empty()) {
        SetAssetRef(nullptr);
        // SetAssetRef returns early when no asset is held, so the path is cleared here too.
        m_strPath.clear();
        return nullptr;
    }

    // Must be set before the load, since SetAssetRef compares the arriving asset with it.
    m_strPath = strPath;
    if (m_pAssetRef && m_pAssetRef->Path == strPath && m_pAssetRef->IsValid()) {
        // The caller went back to the held asset before its replacement had loaded.
        ShowAsset(*this, *m_pAssetRef, standBy);
        return nullptr;
    }

    AssetImage::ShowStandBy(*this, standBy);
    AssetOperiaon* request = AssetImage::Load(strPath, bAysncLoad, {this, &AssetPathGraphic::OnAssetLoadCallback});
    if (request && std::is_same_v<Image, UIImage>) request->assingType = &Sprite::type;
    return request;
}

template<class Image> void AssetPathGraphic<Image>::OnAssetLoadCallback(AssetOperiaon& request) {
    // A load without an asset changes nothing here, so the placeholder stays.
    if (request.pAsset) SetAssetRef(request.pAsset.Get());
}

template<class Image> void AssetPathGraphic<Image>::SetAssetRef(Asset* asset) {
    // If A is requested and then B, a late A no longer matches m_strPath and is dropped. An asset
    // without a path is accepted.
    if (m_pAssetRef == asset || (asset && !asset->Path.empty() && asset->Path != m_strPath)) return;

    KeepAuthored();
    ReleaseAsset();
    m_pAssetRef = asset;
    if (asset) {
        asset->Grab();
        ShowAsset(*this, *asset, m_DefaultSprite.Get());
    } else {
        AssetImage::ShowStandBy(*this, m_DefaultSprite.Get());
        m_strPath.clear();
    }
}

template<class Image> void AssetPathGraphic<Image>::OnPooled() {
    if (!m_AuthoredStandBy) return;
    ReleaseAsset();
    m_strPath.clear(); // so that an image that is still loading is ignored
    m_DefaultSprite = *std::exchange(m_AuthoredStandBy, std::nullopt);
}

// The qualified call bypasses overrides in derived classes; the one in FitGraphic<ImageEx> would
// add its materialDirtied handler again.
template<class Image> void AssetPathGraphic<Image>::OnReuse() { AssetPathGraphic::Awake(); }

template<class Image> void AssetPathGraphic<Image>::Awake() {
    KeepAuthored();
    // A path requested before waking wins over texturePath, because Path() prefers it.
    if (!m_strPath.empty() || (!texturePath.empty() && texturePath != EmptyImagePath))
        SetAssetByPath(Path(), m_DefaultSprite.Get());
}

// Other code may have released the asset too often; keep it alive while it is shown.
template<class Image> void AssetPathGraphic<Image>::LateUpdate() {
    if (m_pAssetRef && m_pAssetRef->RefCnt() <= 0) m_pAssetRef->Grab();
}

template<class Image> void AssetPathGraphic<Image>::ReleaseAsset() {
    // The reference is emptied first, so the destructor's call after OnDestroy does not release
    // the asset twice.
    if (Asset* asset = std::exchange(m_pAssetRef, nullptr).Get()) asset->Release(60);
}

template<class Image> void AssetPathGraphic<Image>::OnDestroy() {
    ReleaseAsset();
    m_strPath.clear();
    Image::OnDestroy();
}

template class AssetPathGraphic<UIImage>;
template class AssetPathGraphic<UIRawImage>;

}
