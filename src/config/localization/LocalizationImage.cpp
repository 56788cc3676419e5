/*
 * Loads the image at the localized path into the graphic that a subclass supplies through Image().
 * Without a graphic, an ID or a string, RefreshShow loads nothing.
 */
#include "config/localization/LocalizationImage.h"

#include "config/localization/ALocalizationManager.h"

namespace morvane {

REGISTER(LocalizationAbsImage)
REGISTER(LocalizationImage)
REGISTER(LocalizationRawImage)

void LocalizationAbsImage::RefreshShow() {
    Graphic* image = Image();
    if (!image || ID == 0) return;
    if (const std::string* path = ALocalizationManager::FindLocalization(ID)) m_pLoader.LoadObjectAsset(image, *path);
}

void LocalizationAbsImage::OnDestroy() {
    m_pLoader.ClearLoaded();
    LocalizationBase::OnDestroy();
}

Graphic* LocalizationImage::Image() {
    // The component found is kept for later calls; while there is none, each call searches again.
    if (!m_Image) m_Image = Owner().Get<UIImage>();
    return m_Image.Get();
}
// Image() must come first, because it fills the m_Image that the second test dereferences.
bool LocalizationImage::IsEmpty() { return !Image() || !m_Image->GetSprite(); }

Graphic* LocalizationRawImage::Image() {
    if (!m_RawImage) m_RawImage = Owner().Get<UIRawImage>();
    return m_RawImage.Get();
}
bool LocalizationRawImage::IsEmpty() { return !Image() || !m_RawImage->GetTexture(); }

}
