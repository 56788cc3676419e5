#pragma once

#include "ui/widgets/image/AssetPathGraphic.h"

namespace morvane {

// An image that loads its sprite by path:   icon->SetAssetByPath("Assets/UI/Icons/Coin.png");
class ImageEx : public AssetPathGraphic<UIImage> {
    TYPE(ImageEx, UIImage)
public:
    const std::string& GetSpritePath() const { return Path(); }
    FIELDS(bAysncLoad, texturePath, m_DefaultSprite)
};

}
