#include "ui/widgets/image/AssetPathGraphic.h"

#include "ui/widgets/image/AssetPicture.h"

namespace morvane {

static constexpr std::string_view NoPicture = "Assets/DatasRef/UI/Textures/default/ui_empty.png";

static bool HasPicture(const UIImage& image) { return image.GetSprite(); }
static bool HasPicture(const UIRawImage& image) { return image.GetTexture(); }

// What is seen of an asset that holds no picture of the right kind.
static void ShowNoPicture(UIImage& image, Sprite* standBy) { AssetPicture::ShowStandBy(image, standBy); }
static void ShowNoPicture(UIRawImage& image, Sprite*) {
    image.SetUVRect({0, 0, 1, 1});
    image.SetTexture(nullptr);
}

template<class Image>
AssetOperiaon* AssetPathGraphic<Image>::SetAssetByPath(const std::string& strPath, Sprite* standBy) {
    if (!strPath.empty() && strPath == m_strPath && m_pAssetRef && m_pAssetRef->IsValid()) {
        if (m_pAssetRef->RefCnt() <= 0) m_pAssetRef->Grab();
        if (!AssetPicture::Show(*this, *m_pAssetRef) && !HasPicture(*this))
            AssetPicture::ShowStandBy(*this, m_DefaultSprite.Get());
        return nullptr;
    }
    m_DefaultSprite = standBy;
    if (strPath.empty()) {
        SetAssetRef(nullptr);
        m_strPath.clear();
        return nullptr;
    }
    m_strPath = strPath;
    AssetPicture::ShowStandBy(*this, standBy);
    AssetOperiaon* request = AssetPicture::Load(strPath, bAysncLoad, {this, &AssetPathGraphic::OnAssetLoadCallback});
    if (request && std::is_same_v<Image, UIImage>) request->assingType = &Sprite::type;
    return request;
}

template<class Image> void AssetPathGraphic<Image>::OnAssetLoadCallback(AssetOperiaon& request) {
    if (request.pAsset) SetAssetRef(request.pAsset.Get());
}

template<class Image> void AssetPathGraphic<Image>::SetAssetRef(Asset* asset) {
    if (m_pAssetRef == asset || (asset && !asset->Path.empty() && asset->Path != m_strPath)) return;
    if (m_pAssetRef) m_pAssetRef->Release(60);
    m_pAssetRef = asset;
    if (asset) {
        asset->Grab();
        if (!AssetPicture::Show(*this, *asset)) ShowNoPicture(*this, m_DefaultSprite.Get());
    } else {
        AssetPicture::ShowStandBy(*this, m_DefaultSprite.Get());
        m_strPath.clear();
    }
}

template<class Image> void AssetPathGraphic<Image>::Awake() {
    if (!m_strPath.empty() || (!texturePath.empty() && texturePath != NoPicture))
        SetAssetByPath(Path(), m_DefaultSprite.Get());
}

// Others may have given back more references than they had taken.
template<class Image> void AssetPathGraphic<Image>::LateUpdate() {
    if (m_pAssetRef && m_pAssetRef->RefCnt() <= 0) m_pAssetRef->Grab();
}

template<class Image> void AssetPathGraphic<Image>::OnDestroy() {
    if (m_pAssetRef) m_pAssetRef->Release(60);
    m_pAssetRef = nullptr;
    m_strPath.clear();
    Image::OnDestroy();
}

template class AssetPathGraphic<UIImage>;
template class AssetPathGraphic<UIRawImage>;

}
