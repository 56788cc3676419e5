#pragma once

#include "ui/widgets/image/AssetPathGraphic.h"

namespace morvane {

// A raw image that loads its texture by path. That of a sprite shows the sprite's part of its texture.
class RawImageEx : public AssetPathGraphic<UIRawImage> {
    TYPE(RawImageEx, UIRawImage)
public:
    const std::string& GetTexturePath() const { return Path(); }

    // What lies between the borders of a sprite, on any raw image. None changes nothing.
    static void SetSprite(UIRawImage* pRawImage, const Sprite* sprite, bool bSetNativeSize);
    FIELDS(bAysncLoad, texturePath, m_DefaultSprite)
};

}
