#pragma once

#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/layout/Layout.h"

namespace engine {

class Sprite;

enum class ImageType : int { Simple = 0, Sliced = 1, Tiled = 2, Filled = 3 };
enum class FillMethod : int { Horizontal = 0, Vertical = 1, Radial90 = 2, Radial180 = 3, Radial360 = 4 };

// Draws a sprite, or a plain coloured rectangle if it has none. Both can be filled in part.
class UIImage : public Graphic, public ILayoutElement {
    TYPE(UIImage, Graphic)
public:
    Sprite* GetSprite() const { return sprite.Get(); }
    void SetSprite(Sprite* newSprite) { Show(sprite, newSprite); }
    // While an override sprite is set, it is drawn instead of the normal sprite.
    void SetOverrideSprite(Sprite* newSprite) { Show(overrideSprite, newSprite); }
    Sprite* ShownSprite() const { return overrideSprite ? overrideSprite.Get() : sprite.Get(); }

    ImageType GetImageType() const { return imageType; }
    void SetImageType(ImageType type) { Change(imageType, type); }
    bool FillsCenter() const { return fillCenter; } // for sliced and tiled images
    void SetFillCenter(bool fills) { Change(fillCenter, fills); }
    bool PreservesAspect() const { return preserveAspect; } // for simple and filled images
    void SetPreserveAspect(bool preserves) { Change(preserveAspect, preserves); }

    // Filled images show a fraction from 0 to 1, starting at the fill origin:
    //     Horizontal   0 left, 1 right
    //     Vertical     0 bottom, 1 top
    //     Radial90     0 lower left, 1 upper left, 2 upper right, 3 lower right
    //     Radial180    0 bottom, 1 left, 2 top, 3 right
    //     Radial360    0 bottom, 1 right, 2 top, 3 left
    float FillAmount() const { return Clamp01(fillAmount); }
    void SetFillAmount(float amount) { Change(fillAmount, Clamp01(amount)); }
    FillMethod GetFillMethod() const { return fillMethod; }
    void SetFillMethod(FillMethod method) { Change(fillMethod, method); }
    int FillOrigin() const { return fillOrigin; }
    void SetFillOrigin(int origin) { Change(fillOrigin, origin); }
    bool FillsClockwise() const { return fillClockwise; }
    void SetFillClockwise(bool isClockwise) { Change(fillClockwise, isClockwise); }

    float PixelsPerUnit() const; // sprite pixels per canvas unit

    Texture* MainTexture() const override;
    void OnPopulateMesh(MeshBuilder& mesh) override;
    void SetNativeSize() override;
    LayoutSizes GetLayoutSizes(Axis axis) const override; // prefers the sprite's native size

private:
    void Show(Ref<Sprite>& member, Sprite* newSprite);
    template<class T> void Change(T& member, T value) {
        if (member == value) return;
        member = value;
        SetVerticesDirty();
    }

    Ref<Sprite> sprite, overrideSprite;
    ImageType imageType = ImageType::Simple;
    bool fillCenter = true, preserveAspect = false, fillClockwise = true;
    FillMethod fillMethod = FillMethod::Radial360;
    float fillAmount = 1;
    int fillOrigin = 0;

    FIELDS(sprite, imageType, fillCenter, preserveAspect, fillMethod, fillAmount, fillOrigin, fillClockwise)
};

}
