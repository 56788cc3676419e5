/*
 * Builds bundles in memory with WriteBundle, opens them from files or streams, and checks what
 * their assets load as. The heroes bundle refers to assets of the common bundle by "asset:" paths,
 * so common has to be open before a hero is loaded if the references are to resolve. Engine::Step
 * drives what takes time: asynchronous requests, scene changes and the destruction that waits for
 * them. Failures are mostly observed through a captured log, since loading reports them there and
 * returns null.
 */
#include "engine/assets/Bundle.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace engine;

namespace {
// Has one field for each kind of reference under test. The type of the field decides what a path
// yields: Art/Face.png gives a sprite for face and a texture for picture, and a prefab path gives
// the object for prize but its Badge component for friend_.
class Badge : public Component {
    TYPE(Badge, Component)
public:
    Ref<Sprite> face;
    Ref<Texture> picture;
    Ref<Badge> friend_;
    Ref<SceneObject> prize;
    Ref<TextAsset> motto;
    FIELDS(face, picture, Named("friend", friend_), prize, motto)
};
REGISTER(Badge)

class Roster : public DataAsset {
    TYPE(Roster, DataAsset)
public:
    std::vector<Ref<SceneObject>> heroes;
    // Lets rosters refer to each other, from which the last test builds its long chains.
    std::vector<Ref<Roster>> others;
    FIELDS(heroes, others)
};
REGISTER(Roster)

std::string Picture() {
    Image image(3, 2, {10, 20, 30, 255});
    // Only this pixel differs from the rest, so a picture that was flipped or mirrored on the way
    // would fail the test that reads it back.
    image(2, 1) = {200, 0, 0, 255};
    return image.ToPng();
}

// An entry holds a path, the content and optional import settings in JSON. The prefab spells its
// motto path in lower case on purpose, as paths are matched regardless of case.
const std::vector<AssetFile> Common = {
    {"Art/Face.png", Picture(), R"({"filter": 0, "border": [1, 0, 0, 0], "pivot": [0, 0]})"},
    {"Art/Skin.mat", R"({"floats": {"_Alpha": 0.5}, "textures": {"_MainTex": "asset:Art/Face.png"}})", ""},
    {"Art/Motto.txt", "onward\n", ""},
    {"Art/Prize.prefab", R"({"name": "Prize", "components": [{"type": "Badge", "motto": "asset:art/motto.txt"}]})", ""},
};
// The badge sits on a child of the knight, so references below the root of a prefab are covered
// too.
const std::vector<AssetFile> Heroes = {
    {"Heroes/Knight.prefab", R"({"name": "Knight", "children": [{"name": "Badge", "components": [{"type": "Badge",
        "face": "asset:Art/Face.png", "picture": "asset:Art/Face.png", "friend": "asset:Art/Prize.prefab",
        "prize": "asset:Art/Prize.prefab"}]}]})",
        ""},
    {"Heroes/All.asset", R"({"type": "Roster", "heroes": ["asset:Heroes/Knight.prefab"]})", ""},
    {"Heroes/Hall.scene", R"([{"name": "Guest", "components": [{"type": "Badge", "face": "asset:Art/Face.png"}]}])",
        ""},
};

struct BundleFiles {
    // The members are constructed before this body runs, although they are declared below it, so
    // the folder exists by the time the bundles are written and log already captures.
    BundleFiles() {
        WriteFileOrThrow(folder / "common", WriteBundle("common", Common));
        WriteFileOrThrow(folder / "heroes", WriteBundle("heroes", Heroes));
    }
    Bundle* Open(const std::string& name) { return Bundle::Open(folder / name); }
    TempFolder folder;
    log::Capture log;
};

// An in-memory stream that records the largest read.
class TestStream : public Stream {
public:
    explicit TestStream(std::string bytes) : bytes(std::move(bytes)) {}
    int64_t Length() override { return static_cast<int64_t>(bytes.size()); }
    int64_t Position() const override { return position; }
    void Position(int64_t newPosition) override { position = newPosition; }
    size_t Read(std::span<uint8_t> buffer) override {
        // Counts the size asked for, not the bytes delivered, so a large request shows even if the
        // stream ends early.
        largest = std::max(largest, buffer.size());
        // Near the end, copy delivers fewer bytes than asked, and none exactly at the end. A
        // position beyond the end makes it throw std::out_of_range.
        size_t count = bytes.copy(reinterpret_cast<char*>(buffer.data()), buffer.size(), static_cast<size_t>(position));
        position += static_cast<int64_t>(count);
        return count;
    }
    std::string bytes;
    // Does not start at zero, so a reader that relies on the initial position instead of setting
    // it would begin at the wrong byte.
    int64_t position = 7;
    size_t largest = 0;
};
}

