#pragma once

#include "engine/render/Texture.h"

namespace engine {

// Lends out render textures. Unlike in a Pool, references to a released texture stay valid for a while, because the
// frame that used it is painted later.
class TemporaryTextures {
public:
    // Each side is at least 1. The pixels are whatever an earlier user left.
    static RenderTexture& Get(
        std::string_view name, int width, int height, TextureFormat format = TextureFormat::RGBA32);
    static void Release(const Texture* texture); // ignores null, and any texture that is not lent out

    static int LentCount();
    static bool IsIdle(const Texture& texture); // released, and not lent out again
    static void Trim();                         // once a frame: destroys the textures that have long been idle
};

}
