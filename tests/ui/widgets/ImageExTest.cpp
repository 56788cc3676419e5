#include "ui/widgets/image/ImageEx.h"
#include "config/settings/GlobalDefaultResources.h"
#include "engine/scene/SceneText.h"
#include "ui/widgets/image/RawImageEx.h"

#include "Loader.h"

namespace morvane {

namespace {
struct Pictures : Loader {
    Pictures() {
        for (std::string name : {"Red", "Blue"}) {
            Write(Path(name), Image(8, 8, Color::Red).ToPng());
            Write(Path(name) + ".json", R"({"border": [2, 0, 2, 0]})");
        }
        Write("Assets/Texts/Note.txt", "no picture");
        Start(true);
    }
    static std::string Path(const std::string& name) { return "Assets/" + name + "/" + name + ".png"; }

    template<class T> T& Add(const std::string& texturePath = "") {
        SceneObject& object = Scenes::Active().Add("image", false);
        T& image = object.Add<T>();
        image.texturePath = texturePath;
        object.SetActive(true);
        return image;
    }
    // Holders of a picture; -1 if it is not loaded.
    int Holders(const std::string& name) {
        Asset* asset = files->FindAndLoadAsset(Path(name), false, false, false);
        return asset->IsValid() ? asset->RefCnt() : -1;
    }
};

std::string Shown(const UIImage& image) { return image.GetSprite() ? image.GetSprite()->Name() : "-"; }
std::string Shown(const UIRawImage& image) { return image.GetTexture() ? image.GetTexture()->Name() : "-"; }
}

TEST_CASE_TEMPLATE("images by path: the last one asked for shows, and is held once", T, ImageEx, RawImageEx) {
    Pictures pictures;
    const std::string red = pictures.Path("Red"), blue = pictures.Path("Blue");
    for (bool isAsync : {false, true}) {
        T& image = pictures.Add<T>();
        CHECK(Shown(image) == "-");
        image.bAysncLoad = isAsync;
        CHECK(image.SetAssetByPath(red));
        CHECK(image.SetAssetByPath(red));
        CHECK(Shown(image) == "Transparency");
        pictures.Run(3);
        CHECK(Shown(image) == "Red");
        CHECK(pictures.Holders("Red") == 1);
        CHECK(!image.SetAssetByPath(red)); // is there already

        image.SetAssetByPath(blue);
        image.SetAssetByPath(red);
        image.SetAssetByPath(blue);
        pictures.Run(3);
        CHECK(Shown(image) == "Blue");
        CHECK(pictures.Holders("Blue") == 1);
        CHECK(pictures.Holders("Red") == 0);
        pictures.Run(590);
        CHECK(pictures.Holders("Red") == 0);
        pictures.Run(20);
        DestroyNow(&image.Owner());
    }
}

TEST_CASE_TEMPLATE("images by path: without one, what was loaded goes", T, ImageEx, RawImageEx) {
    Pictures pictures;
    static Sprite& standBy = Sprite::Make("StandBy", Texture2D::Make("StandBy", Image(2, 2)));
    T& image = pictures.Add<T>(pictures.Path("Red"));
    CHECK(Shown(image) == "Transparency");
    pictures.Run(3);
    CHECK(Shown(image) == "Red");
    CHECK(!image.SetAssetByPath("", &standBy));
    CHECK(Shown(image) == "StandBy");
    CHECK(pictures.Holders("Red") == 0);
    image.SetAssetByPath(""); // it shows nothing of its own: the picture stays
    CHECK(Shown(image) == "StandBy");

    image.SetAssetByPath("Assets/Texts/Note.txt", &standBy);
    pictures.Run(3);
    CHECK(Shown(image) == (std::is_same_v<T, ImageEx> ? "StandBy" : "-"));

    T& none = pictures.Add<T>("Assets/DatasRef/UI/Textures/default/ui_empty.png");
    CHECK(Shown(none) == "-");
}

TEST_CASE_TEMPLATE("images by path: one that is gone holds nothing", T, ImageEx, RawImageEx) {
    Pictures pictures;
    T& image = pictures.Add<T>(pictures.Path("Red"));
    pictures.Run(3);
    image.SetAssetByPath(pictures.Path("Blue"));
    DestroyNow(&image.Owner());
    pictures.Run(3);
    CHECK(pictures.Holders("Red") == 0);
    CHECK(pictures.Holders("Blue") == 0);
    Ref<EngineObject> blue = pictures.files->FindAndLoadAsset(pictures.Path("Blue"), false, false, false)->GetOrigin();
    pictures.Run(620);
    CHECK(!blue);
}

TEST_CASE("images by path: others may have given back too much") {
    Pictures pictures;
    ImageEx& image = pictures.Add<ImageEx>(pictures.Path("Red"));
    pictures.Run(3);
    Asset* asset = pictures.files->FindAndLoadAsset(pictures.Path("Red"), false, false, false);
    asset->Release(60);
    pictures.Run(620);
    CHECK(asset->RefCnt() == 1);
    CHECK(Shown(image) == "Red");
}

TEST_CASE("raw images: show a sprite's part of its texture between the borders") {
    SceneObject& object = Scenes::Active().Add("raw");
    auto& image = object.Add<UIRawImage>();
    static Sprite& sprite = Sprite::Make("Part", Texture2D::Make("Atlas", Image(16, 8)), {2, 1, 2, 1});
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