TEST_CASE("bundles: load every kind of asset and resolve references between them") {
    BundleFiles files;
    Bundle *common = files.Open("common"), *heroes = files.Open("heroes");
    REQUIRE(common);
    REQUIRE(heroes);
    // A backslash and different case must lead to the same asset as the path in the next check,
    // which returns the same object instead of loading a second one.
    auto* knight = As<SceneObject>(heroes->Load("heroes\\KNIGHT.prefab"));
    REQUIRE(knight);
    CHECK(heroes->Load("Heroes/Knight.prefab") == knight);
    auto* badge = knight->GetInChildren<Badge>(true);
    REQUIRE(badge);

    auto* texture = As<Texture2D>(common->Load("Art/Face.png"));
    REQUIRE(texture);
    CHECK(badge->picture == texture);
    // Without a type the PNG loads as a texture. Asked for as a Sprite, it gives a sprite that
    // shares that same texture object.
    CHECK(badge->face.Get() == common->Load("Art/Face.png", &Sprite::type));
    CHECK(badge->face->texture == texture);
    CHECK(badge->face->border.x == 1);
    CHECK(badge->face->pivot.x == 0);
    CHECK(texture->filter == TextureFilter::Point);
    CHECK(texture->image(2, 1).r == 200);
    CHECK(badge->prize.Get() == common->Load("Art/Prize.prefab"));
    CHECK(badge->friend_ == badge->prize->Get<Badge>());
    CHECK(badge->friend_->motto->text == "onward\n");

    auto* skin = As<Material>(common->Load("Art/Skin.mat"));
    REQUIRE(skin);
    CHECK(skin->properties.Get<float>(ShaderId("_Alpha")) == 0.5f);
    CHECK(skin->properties.Get<Ref<Texture>>(ShaderId("_MainTex")) == texture);

    auto* roster = As<Roster>(heroes->Load("Heroes/All.asset"));
    REQUIRE(roster);
    CHECK(roster->heroes[0].Get() == knight);
    CHECK(roster->Name() == "All");

    // A type that doesn't fit and a path from another bundle both give a plain null. Neither
    // counts as an error, so the log must still be empty below.
    CHECK(heroes->Load("Heroes/Knight.prefab", &Texture2D::type) == nullptr);
    CHECK(heroes->Load("Art/Face.png") == nullptr);
    CHECK(files.log.Text() == "");
}

TEST_CASE("bundles: closing destroys the objects at once or with the loaded scenes") {
    BundleFiles files;
    files.Open("common");
    Ref<Bundle> heroes = files.Open("heroes");
    CHECK(!files.Open("heroes"));
    CHECK(files.log.Has("bundle " + files.folder / "heroes: is open already"));

    Ref<EngineObject> knight = heroes->Load("Heroes/Knight.prefab");
    // The id is remembered because the object itself is about to be destroyed. A later load has to
    // create a new object with another id, not bring back the old one.
    int id = knight->InstanceId();
    heroes->Close(true);
    CHECK(!heroes);
    CHECK(!knight);

    heroes = files.Open("heroes");
    knight = heroes->Load("Heroes/Knight.prefab");
    CHECK(knight->InstanceId() != id);

    // With false the bundle closes but its objects live on. A frame alone doesn't end them; the
    // next change of scene does.
    heroes->Close(false);
    Engine::Step(0.1);
    CHECK(knight);
    Scenes::Define("empty", "[]");
    Scenes::Load("empty");
    Engine::Step(0.1);
    CHECK(!knight);
}

