/*
 * Checks that images which load their picture by path show the last one requested and keep exact
 * reference counts on the assets. ImageContent writes two pictures and a text file, starts the
 * loader, and adds images whose path is set before they become active. Requests finish while the
 * loader runs, so the tests issue them, call Run, and then compare the name shown and the number
 * of holders. Three of the cases run for both ImageEx and RawImageEx, and the Shown overloads let
 * them share their checks.
 */
#include "ui/widgets/image/ImageEx.h"
#include "config/settings/GlobalDefaultResources.h"
#include "engine/scene/SceneText.h"
#include "Loader.h"
#include "ui/widgets/image/RawImageEx.h"

namespace morvane {

namespace {
struct ImageContent : Loader {
    ImageContent() {
        // Both pictures have the same pixels, so only the name that Shown returns tells them
        // apart.
        for (std::string name : {"Red", "Blue"}) {
            Write(Path(name), Image(8, 8, Color::Red).ToPng());
            Write(Path(name) + ".json", R"({"border": [2, 0, 2, 0]})");
        }
        Write("Assets/Texts/Note.txt", "no picture");
        Start(true);
    }
    static std::string Path(const std::string& name) { return "Assets/" + name + "/" + name + ".png"; }

    template<class T> T& Add(const std::string& texturePath = "") {
        // Added inactive, so that the path is already set when the object is activated.
        SceneObject& object = Scenes::Active().Add("image", false);
        T& image = object.Add<T>();
        image.texturePath = texturePath;
        object.SetActive(true);
        return image;
    }
    // Returns an image asset's reference count, or -1 if it is not loaded.
    int Holders(const std::string& name) {
        // The lookup must not count as a holder: the tests expect 1 while one image shows the
        // asset, and 0 after it lets go.
        Asset* asset = files->FindAndLoadAsset(Path(name), false, false, false);
        return asset->IsValid() ? asset->RefCnt() : -1;
    }
};

std::string Shown(const UIImage& image) { return image.GetSprite() ? image.GetSprite()->Name() : "-"; }
std::string Shown(const UIRawImage& image) { return image.GetTexture() ? image.GetTexture()->Name() : "-"; }
}

TEST_CASE_TEMPLATE("images by path: the last path requested is shown, and held once", T, ImageEx, RawImageEx) {
    ImageContent content;
    const std::string red = content.Path("Red"), blue = content.Path("Blue");
    for (bool isAsync : {false, true}) {
        T& image = content.Add<T>();
        CHECK(Shown(image) == "-");
        image.bAysncLoad = isAsync;
        CHECK(image.SetAssetByPath(red));
        CHECK(image.SetAssetByPath(red));
        // Nothing has loaded yet, in either mode, so the placeholder is shown.
        CHECK(Shown(image) == "Transparency");
        content.Run(3);
        CHECK(Shown(image) == "Red");
        CHECK(content.Holders("Red") == 1);
        CHECK(!image.SetAssetByPath(red)); // Already shown.

        image.SetAssetByPath(blue);
        image.SetAssetByPath(red); // Back, before blue has loaded.
        content.Run(3);
        CHECK(Shown(image) == "Red");
        CHECK(content.Holders("Red") == 1);

        // Blue is requested twice with red in between, so it must end with one holder, and the red
        // shown until now must lose its own.
        image.SetAssetByPath(blue);
        image.SetAssetByPath(red);
        image.SetAssetByPath(blue);
        content.Run(3);
        CHECK(Shown(image) == "Blue");
        CHECK(content.Holders("Blue") == 1);
        CHECK(content.Holders("Red") == 0);
        content.Run(590);
        // 0 and not -1: the asset has no holder but is still loaded.
        CHECK(content.Holders("Red") == 0);
        content.Run(20);
        // Otherwise this image would go on holding blue, and the next pass would count 2 holders.
        DestroyNow(&image.Owner());
    }
}

TEST_CASE_TEMPLATE("images by path: an empty path releases the asset", T, ImageEx, RawImageEx) {
    ImageContent content;
    static Sprite& standBy = Sprite::Make("StandBy", Texture2D::Make("StandBy", Image(2, 2)));
    T& image = content.Add<T>(content.Path("Red"));
    CHECK(Shown(image) == "Transparency");
    content.Run(3);
    CHECK(Shown(image) == "Red");
    CHECK(!image.SetAssetByPath("", &standBy));
    CHECK(Shown(image) == "StandBy");
    CHECK(content.Holders("Red") == 0);
    image.SetAssetByPath(""); // No asset is held, so the sprite is unchanged.
    CHECK(Shown(image) == "StandBy");

    image.SetAssetByPath("Assets/Texts/Note.txt", &standBy);
    content.Run(3);
    // The file exists but is no picture: ImageEx falls back to the given sprite, RawImageEx to no
    // texture. For a missing file both show the sprite.
    CHECK(Shown(image) == (std::is_same_v<T, ImageEx> ? "StandBy" : "-"));
    image.SetAssetByPath("Assets/Avatars/Missing.png", &standBy);
    content.Run(3);
    CHECK(Shown(image) == "StandBy");

    T& none = content.Add<T>("Assets/DatasRef/UI/Textures/default/ui_empty.png");
    CHECK(Shown(none) == "-");
}

TEST_CASE_TEMPLATE("images by path: a destroyed image holds no assets", T, ImageEx, RawImageEx) {
    ImageContent content;
    T& image = content.Add<T>(content.Path("Red"));
    content.Run(3);
    image.SetAssetByPath(content.Path("Blue"));
    // Red is shown and blue is still on its way, so destruction must drop the held asset and the
    // pending request alike.
    DestroyNow(&image.Owner());
    content.Run(3);
    CHECK(content.Holders("Red") == 0);
    CHECK(content.Holders("Blue") == 0);

    // This object is never activated, yet its request loads and holds blue, and destroying it must
    // still release that.
    T& neverShown = Scenes::Active().Add("hidden", false).template Add<T>();
    neverShown.SetAssetByPath(content.Path("Blue"));
    content.Run(3);
    CHECK(content.Holders("Blue") == 1);
    DestroyNow(&neverShown.Owner());
    content.Run(3);
    CHECK(content.Holders("Blue") == 0);
    // The Ref turns null once its object is gone, which a count of 0 would not show.
    Ref<EngineObject> blue = content.files->FindAndLoadAsset(content.Path("Blue"), false, false, false)->GetOrigin();
    content.Run(620);
    CHECK(!blue);
}

TEST_CASE("images by path: the asset survives an extra release by other code") {
    ImageContent content;
    ImageEx& image = content.Add<ImageEx>(content.Path("Red"));
    content.Run(3);
    Asset* asset = content.files->FindAndLoadAsset(content.Path("Red"), false, false, false);
    asset->Release(60);
    content.Run(620);
    CHECK(asset->RefCnt() == 1);
    CHECK(Shown(image) == "Red");
}

TEST_CASE("raw images: show a sprite's part of its texture between the borders") {
    SceneObject& object = Scenes::Active().Add("raw");
    auto& image = object.Add<UIRawImage>();
    static Sprite& sprite = Sprite::Make("Part", Texture2D::Make("Atlas", Image(16, 8)), {2, 1, 2, 1});
    // The part starts at x 8 of a 16 by 8 texture. The borders take 2 from each side and 1 from
    // top and bottom, which leaves x 10 to 14 and y 1 to 7, or 4 by 6 pixels.
    sprite.rect = {8, 0, 8, 8};
    RawImageEx::SetSprite(&image, nullptr, true);
    CHECK(!image.GetTexture());
    RawImageEx::SetSprite(&image, &sprite, true);
    CHECK(image.GetTexture() == sprite.texture.Get());
    CHECK(image.UVRect() == Rect{10 / 16.0f, 1 / 8.0f, 4 / 16.0f, 6 / 8.0f});
    CHECK(image.GetRect().Size() == Vector2{4, 6});
    Engine::ShutDown();
}

}
