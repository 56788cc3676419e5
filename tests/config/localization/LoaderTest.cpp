/*
 * Checks that DynamicLoader and the localized components load images and instances over several
 * frames, show only what was last asked for, and give back each hold on an asset. LoaderContent
 * writes pictures, prefabs and language tables before it starts the game; a test then requests
 * something, runs a few frames and compares the picture shown, the parent's children and the
 * reference counts. Many cases interrupt a load halfway, by a newer request, a pooled image used
 * again, or the end of the image, the parent or the loader itself. The last tests cover widget
 * lookup, spawned prefabs and shared textures.
 */
#include "config/localization/ADyanmicLoader.h"
#include "config/localization/DynamicSpawn.h"
#include "config/localization/InstanceAbleHandler.h"
#include "config/localization/LocalizationGameObject.h"
#include "config/localization/LocalizationImage.h"
#include "config/settings/TextureCliperAssets.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Random.h"
#include "engine/ui/text/UIText.h"
#include "TextContent.h"
#include "ui/widgets/image/ImageEx.h"
#include "ui/widgets/image/RawImageEx.h"

namespace morvane {

using enum SystemLanguage;

namespace {
class Closer : public Component {
    TYPE(Closer, Component)
public:
    // Must be set before a Closer is enabled, as calling an empty std::function throws.
    static inline std::function<void(Closer&)> onEnable;
    void OnEnable() override { onEnable(*this); }
};
REGISTER(Closer)

struct LoaderContent : TextContent {
    LoaderContent() {
        for (std::string name : {"Red", "Blue"}) {
            Write(Path(name), Image(4, 4).ToPng());
            // The authored position is deliberately not zero, so a test can see that the loader
            // resets it when an instance fills its parent.
            Write(Prefab(name),
                R"({"name": ")" + name + R"(", "position": [1, 2, 3], "components": [{"type": "UIRect"}]})");
        }
        for (std::string name : {"UIImage", "SpriteRenderer", "ImageEx", "UIRawImage", "RawImageEx"}) {
            const bool isRaw = name.find("Raw") != name.npos;
            // These cells are authored with the red picture, and the raw ones also with half a UV
            // rectangle, so a reused cell can be checked for both.
            Write(Prefab(name),
                R"({"name": "Cell", "components": [{"type": ")" + name +
                    (isRaw ? R"(", "uvRect": [0, 0, 0.5, 1], "texture)" : R"(", "sprite)") + R"(": "asset:)" +
                    Path("Red") + R"("}]})");
        }
        Write("Assets/Closer.prefab", R"({"name": "Closer", "active": false, "components": [{"type": "Closer"}]})");
        // Both languages use the ids 5 for a picture and 6 for a prefab, so a change of language
        // changes the result without a change of id.
        WriteLanguage("language_English", "5," + Path("Red") + "\n6," + Prefab("Red") + "\n");
        WriteLanguage("language_German", "5," + Path("Blue") + "\n6," + Prefab("Blue") + "\n");
        StartGame();
        parent = &UIRect::Of(Scenes::Active().Add("parent"));
    }
    static std::string Path(const std::string& name) { return "Assets/" + name + "/" + name + ".png"; }
    static std::string Prefab(const std::string& name) { return "Assets/" + name + "/" + name + ".prefab"; }

    template<class T> T& Add() { return Scenes::Active().Add("target").Add<T>(); }
    int Holders(const std::string& name) {
        // An asset that is not valid counts as -1, so a check for 0 holds only if the asset is
        // there and nobody holds it.
        Asset* asset = files->FindAndLoadAsset(Path(name), false, false, false);
        return asset->IsValid() ? asset->RefCnt() : -1;
    }
    std::string Children() {
        std::string names;
        for (SceneObject* child : parent->Owner().Children()) names += child->Name() + " ";
        return names;
    }
    UIRect* parent = nullptr;
};

std::string Shown(const UIRawImage& image) { return image.GetTexture() ? image.GetTexture()->Name() : "-"; }
// Without the constraint a RawImageEx would choose this template, an exact match, over the
// overload for its base class UIRawImage, and would be asked for a sprite instead of a texture.
template<class T>
    requires(!std::derived_from<T, UIRawImage>)
std::string Shown(const T& image) { return image.GetSprite() ? image.GetSprite()->Name() : "-"; }
}

