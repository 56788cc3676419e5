#pragma once

#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/layout/Layout.h"

namespace engine {

class Sprite;

enum class ImageType : int { Simple = 0, Sliced = 1, Tiled = 2, Filled = 3 };
enum class FillMethod : int { Horizontal = 0, Vertical = 1, Radial90 = 2, Radial180 = 3, Radial360 = 4 };

// Shows a sprite. Without one, its rectangle in one colour.
class UIImage : public Graphic, public ILayoutElement {
    TYPE(UIImage, Graphic)
public:
    Sprite* GetSprite() const { return sprite.Get(); }
    void SetSprite(Sprite* newSprite) { Show(sprite, newSprite); }
    // Shown in place of the sprite while it is set.
    void SetOverrideSprite(Sprite* newSprite) { Show(overrideSprite, newSprite); }
    Sprite* ShownSprite() const { return overrideSprite ? overrideSprite.Get() : sprite.Get(); }

    ImageType GetImageType() const { return imageType; }
    void SetImageType(ImageType type) { Change(imageType, type); }
    bool FillsCenter() const { return fillCenter; } // sliced and tiled: also between the borders
    void SetFillCenter(bool fills) { Change(fillCenter, fills); }
    bool PreservesAspect() const { return preserveAspect; } // simple and filled
    void SetPreserveAspect(bool preserves) { Change(preserveAspect, preserves); }

    // Filled: how much of it shows, 0 to 1, and from where. Origins: horizontal left 0, right 1; vertical bottom 0,
    // top 1; a quarter turns about the lower left 0, upper left 1, upper right 2 or lower right 3 corner; a half turn
    // and a full turn begin at the bottom 0, at the left 1 (full: right), top 2 or right 3 (full: left).
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float amount) { Change(fillAmount, Clamp01(amount)); }
    FillMethod GetFillMethod() const { return fillMethod; }
    void SetFillMethod(FillMethod method) { Change(fillMethod, method); }
    int FillOrigin() const { return fillOrigin; }
    void SetFillOrigin(int origin) { Change(fillOrigin, origin); }
    bool FillsClockwise() const { return fillClockwise; }
    void SetFillClockwise(bool isClockwise) { Change(fillClockwise, isClockwise); }

    float PixelsPerUnit() const; // of the sprite, in units of the canvas

    Texture* MainTexture() const override;
    void OnPopulateMesh(MeshBuilder& mesh) override;
    void SetNativeSize() override;
    LayoutSizes GetLayoutSizes(Axis axis) const override; // the sprite's own size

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
