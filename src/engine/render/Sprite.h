#pragma once

#include "engine/math/Shapes.h"
#include "engine/render/Texture.h"

namespace engine {

// A rectangular region of a texture, for UI and effects. Lengths are in texture pixels. `border` and `padding` are
// measured from the left, bottom, right and top edges of `rect`.
class Sprite : public NamedObject {
    TYPE(Sprite, NamedObject)
public:
    Ref<Texture2D> texture;
    Rect rect;
    Vector4 border;  // the margins that a sliced image does not stretch
    Vector4 padding; // transparent margins that were trimmed from the texture
    Vector2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;

    static Sprite& Make(std::string name, Texture2D& texture, const Vector4& border = {}); // covers the whole texture

    Vector2 BoundsSize() const { return rect.Size() / pixelsPerUnit; }
    bool HasBorder() const { return SquaredLength(border) > 0; }
    Rect OuterUV() const { return InTexture(padding); }
    Rect InnerUV() const { return InTexture(border); }

    FIELDS(texture, rect, border, padding, pivot, pixelsPerUnit)

private:
    Rect InTexture(const Vector4& inset) const;
};

}