TEST_CASE_TEMPLATE("loader: the last image requested is shown, and held once", T, UIImage, UIRawImage, SpriteRenderer) {
    LoaderContent content;
    T& target = content.Add<T>();
    const std::string red = content.Path("Red"), blue = content.Path("Blue");
    {
        DynamicLoader loader;
        AssetOperiaon* request = loader.LoadObjectAsset(&target, red);
        CHECK(request);
        // Asking again while the load is under way joins the pending request instead of starting a
        // second one.
        CHECK(loader.LoadObjectAsset(&target, red) == request);
        CHECK(Shown(target) == "Transparency");
        content.Run(3);
        CHECK(Shown(target) == "Red");
        CHECK(content.Holders("Red") == 1);
        loader.LoadObjectAsset(&target, red); // The same path again.
        content.Run(3);
        CHECK(content.Holders("Red") == 1);

        // All three requests are made before a frame runs, so the first blue and the red are
        // overtaken. The red shown until now must lose its holder as well.
        for (auto& path : {blue, red, blue}) loader.LoadObjectAsset(&target, path);
        content.Run(3);
        CHECK(Shown(target) == "Blue");
        CHECK(content.Holders("Red") == 0);
        loader.LoadObjectAsset(&target, red);
        CHECK(!loader.LoadObjectAsset(&target, ""));
        loader.LoadObjectAsset(&target, blue);
        content.Run(3);
        CHECK(Shown(target) == "Blue");
        CHECK(content.Holders("Blue") == 1);

        // A failed load does not keep the old picture: the target turns transparent and blue is
        // released.
        loader.LoadObjectAsset(&target, "Assets/Nowhere.png");
        content.Run(3);
        CHECK(Shown(target) == "Transparency");
        CHECK(content.Holders("Blue") == 0);
        loader.LoadObjectAsset(&target, red, false, true);
        content.Run(3);
        // The loader ends with red on show and blue still on its way. Its end must take red off
        // the target, and blue, arriving in the frames after that, must not stay held.
        loader.LoadObjectAsset(&target, blue);
    }
    CHECK(Shown(target) == "Transparency");
    CHECK(content.Holders("Red") == 0);
    content.Run(3);
    CHECK(content.Holders("Blue") == 0);
}

TEST_CASE("loader: an image can be filled before its object is first shown") {
    LoaderContent content;
    SceneObject& object = Scenes::Active().Add("target", false);
    const UIImage& image = object.Add<UIImage>();
    DynamicLoader loader;
    // The image has never been enabled at this point; switching the object on must not undo the
    // request.
    loader.LoadObjectAsset(object.Get<UIImage>(), content.Path("Red"), false, true);
    object.SetActive(true);
    content.Run(3);
    CHECK(Shown(image) == "Red");
}

TEST_CASE_TEMPLATE("loader: each use of a pooled image begins with its authored picture, and is left alone by the last",
    T, UIImage, UIRawImage, SpriteRenderer, ImageEx, RawImageEx) {
    LoaderContent content;
    const std::string cell = content.Prefab(T::type.name);
    const std::string blue = content.Path("Blue");
    DynamicLoader cells;
    auto spawn = [&] {
        // Returns the current cell to its pool, if there is one, so that the load below gets the
        // same object back. The tests rely on this by comparing pointers.
        cells.RemoveInstanced(cell);
        cells.LoadInstance(cell, content.parent);
        content.Run(5);
        T* image = content.parent->Owner().GetInChildren<T>();
        REQUIRE(image);
        return image;
    };
    auto isAuthored = [](const T& image) {
        if constexpr (std::derived_from<T, UIRawImage>) CHECK(image.UVRect() == Rect{0, 0, 0.5f, 1});
        return Shown(image) == "Red";
    };

    T* image = spawn();
    // Covers both moments at which a cell can be reused: with the old panel's blue already shown,
    // and with it still loading. In both, the new use starts with the authored red, and clearing
    // the old panel's loader later must not disturb it.
    for (const bool hasArrived : {true, false}) {
        CAPTURE(hasArrived);
        DynamicLoader lastPanel;
        lastPanel.LoadObjectAsset(image, blue, false, true);
        if (hasArrived) content.Run(3);
        CHECK(Shown(*image) == (hasArrived ? "Blue" : "Transparency"));
        CHECK(spawn() == image);
        CHECK(isAuthored(*image));
        lastPanel.ClearLoaded();
        CHECK(isAuthored(*image));
    }

    DynamicLoader samePanel;
    samePanel.LoadObjectAsset(image, blue, false, true);
    cells.RemoveInstanced(cell);
    // Same loader, same image and same path, but a new use of the cell. The request from the
    // previous use must not pass for this one, so the image is transparent first and receives blue
    // a few frames later.
    samePanel.LoadObjectAsset(spawn(), blue, false, true);
    CHECK(Shown(*image) == "Transparency");
    content.Run(3);
    CHECK(Shown(*image) == "Blue");
}

