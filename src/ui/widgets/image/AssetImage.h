#pragma once

#include "engine/render/SpriteRenderer.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "framework/filesystem/AssetOperiaon.h"

namespace morvane {

// Loads sprites and textures, and shows them on images, raw images and sprite renderers.
namespace AssetImage {

// Loads an asset and calls `onLoaded`, which grabs it if it is still wanted. An asset that is not grabbed is unloaded
// after a minute, even if the callback's owner has been destroyed.
AssetOperiaon* Load(const std::string& strPath, bool bAsync, const AssetCallback& onLoaded);

// Shows a loaded asset. Returns false, and changes nothing, if the asset is not of a suitable type.
bool Show(UIImage& image, const Asset& asset);
bool Show(UIRawImage& image, const Asset& asset);
bool Show(SpriteRenderer& renderer, const Asset& asset);

// Shows a placeholder, or a transparent image if `standBy` is null.
void ShowStandBy(UIImage& image, Sprite* standBy);
void ShowStandBy(UIRawImage& image, Sprite* standBy);
void ShowStandBy(SpriteRenderer& renderer, Sprite* standBy);

}

}
