#include "engine/render/Texture.h"

namespace engine {

REGISTER(Texture)
REGISTER(Texture2D)
REGISTER(RenderTexture)

Texture2D& Texture2D::Make(std::string name, Image image) {
    Texture2D& texture = *Create<Texture2D>();
    texture.name = std::move(name);
    texture.image = std::move(image);
    return texture;
}

Texture2D& Texture2D::Gray() {
    static Ref<Texture2D> texture;
    if (!texture) texture = &Make("Gray", Image(1, 1, Color::Gray));
    return *texture;
}

RenderTexture& RenderTexture::Make(std::string name, int width, int height) {
    RenderTexture& texture = *Create<RenderTexture>();
    texture.name = std::move(name);
    texture.image = Image(width, height);
    return texture;
}

}