TEST_CASE("loader: releases the assets of destroyed images") {
    LoaderContent content;
    UIImage &first = content.Add<UIImage>(), &second = content.Add<UIImage>();
    DynamicLoader loader;
    loader.LoadObjectAsset(&first, content.Path("Red"));
    content.Run(3);
    loader.LoadObjectAsset(&second, content.Path("Blue"));
    // The first image already shows its picture, while the second is still waiting for one. An
    // asset that arrives for a destroyed image has to be let go, without ClearLoaded being called.
    DestroyNow(&first.Owner());
    DestroyNow(&second.Owner());
    content.Run(3);
    CHECK(content.Holders("Blue") == 0);
    loader.ClearLoaded();
    CHECK(content.Holders("Red") == 0);

    ImageEx& own = content.Add<ImageEx>(); // An ImageEx loads its own asset.
    loader.LoadObjectAsset(&own, content.Path("Red"));
    // Leaves the image alone, even though its picture has not arrived yet, because the loader
    // holds nothing for it.
    loader.ClearLoaded();
    content.Run(3);
    CHECK(Shown(own) == "Red");
    CHECK(!loader.LoadObjectAsset(nullptr, content.Path("Red")));
}

TEST_CASE("loader: instances fill their parent, and are found and removed") {
    LoaderContent content;
    DynamicLoader loader;
    const std::string red = content.Prefab("Red"), blue = content.Prefab("Blue");
    std::vector<Ref<AInstanceAble>> spawned;
    int missing = 0;
    auto note = [&](InstanceOperiaon& request) {
        if (request.pPoolAble) spawned.push_back(request.pPoolAble);
        else ++missing;
    };
    auto load = [&](const std::string& file, IUserData* userPtr = nullptr) {
        loader.LoadInstance(file, content.parent, true, {&content, [&](InstanceOperiaon& r) { note(r); }}, userPtr);
    };
    for (auto& file : {red, blue, red}) load(file);
    // The parent serves here as a user pointer too, a key by which this one instance can be found
    // and removed later.
    load(red, content.parent);
    load("Assets/Nowhere.prefab");
    CHECK(loader.IsInstanced(red));
    // A pending request counts as instanced, even for a file that does not exist; the entry goes
    // once the load has failed.
    CHECK(loader.IsInstanced("Assets/Nowhere.prefab"));
    CHECK(loader.IsInstanced(content.parent));
    content.Run(5);
    CHECK(content.Children() == "Red Blue Red Red ");
    REQUIRE(spawned.size() == 4);
    CHECK(missing == 1);
    CHECK(!loader.IsInstanced("Assets/Nowhere.prefab"));
    auto* rect = As<UIRect>(spawned[0]->GetTransorm());
    REQUIRE(rect);
    CHECK(rect->Size() == content.parent->Size());
    CHECK(rect->LocalPosition() == Vector3());

    loader.RemoveInstanced(content.parent);
    CHECK(content.Children() == "Red Blue Red ");
    spawned[0]->Destroy(); // Not through the loader.
    // The other red instance, loaded third, is still there, so the file still counts.
    CHECK(loader.IsInstanced(red));
    loader.RemoveInstanced(red);
    CHECK(!loader.IsInstanced(red));
    load(red);
    load(red);
    loader.RemoveInstanced(red, 0); // Before they have spawned.
    content.Run(5);
    CHECK(content.Children() == "Blue ");

    SceneObject& prefab = SceneObject::NewPrefab("Template");
    loader.LoadInstance(&prefab, content.parent);
    CHECK(loader.IsInstanced(&prefab));
    loader.RemoveInstanced(""); // An empty name matches nothing.
    CHECK(loader.IsInstanced(&prefab));
    content.Run(3);
    // Loads by localization id: 6 stands for the red prefab in English.
    loader.LoadInstance(6, content.parent);
    content.Run(3);
    CHECK(content.Children() == "Blue Template Red ");
    CHECK(!loader.LoadInstance(red, nullptr));
    loader.ClearLoaded();
    CHECK(content.Children() == "");
    CHECK(FileSystemUtil::StatsInstanceCount(red) == 0);
    content.files->Shutdown();
    DestroyNow(&prefab);
}

