/*
 * Shows a sprite on a raw image through its texture and inner UV rectangle, and registers both
 * image types that load by path.
 */
#include "ui/widgets/image/RawImageEx.h"

#include "engine/render/Sprite.h"
#include "ui/widgets/image/ImageEx.h"

namespace morvane {

REGISTER(ImageEx)
REGISTER(RawImageEx)

void RawImageEx::SetSprite(UIRawImage* pRawImage, const Sprite* sprite, bool bSetNativeSize) {
    if (!sprite) return;

    pRawImage->SetTexture(sprite->texture.Get());
    pRawImage->SetUVRect(sprite->InnerUV());
    if (bSetNativeSize) pRawImage->SetNativeSize();
    pRawImage->SetMaterialDirty();
}

}
