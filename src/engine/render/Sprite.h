#pragma once

#include "engine/math/Shapes.h"
#include "engine/render/Texture.h"

namespace engine {

// A part of a texture, as interfaces and effects show it. Lengths are pixels of the texture; those of four numbers
// count from the left, bottom, right and top edge of `rect`.
class Sprite : public NamedObject {
    TYPE(Sprite, NamedObject)
public:
    Ref<Texture2D> texture;
    Rect rect;
    Vector4 border;  // what a sliced image keeps of each side
    Vector4 padding; // empty margins that are not in the texture
    Vector2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;

    static Sprite& Make(std::string name, Texture2D& texture, const Vector4& border = {}); // all of it

    Vector2 BoundsSize() const { return rect.Size() / pixelsPerUnit; }
    bool HasBorder() const { return SquaredLength(border) > 0; }
    Rect OuterUV() const { return InTexture(padding); }
    Rect InnerUV() const { return InTexture(border); }

    FIELDS(texture, rect, border, padding, pivot, pixelsPerUnit)

private:
    Rect InTexture(const Vector4& inset) const;
};

}
