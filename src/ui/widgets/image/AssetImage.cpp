/*
 * Reads assets and puts their sprite or texture on a graphic or renderer. Load wraps the caller's
 * callback so that the asset stays referenced while the callback decides whether to keep it; the
 * Show and ShowStandBy overloads then do the display.
 */
#include "ui/widgets/image/AssetImage.h"

#include "config/settings/GlobalDefaultResources.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "ui/widgets/image/RawImageEx.h"

namespace morvane::AssetImage {

AssetOperiaon* Load(const std::string& strPath, bool bAsync, const AssetCallback& onLoaded) {
    // A static owner outlives each request, so the wrapper still runs and releases the asset when
    // the owner of `onLoaded` is gone.
    static Tracked always;
    const AssetCallback holdDuringCallback(&always, [](AssetOperiaon& request) {
        request.ReportFailure();
        const Ref<Asset> asset = request.pAsset;
        // This reference spans the callback. If the callback grabs the asset, its own reference
        // remains after the release below; if not, the delayed release lets the asset go.
        if (asset) asset->Grab();
        const auto onLoaded = request.userData1.GetOr<AssetCallback>();
        onLoaded(request);
        if (asset) asset->Release(60);
    });

    AssetOperiaon* request = bAsync ? FileSystemUtil::AsyncReadFile(strPath, holdDuringCallback)
                                    : FileSystemUtil::ReadFile(strPath, holdDuringCallback);
    if (request) request->userData1 = onLoaded;
    return request;
}

template<class Target> static bool ShowSprite(Target& target, const Asset& asset) {
    auto* sprite = asset.GetOrigin<Sprite>();
    if (sprite) target.SetSprite(sprite);
    return sprite;
}
bool Show(UIImage& image, const Asset& asset) { return ShowSprite(image, asset); }
bool Show(SpriteRenderer& renderer, const Asset& asset) { return ShowSprite(renderer, asset); }

bool Show(UIRawImage& image, const Asset& asset) {
    if (auto* sprite = As<Sprite>(asset.GetOrigin())) {
        RawImageEx::SetSprite(&image, sprite, false);
        return true;
    }

    auto* texture = asset.GetOrigin<Texture2D>();
    if (!texture) return false;
    // An earlier sprite may have narrowed the UV rectangle to its own area, so a plain texture
    // resets it.
    image.SetUVRect({0, 0, 1, 1});
    image.SetTexture(texture);
    return true;
}

static Sprite* OrTransparent(Sprite* standBy) {
    return standBy ? standBy : GlobalDefaultResources::TransparencySprite();
}
void ShowStandBy(UIImage& image, Sprite* standBy) { image.SetSprite(OrTransparent(standBy)); }
void ShowStandBy(SpriteRenderer& renderer, Sprite* standBy) { renderer.SetSprite(OrTransparent(standBy)); }
void ShowStandBy(UIRawImage& image, Sprite* standBy) {
    image.SetTexture(standBy ? standBy->texture.Get() : GlobalDefaultResources::TransparencyTexture());
}

}