TEST_CASE("loader: an instance may end itself, its parent or its loader when it is enabled") {
    // Each case closes something from inside OnEnable, while the loader is still busy spawning.
    // The callback must then report no instance instead of handing out a dead one. If the loader
    // itself is gone, the callback is not called at all.
    const struct {
        const char* name;
        std::function<void(Closer&, std::unique_ptr<DynamicLoader>&)> close;
        const char* heard;
    } cases[] = {
        {"nothing", [](Closer&, auto&) {}, "enabled, spawned "},
        {"itself at once", [](Closer& self, auto&) { DestroyNow(&self.Owner()); }, "enabled, none "},
        {"itself, to its pool", [](Closer& self, auto&) { self.Owner().Get<AInstanceAble>()->RecyleDestroy(2); },
            "enabled, none "},
        {"its parent", [](Closer& self, auto&) { DestroyNow(&self.GetTransform().Parent()->Owner()); },
            "enabled, none "},
        {"all that was loaded", [](Closer&, auto& loader) { loader->ClearLoaded(); }, "enabled, none "},
        {"its loader", [](Closer&, auto& loader) { loader = nullptr; }, "enabled, "},
    };
    for (auto& test : cases) {
        CAPTURE(test.name);
        LoaderContent content;
        auto loader = std::make_unique<DynamicLoader>();
        std::string heard;
        Closer::onEnable = [&](Closer& self) {
            heard += "enabled, ";
            test.close(self, loader);
        };
        loader->LoadInstance("Assets/Closer.prefab", &Scenes::Active().Add("parent").GetTransform(), true,
            {&content, [&](InstanceOperiaon& request) { heard += request.pPoolAble ? "spawned " : "none "; }});
        content.Run(5);
        CHECK(heard == test.heard);
        // Ends the loader while heard still exists. Locals are destroyed in reverse order, so
        // heard would otherwise go first, and a callback made by the ending loader would write to
        // a destroyed string.
        loader = nullptr;
    }
}

TEST_CASE("loader: listeners of the file system may load with it") {
    // Starts another load from inside the file system's own notifications, so the loader is
    // entered again while it is still loading, grabbing or releasing.
    struct Reloader : Tracked, IFileSystemCallBack {
        std::function<void()> load;
        void OnAssetCallback(Asset*) override { load(); }
        void OnAssetGrab(Asset*) override { load(); }
        void OnAssetRelease(Asset*) override { load(); }
        void OnAssetDispose(Asset*) override { load(); }
    };

    LoaderContent content;
    std::vector<UIImage*> images;
    for (int i = 0; i < 6; ++i) images.push_back(&content.Add<UIImage>());
    engine::Random random;
    Reloader reloader;
    DynamicLoader loader;
    const std::string paths[] = {content.Path("Red"), content.Path("Blue"), ""};
    // Range has to leave out its upper bound, since 6 and 3 are one past the last index. The order
    // of loads is random, so the test checks only that no holds remain at the end.
    reloader.load = [&] { loader.LoadObjectAsset(images[random.Range(0, 6)], paths[random.Range(0, 3)]); };

    content.files->RegisterCallback(&reloader);
    for (int i = 0; i < 300; ++i) {
        reloader.load();
        content.Run(1);
    }
    // The callback is still registered, so releases made here can trigger new loads during the
    // clearing. Those must not leave anything held either.
    loader.ClearLoaded();
    content.files->UnRegisterCallback(&reloader);
    content.Run(3);
    CHECK(content.Holders("Red") == 0);
    CHECK(content.Holders("Blue") == 0);
}

TEST_CASE("localized images and instances follow the language") {
    LoaderContent content;
    content.parent->Owner().SetActive(false);
    SceneObject& object = content.parent->Owner();
    auto& image = object.Add<UIImage>();
    auto& localized = object.Add<LocalizationImage>();
    auto& logo = object.Add<LocalizationGameObject>();
    localized.ID = 5;
    logo.ID = 6;
    logo.Scale = {2, 2, 2};
    logo.Pos = {7, 8, 0};
    CHECK(localized.IsEmpty());
    object.SetActive(true);
    content.Run(5);
    CHECK(!localized.IsEmpty());
    CHECK(Shown(image) == "Red");
    CHECK(content.Children() == "Red ");
    CHECK(object.Children()[0]->GetTransform().LocalScale() == logo.Scale);
    CHECK(object.Children()[0]->GetTransform().LocalPosition() == logo.Pos);

    // No frame runs between the changes, so loads for the overtaken languages are still pending;
    // exactly one blue instance may remain.
    for (SystemLanguage language : {German, English, German}) ALocalizationManager::SetLanguage(language);
    content.Run(5);
    CHECK(Shown(image) == "Blue");
    CHECK(content.Children() == "Blue ");

    // Switching the object off releases the picture at once, and switching it on loads it anew.
    object.SetActive(false);
    CHECK(Shown(image) == "Transparency");
    CHECK(content.Holders("Blue") == 0);
    object.SetActive(true);
    content.Run(5);
    CHECK(Shown(image) == "Blue");
    CHECK(content.Children() == "Blue ");
    DestroyNow(&object);
    CHECK(content.Holders("Blue") == 0);
    CHECK(FileSystemUtil::StatsInstanceCount(content.Prefab("Blue")) == 0);
}

