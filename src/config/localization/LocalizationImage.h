#pragma once

#include "config/localization/ADyanmicLoader.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "ui/widgets/text/LocalizationBase.h"

namespace morvane {

// Base of components that show a different image in each language. The localized string `ID` is the image's path. The
// asset is held only while the component is enabled.
class LocalizationAbsImage : public LocalizationBase {
    TYPE(LocalizationAbsImage, LocalizationBase)
public:
    virtual bool IsEmpty() = 0; // Returns true if there is no image component, or it shows nothing.
    void RefreshShow() override;

    void OnDisable() override { m_pLoader.ClearLoaded(); }
    void OnDestroy() override;

protected:
    virtual Graphic* Image() = 0;

private:
    DynamicLoader m_pLoader;
};

class LocalizationImage : public LocalizationAbsImage {
    TYPE(LocalizationImage, LocalizationAbsImage)
public:
    bool IsEmpty() override;

protected:
    Graphic* Image() override;

private:
    Ref<UIImage> m_Image; // If null, the image on the same object is used.
    FIELDS(m_Image)
};

class LocalizationRawImage : public LocalizationAbsImage {
    TYPE(LocalizationRawImage, LocalizationAbsImage)
public:
    bool IsEmpty() override;

protected:
    Graphic* Image() override;

private:
    Ref<UIRawImage> m_RawImage; // If null, the raw image on the same object is used.
    FIELDS(m_RawImage)
};

}
