#pragma once

#include "ui/UIKits.h"
#include "ui/widgets/image/ImageEx.h"
#include "ui/widgets/image/RawImageEx.h"

namespace morvane {

// Base of full-screen images: centred on the parent and scaled by `screenFitType`. The fit is redone whenever the
// sprite or texture changes size.
template<class Image> class FitGraphic : public Image {
public:
    EFitScreenType screenFitType = EFitScreenType::AutoNearly;

    void DirtyFit();
    void SetDirtyFit() { // Fits again even if the size has not changed.
        m_backupSize = {};
        DirtyFit();
    }

    void Awake() override;

private:
    Vector2 m_backupSize; // The native size at the last fit.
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
