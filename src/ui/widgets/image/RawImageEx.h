#pragma once

#include "ui/widgets/image/AssetPathGraphic.h"

namespace morvane {

// A raw image that loads its texture by path. Given a sprite's path, it shows the sprite's rectangle of the texture.
class RawImageEx : public AssetPathGraphic<UIRawImage> {
    TYPE(RawImageEx, UIRawImage)
public:
    const std::string& GetTexturePath() const { return Path(); }

    // Shows the area inside a sprite's borders on any raw image. A null sprite is ignored.
    static void SetSprite(UIRawImage* pRawImage, const Sprite* sprite, bool bSetNativeSize);
    FIELDS(bAysncLoad, texturePath, m_DefaultSprite)
};

}
