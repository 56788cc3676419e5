/*
 * Makes sprites that span a texture and converts their pixel rectangles, less an inset, to texture
 * coordinates.
 */
#include "engine/render/Sprite.h"

namespace engine {

REGISTER(Sprite)

Sprite& Sprite::Make(std::string name, Texture2D& texture, const Vector4& border) {
    Sprite& sprite = *Create<Sprite>();
    sprite.name = std::move(name);
    sprite.texture = &texture;
    sprite.rect = {0, 0, texture.Size().x, texture.Size().y};
    sprite.border = border;
    return sprite;
}

Rect Sprite::InTexture(const Vector4& inset) const {
    // Avoids dividing by a zero size.
    if (!texture || !texture->Width() || !texture->Height()) return {0, 0, 1, 1};
    const Vector2 size = texture->Size();
    // A 20 by 20 rect at (10, 10) in a 100 by 100 texture, inset by 2, spans 0.12 to 0.28.
    return Rect::FromCorners({(rect.x + inset.x) / size.x, (rect.y + inset.y) / size.y},
        {(rect.x + rect.width - inset.z) / size.x, (rect.y + rect.height - inset.w) / size.y});
}

}