TEST_CASE("bundles: their scenes can be loaded while they are open") {
    BundleFiles files;
    Bundle* common = files.Open("common");
    CHECK(!Scenes::Load("Hall"));
    Bundle* heroes = files.Open("heroes");
    REQUIRE(Scenes::Load("Hall"));
    // The scene was requested while both bundles were open. Closing them removes its definition at
    // once, yet the pending load still completes in the next step, with the sprite and its texture
    // intact.
    heroes->Close(false);
    common->Close(false);
    CHECK(!Scenes::IsDefined("Hall"));
    Engine::Step(0.1);
    auto* guest = Scenes::Active().Find("Guest")->Get<Badge>();
    CHECK(guest->face->texture->Width() == 3);
}

TEST_CASE("bundles: a reference into a closed bundle stays null") {
    BundleFiles files;
    Bundle* heroes = files.Open("heroes");
    auto* knight = As<SceneObject>(heroes->Load("Heroes/Knight.prefab"));
    REQUIRE(knight);
    // The common bundle was not opened, so the knight itself loads but the path of the face leads
    // nowhere.
    CHECK(!knight->GetInChildren<Badge>(true)->face);
    CHECK(files.log.Has("no open bundle contains asset:Art/Face.png"));
}

TEST_CASE("bundles: Unload frees an asset unless another refers to it") {
    BundleFiles files;
    Bundle *common = files.Open("common"), *heroes = files.Open("heroes");
    Ref<EngineObject> motto = common->Load("Art/Motto.txt"), prize = common->Load("Art/Prize.prefab");
    common->Unload("Art/Motto.txt");
    common->Unload("Art/Prize.prefab");
    CHECK(motto); // the prize refers to it
    CHECK(prize); // prefabs are never unloaded

    Ref<EngineObject> face = common->Load("Art/Face.png");
    common->Unload("Art/Face.png");
    // With no object referring to it the texture goes at once, and the load that follows has to
    // bring it back.
    CHECK(!face);
    CHECK(common->Load("Art/Face.png"));

    // From here on the badge of the knight refers to both the sprite and its texture, so Unload
    // has to leave the picture usable.
    heroes->Load("Heroes/Knight.prefab");
    common->Unload("Art/Face.png");
    CHECK(common->Load("Art/Face.png", &Sprite::type));
}

TEST_CASE("bundles: streams are read in pieces, and requests complete in a later frame") {
    auto stream = std::make_shared<TestStream>(WriteBundle("common", Common));
    // A request now completes in the third step after it was made: the loop sees it unfinished
    // before each of the three steps.
    AsyncOperation::latency = 3;
    auto opening = Bundle::OpenAsync(stream, 16, "test");
    for (int frame = 1; frame <= 3; ++frame) {
        CHECK(!opening->isDone);
        Engine::Step(0.1);
    }
    REQUIRE(opening->isDone);
    auto* bundle = As<Bundle>(opening->result);
    REQUIRE(bundle);

    auto loading = bundle->LoadAsync("Art/Face.png", &Sprite::type), missing = bundle->LoadAsync("Art/None.png");
    for (int frame = 1; frame <= 3; ++frame) Engine::Step(0.1);
    CHECK(As<Sprite>(loading->result));
    CHECK(missing->isDone);
    CHECK(missing->error != "");
    // Equality shows that the piece size of 16 given to OpenAsync was used in full and not
    // exceeded, while opening or while loading.
    CHECK(stream->largest == 16);

    auto late = bundle->LoadAsync("Art/Motto.txt");
    // Closes the bundle before the request is due. The operation must then finish with an error
    // instead of touching the closed bundle.
    bundle->Close(true);
    for (int frame = 1; frame <= 3; ++frame) Engine::Step(0.1);
    CHECK(late->error != "");
}

