/*
 * Lends render textures from one shared list and takes them back, so that a request can reuse an
 * idle texture of the same size and format. Get marks an entry as lent, Release stamps it with the
 * current frame, and Trim measures from that stamp to destroy what has stayed idle. An entry whose
 * texture is gone stays in the list until Trim drops it, so lookups allow for null textures.
 */
#include "engine/render/TemporaryTextures.h"

#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"

#include <algorithm>

namespace engine {

namespace {
struct Temporary {
    Ref<RenderTexture> texture;
    bool isLent;
    int releaseFrame;
};
}

static std::vector<Temporary>& Temporaries() {
    // Allocated once and not freed, so the list still exists while static objects are destroyed at
    // exit.
    static auto& all = *new std::vector<Temporary>;
    return all;
}

static Temporary* FindTemporary(const Texture* texture) {
    for (Temporary& entry : Temporaries())
        if (texture && entry.texture.Get() == texture) return &entry;
    return nullptr;
}

RenderTexture& TemporaryTextures::Get(std::string_view name, int width, int height, TextureFormat format) {
    width = std::max(width, 1);
    height = std::max(height, 1);

    auto& all = Temporaries();
    auto entry = std::ranges::find_if(all, [&](const Temporary& idle) {
        const RenderTexture* texture = idle.isLent ? nullptr : idle.texture.Get();
        return texture && texture->image.width == width && texture->image.height == height && texture->format == format;
    });
    // Growing the list can move its entries, so the result of insert replaces the old iterator.
    if (entry == all.end()) entry = all.insert(entry, {&RenderTexture::Make({}, width, height), true, 0});
    entry->isLent = true;

    RenderTexture& texture = *entry->texture;
    if (texture.Name() != name) texture.SetName(std::string(name));
    texture.format = format;
    texture.filter = TextureFilter::Bilinear;
    texture.wrap = TextureWrap::Clamp;
    texture.mipMaps = false;
    return texture;
}

void TemporaryTextures::Release(const Texture* texture) {
    Temporary* entry = FindTemporary(texture);
    if (!entry || !entry->isLent) return;

    entry->isLent = false;
    entry->releaseFrame = theClock.frameCount;
}

int TemporaryTextures::LentCount() {
    auto isLent = [](const Temporary& entry) { return entry.isLent && entry.texture; };
    return static_cast<int>(std::ranges::count_if(Temporaries(), isLent));
}

bool TemporaryTextures::IsIdle(const Texture& texture) {
    const Temporary* entry = FindTemporary(&texture);
    return entry && !entry->isLent;
}

void TemporaryTextures::Trim() {
    constexpr int MostIdleFrames = 15;
    // A texture released in frame 100 survives the Trim of frame 115 and goes in frame 116, when
    // the difference is 16.
    for (Temporary& entry : Temporaries())
        if (!entry.isLent && theClock.frameCount - entry.releaseFrame > MostIdleFrames) DestroyNow(entry.texture.Get());
    std::erase_if(Temporaries(), [](const Temporary& entry) { return !entry.texture; });
}

}
