#pragma once

#include "ui/UIKits.h"
#include "ui/widgets/image/ImageEx.h"
#include "ui/widgets/image/RawImageEx.h"

namespace morvane {

// Base of full-screen images: centred on the parent and scaled by `screenFitType`. The fit is redone whenever the
// screen, the sprite or the texture changes size. It is sized for the designed resolution: author it wide and high
// enough for screens of other proportions.
template<class Image> class FitGraphic : public Image {
public:
    EFitScreenType screenFitType = EFitScreenType::AutoNearly;

    virtual void DirtyFit();
    void SetDirtyFit() { // Fits again even if the size has not changed.
        m_backupSize = {};
        DirtyFit();
    }

    // Images are first fitted when they wake, raw images when they start.
    void Awake() override;
    void Start() override;
    void OnReuse() override; // the pool has moved the object
    void Update() override;

private:
    static constexpr bool IsRaw = std::derived_from<Image, UIRawImage>;
    void SetUp();

    Vector2 m_backupSize, m_Screen; // The native size and the screen at the last fit.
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