TEST_CASE("bundles: every truncation and bit flip is detected") {
    log::Capture log;
    const std::vector<AssetFile> few = {{"a.txt", "some text", ""}, {"b.prefab", R"({"name": "b"})", "{}"}};
    const std::string sound = WriteBundle("few", few);
    auto isWhole = [&](const std::string& bytes) {
        log.Clear();
        Ref<Bundle> bundle = Bundle::Open(std::make_shared<TestStream>(bytes), 1000, "test");
        // Loads both assets as well, since damage inside an asset need not show when the bundle is
        // opened.
        bool isWhole = bundle && bundle->Load("a.txt") && bundle->Load("b.prefab");
        // Closes the bundle so that the next call can open one of the same name.
        if (bundle) bundle->Close(true);
        Engine::Step(0);
        return isWhole;
    };
    CHECK(isWhole(sound));
    for (size_t size = 0; size < sound.size(); ++size) {
        CAPTURE(size);
        CHECK(!isWhole(sound.substr(0, size)));
        CHECK(log.Text() != "");
        std::string damaged = sound;
        // Flips one bit in each byte and moves on by one bit position every time: at offset 10 it
        // is 1 << 2, the third bit.
        damaged[size] ^= 1 << size % 8;
        CHECK(!isWhole(damaged));
        CHECK(log.Text() != "");
    }
    // Surplus bytes at the end must be refused just like missing ones.
    CHECK(!isWhole(sound + "x"));
    CHECK(!Bundle::Open("/nowhere/few"));
    CHECK(!Bundle::Open("/"));
}

TEST_CASE("bundles: unreadable assets are logged and load as null") {
    log::Capture log;
    // Every asset up to e.mat fails for a reason of its own: no image, broken import settings, an
    // unknown component, a reference without the "asset:" prefix, and a text where a texture
    // belongs. The empty f.txt is valid, and the last two prefabs refer to each other.
    const std::vector<AssetFile> bad = {
        {"a.png", "no picture", ""},
        {"b.png", Picture(), "{nonsense"},
        {"c.prefab", R"({"name": "c", "components": [{"type": "NoSuchClass"}]})", ""},
        {"d.asset", R"({"type": "Roster", "heroes": ["c.prefab"]})", ""},
        {"e.mat", R"({"textures": {"_MainTex": "asset:f.txt"}})", ""},
        {"f.txt", "", ""},
        {"g.prefab", R"({"name": "g", "components": [{"type": "Badge", "prize": "asset:h.prefab"}]})", ""},
        {"h.prefab", R"({"name": "h", "components": [{"type": "Badge", "prize": "asset:g.prefab"}]})", ""},
    };
    Bundle* bundle = Bundle::Open(std::make_shared<TestStream>(WriteBundle("bad", bad)), 1000, "test");
    REQUIRE(bundle);
    for (auto* path : {"a.png", "b.png", "c.prefab", "d.asset", "e.mat"}) {
        CAPTURE(path);
        log.Clear();
        CHECK(!bundle->Load(path));
        CHECK(log.Has(std::string("error: bundle 'bad': ") + path + ": "));
    }
    CHECK(bundle->Load("f.txt"));
    log.Clear();
    // Loading g loads h, which asks for g again while g is still unfinished. Only that inner
    // reference is given up and logged.
    CHECK(bundle->Load("g.prefab")); // the cyclic reference stays null
    CHECK(log.Has("asset:g.prefab"));
}

TEST_CASE("bundles: long chains of references neither explode nor overflow the stack") {
    // Asset i names asset i + 1 twice, and the last one names an asset that isn't in the bundle.
    // The ending closes the JSON and may add a faulty entry before that.
    auto openChain = [](int length, const std::string& ending) {
        std::vector<AssetFile> files;
        for (int i = 0; i < length; ++i) {
            const std::string next = "\"asset:" + std::to_string(i + 1) + ".asset\"";
            const std::string text = R"({"type": "Roster", "others": [)" + next + ", " + next + ending;
            files.push_back({std::to_string(i) + ".asset", text, ""});
        }
        return Bundle::Open(std::make_shared<TestStream>(WriteBundle("chain", files)), 1000, "test");
    };
    log::Capture log;

    // Each asset refers to the next one twice, and then turns out to be broken.
    Bundle* bundle = openChain(40, R"(, "no reference"]})");
    // If failures were not remembered, every level would try the next one twice, which makes 2^39
    // attempts at 39.asset.
    CHECK(!bundle->Load("0.asset"));
    CHECK(log.Has("39.asset: "));
    bundle->Close(true);

    // The chain is longer than the loader is willing to nest. It must cut the chain with a message
    // and still deliver the first asset.
    bundle = openChain(500, "]}");
    CHECK(bundle->Load("0.asset"));
    CHECK(log.Has("nested too deeply"));
}
