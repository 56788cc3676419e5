#pragma once

#include "config/localization/ADyanmicLoader.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "ui/widgets/text/LocalizationBase.h"

namespace morvane {

// Base of images whose picture follows the language: the text of their id is its path. They hold it while they are
// enabled.
class LocalizationAbsImage : public LocalizationBase {
    TYPE(LocalizationAbsImage, LocalizationBase)
public:
    virtual bool IsEmpty() = 0; // it has no image, or that shows no picture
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
    Ref<UIImage> m_Image; // none: that on its object
    FIELDS(m_Image)
};

class LocalizationRawImage : public LocalizationAbsImage {
    TYPE(LocalizationRawImage, LocalizationAbsImage)
public:
    bool IsEmpty() override;

protected:
    Graphic* Image() override;

private:
    Ref<UIRawImage> m_RawImage; // none: that on its object
    FIELDS(m_RawImage)
};

}
