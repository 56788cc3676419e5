#pragma once

#include "engine/render/SpriteRenderer.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "framework/filesystem/AssetOperiaon.h"

namespace morvane {

// Puts pictures on whatever can show one.
namespace AssetPicture {

// Reads an asset for `take`, which grabs it if it is still wanted. What nobody holds then goes in a minute, also if
// whoever asked for it is gone.
AssetOperiaon* Load(const std::string& strPath, bool bAsync, const AssetCallback& take);

// That of a loaded asset. False, and nothing changes, if it has none that fits.
bool Show(UIImage& image, const Asset& asset);
bool Show(UIRawImage& image, const Asset& asset);
bool Show(SpriteRenderer& renderer, const Asset& asset);

// What is seen until a picture comes. Without one, nothing is.
void ShowStandBy(UIImage& image, Sprite* standBy);
void ShowStandBy(UIRawImage& image, Sprite* standBy);
void ShowStandBy(SpriteRenderer& renderer, Sprite* standBy);

}

}