TEST_CASE("named widgets: an exact class match wins over a derived class") {
    SceneObject& object = Scenes::Active().Add("panel");
    auto& handler = object.Add<InstanceAbleHandler>();
    SceneObject& part = object.AddChild("icon");
    auto& special = part.Add<ImageEx>();
    auto& plain = part.Add<UIImage>();
    auto& title = object.Add<UIText>();
    handler.Widgets = {{&special, ""}, {&plain, ""}, {&title, "title"}, {nullptr, "none"}};
    CHECK(handler.GetWidget<UIImage>("icon") == &plain);
    CHECK(handler.GetWidget<ImageEx>("icon") == &special);
    // Neither widget is exactly a Graphic, so the first entry that derives from it is returned.
    // For UIImage the exact class wins, although the ImageEx comes earlier in the list.
    CHECK(handler.GetWidget<Graphic>("icon") == &special);
    CHECK(handler.GetWidget<UIText>("title") == &title);
    // Three ways to find nothing: the icon has no text, the title is listed under its own name and
    // not under its object's name, and the last entry has no component.
    for (const char* name : {"icon", "panel", "none"}) CHECK(!handler.GetWidget<UIText>(name));
    Engine::ShutDown();
}

TEST_CASE("dynamic spawn: instances live as long as their spawner") {
    SceneObject& prefab = SceneObject::NewPrefab("Lamp");
    SceneObject& object = Scenes::Active().Add("spawner", false);
    // The null entry is skipped, and a prefab listed twice is spawned twice.
    object.Add<DynamicSpawn>().Prefabs = {&prefab, nullptr, &prefab};
    object.SetActive(true);
    auto count = [] {
        return std::ranges::count_if(Scenes::Active().Roots(), [](auto* root) { return root->Name() == "Lamp"; });
    };
    CHECK(count() == 2);
    // The lamps are roots of the scene and not children of the spawner, so they do not go with its
    // object by themselves; the spawner has to remove them.
    DestroyNow(&object);
    Engine::Step(0.1);
    CHECK(count() == 0);
    DestroyNow(&prefab);
}

TEST_CASE("a localized raw image follows the language") {
    LoaderContent content;
    SceneObject& object = content.parent->Owner().AddChild("banner", false);
    auto& image = object.Add<UIRawImage>();
    auto& localized = object.Add<LocalizationRawImage>();
    localized.ID = 5;
    CHECK(localized.IsEmpty());

    object.SetActive(true);
    content.Run(5);
    CHECK_FALSE(localized.IsEmpty());
    CHECK(Shown(image) == "Red");

    ALocalizationManager::SetLanguage(German);
    content.Run(5);
    CHECK(Shown(image) == "Blue");
}

TEST_CASE("texture clips: only the last user of a group releases its texture") {
    LoaderContent content;
    TextureCliperAssets::ClipGroup group;
    group.m_pAssetRef = content.files->FindAndLoadAsset(content.Path("Red"), false, true, false);
    REQUIRE(group.m_pAssetRef);
    // The asset gets a single hold for the whole group. The users counted by group.Grab share it,
    // so the asset's count is still 1 after the first of them leaves.
    group.m_pAssetRef->Grab();
    group.Grab();
    group.Grab();

    group.Release();
    CHECK(group.m_pAssetRef->RefCnt() == 1);
    // The last release clears the group's own reference, so a copy is needed to read the count
    // afterwards. The copy does not add to RefCnt.
    const Ref<Asset> texture = group.m_pAssetRef;
    group.Release();
    CHECK(texture->RefCnt() == 0);
    CHECK_FALSE(group.m_pAssetRef);
}

}
