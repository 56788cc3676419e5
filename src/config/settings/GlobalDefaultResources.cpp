/*
 * Creates the built-in textures and the placeholder sprite on demand and keeps them in static
 * references, so later calls return the same objects. The sprite and the materials can also be
 * replaced from outside.
 */
#include "config/settings/GlobalDefaultResources.h"

#include <utility>

namespace morvane {

static Texture2D* Painted(Ref<Texture2D>& texture, const char* name, const Color& color) {
    if (!texture) texture = &Texture2D::Make(name, Image(2, 2, color));
    return texture.Get();
}
// Despite the name, the pixels are black at 95 percent opacity.
Texture2D* GlobalDefaultResources::GrayTexture() {
    static Ref<Texture2D> texture;
    return Painted(texture, "Gray", {0, 0, 0, 0.95f});
}
Texture2D* GlobalDefaultResources::TransparencyTexture() {
    static Ref<Texture2D> texture;
    return Painted(texture, "Transparency", Color::Clear);
}

// Setting the sprite to null makes the next call build a new one.
Sprite* GlobalDefaultResources::TransparencySprite() {
    if (!ms_pTransparencySprite) {
        Sprite& sprite = Sprite::Make("Transparency", *TransparencyTexture());
        sprite.pivot = {};
        ms_pTransparencySprite = &sprite;
    }
    return ms_pTransparencySprite.Get();
}

Material* GlobalDefaultResources::GetDefaultMaterial(int index) {
    // cmp_less counts -1 as less than any size, so the lower bound needs its own test.
    const bool isThere = index >= 0 && std::cmp_less(index, ms_DefaultMaterials.size());
    return isThere ? ms_DefaultMaterials[static_cast<size_t>(index)].Get() : nullptr;
}

}
