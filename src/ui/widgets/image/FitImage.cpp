/*
 * Fits full-screen images to the screen from the native size of their picture. SetUp subscribes
 * DirtyFit to material changes and fits once, while Update watches the screen. DirtyFit does
 * nothing while the native size counts as equal to the last one, so SetDirtyFit clears that size
 * first.
 */
#include "ui/widgets/image/FitImage.h"

#include "core/BaseUtil.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"

namespace morvane {

REGISTER(FitImage)
REGISTER(FitImageEx)
REGISTER(FitRawImage)
REGISTER(FitRawImageEx)

// Returns the size in pixels, or zero if there is no sprite or texture.
static Vector2 NativeSize(const UIImage& image) {
    return image.GetSprite() ? image.GetSprite()->rect.Size() : Vector2();
}
static Vector2 NativeSize(const UIRawImage& image) {
    return image.GetTexture() ? image.GetTexture()->Size() : Vector2();
}

template<class Image> void FitGraphic<Image>::Awake() {
    Image::Awake();
    if (!IsRaw) SetUp();
}

template<class Image> void FitGraphic<Image>::Start() {
    Image::Start();
    if (IsRaw) SetUp();
}

template<class Image> void FitGraphic<Image>::OnReuse() {
    Image::OnReuse();
    SetDirtyFit();
}

template<class Image> void FitGraphic<Image>::SetUp() {
    this->materialDirtied.Add(this, &FitGraphic::DirtyFit);
    DirtyFit();
}

template<class Image> void FitGraphic<Image>::Update() {
    if (m_Screen != theScreen.Size()) SetDirtyFit();
}

template<class Image> void FitGraphic<Image>::DirtyFit() {
    // Stored before the early return; otherwise an image without a picture would ask for a new fit
    // in every Update.
    m_Screen = theScreen.Size();
    Vector2 size = NativeSize(*this);
    if (size.x <= 0 || size.y <= 0 || BaseUtil::Equal(size, m_backupSize, 1)) return;

    m_backupSize = size;
    UIKits::ScaleWithScreenSize(screenFitType, size);

    Vector3 scale;
    UIKits::ScaleWithScreenScale(scale);

    UIRect& rect = this->GetRect();
    rect.SetLocalScale(scale);
    rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    // With both anchors at one point, zero offsets also mean zero size, so the size is set
    // afterwards.
    rect.SetOffsets({}, {});
    rect.SetSizeDelta(size);
}

template class FitGraphic<UIImage>;
template class FitGraphic<ImageEx>;
template class FitGraphic<UIRawImage>;
template class FitGraphic<RawImageEx>;

}
