#pragma once

#include "ui/UIKits.h"
#include "ui/widgets/image/ImageEx.h"
#include "ui/widgets/image/RawImageEx.h"

namespace morvane {

// Base of pictures for whole screens: centred on their parent, and as large as their rule says. They fit themselves
// anew whenever they show a picture of another size.
template<class Image> class FitGraphic : public Image {
public:
    EFitScreenType screenFitType = EFitScreenType::AutoNearly;

    void DirtyFit();
    void SetDirtyFit() { // whatever its size was
        m_backupSize = {};
        DirtyFit();
    }

    void Awake() override;

private:
    Vector2 m_backupSize; // of the picture it has fitted last
};

class FitImage : public FitGraphic<UIImage> {
    TYPE(FitImage, UIImage)
    FIELDS(screenFitType)
};
class FitImageEx : public FitGraphic<ImageEx> {
    TYPE(FitImageEx, ImageEx)
    FIELDS(screenFitType)
};
class FitRawImage : public FitGraphic<UIRawImage> {
    TYPE(FitRawImage, UIRawImage)
    FIELDS(screenFitType)
};
class FitRawImageEx : public FitGraphic<RawImageEx> {
    TYPE(FitRawImageEx, RawImageEx)
    FIELDS(screenFitType)
};

}
