/*
 * Follows requests, assets, scenes and bundles from the queue to unloading. A request is queued,
 * served by the passes that Run or Update drive, and answered through a callback; an asset then
 * lives by its grabs and releases, and a bundle by the assets that use it. Answers joins the
 * callbacks into one string, so a single comparison checks their order, results and number. Time
 * is simulated: Run advances a number of frames, a tenth of a second each unless told otherwise.
 * Latency and clock are global, so the cases that change them put them back.
 */
#include "Loader.h"

#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

namespace morvane {

namespace {
// Records the callbacks and the text they received: "a=text b=- ".
struct Answers : Tracked {
    std::string text;
    // Runs after the answer is noted, so a case can grab, release or move the clock inside the
    // callback without losing the record.
    std::function<void(AssetOperiaon&)> also;

    void Note(AssetOperiaon& request) {
        auto* asset = request.GetOrigin<TextAsset>();
        text += request.userData.GetOr<std::array<char, 2>>({'?', 0})[0] + ("=" + (asset ? asset->text : "-") + " ");
        if (also) also(request);
    }
    AssetOperiaon* Ask(const std::string& path, char name, bool isAsync = false) {
        auto* request =
            (isAsync ? FileSystemUtil::AsyncReadFile : FileSystemUtil::ReadFile)(path, {this, &Answers::Note});
        // The name is set after the request was made, which works because callbacks wait for a
        // later pass. A request without a name is recorded as '?', and an empty path gives no
        // request at all.
        if (request) request->userData = std::array<char, 2>{name, 0};
        return request;
    }
};

struct SmallContent : Loader {
    explicit SmallContent(bool isPacked = true) {
        Write("Assets/Texts/One.txt", "one");
        Write("Assets/Texts/Two.txt", "two");
        Write("Assets/Scenes/Hall.scene", R"([{"name": "Throne"}])");
        Image picture(2, 2, {255, 0, 0, 255});
        Write("Assets/Art/Face.png", picture.ToPng());
        Start(isPacked);
    }
    AssetBundleInfo& Bundle(const std::string& name) { return *files->TryGetAssetInfo(name, true); }
};
}

TEST_CASE("requests: call back in order and never inside the call and are reused") {
    SmallContent content;
    Answers answers;
    Ref<AssetOperiaon> first = answers.Ask("Assets/Texts/One.txt", 'a');
    answers.Ask("Assets/Texts/Two.txt", 'b', true);
    answers.Ask("Assets/Texts/One.txt", 'c');
    answers.Ask("Assets/Texts/None.txt", 'd');
    answers.Ask("Assets/Nowhere/One.txt", 'e');
    CHECK(answers.Ask("", 'f') == nullptr);
    CHECK(FileSystemUtil::IsInLoadQueue("Assets/Texts/Two.txt"));
    CHECK(answers.text == "");
    Asset* asset = nullptr;
    answers.also = [&](AssetOperiaon& request) {
        if (request.isValid() && !asset) asset = request.pAsset.Get();
        CHECK(request.isDone());
    };
    content.Run(10);
    // e comes first, as its folder has no bundle. a and c ask for the same file and are answered
    // one after the other, ahead of the asynchronous b, though b was asked for before c.
    CHECK(answers.text == "e=- a=one c=one d=- b=two ");
    CHECK(!first);
    CHECK(!FileSystemUtil::IsInLoadQueue("Assets/Texts/Two.txt"));
    CHECK(FileSystemUtil::LoadAsset("Assets/Texts/One.txt", false, true, false) == asset);
}

TEST_CASE("requests: after a callback releases the asset the rest get none") {
    SmallContent content;
    Answers answers;
    Asset* asset = FileSystemUtil::LoadAsset("Assets/Texts/One.txt", false, false, false);
    asset->Grab();
    answers.also = [&](AssetOperiaon& request) {
        // Release(0) unloads during the callback of a, so b and c, which wait for the same asset,
        // get none. The count is checked because the callback of d comes when this grab has
        // already been given back.
        if (request.pAsset && asset->RefCnt()) asset->Release(0);
    };
    for (char name : {'a', 'b', 'c'}) answers.Ask("Assets/Texts/One.txt", name);
    content.Run(5);
    CHECK(answers.text == "a=one b=- c=- ");
    CHECK(content.Bundle("assets/texts.pkg").refCnt == 0);
    answers.Ask("Assets/Texts/One.txt", 'd');
    content.Run(5);
    CHECK(answers.text == "a=one b=- c=- d=one ");
}

TEST_CASE("requests: a destroyed listener is not called") {
    SmallContent content;
    {
        Answers answers;
        answers.Ask("Assets/Texts/One.txt", 'a');
    }
    // The request was queued while its listener existed; the passes must leave out the call, and
    // the file must still load afterwards.
    content.Run(5);
    CHECK(FileSystemUtil::LoadAsset("Assets/Texts/One.txt", false, true, false)->IsValid());
}

TEST_CASE("requests: one that is cleared in the queue or freed twice does no harm") {
    SmallContent content;
    struct : Tracked, IFileSystemCallBack {
        int loads = 0;
        void OnAssetCallback(Asset*) override { ++loads; }
        void OnAssetGrab(Asset*) override {}
        void OnAssetRelease(Asset*) override {}
        void OnAssetDispose(Asset*) override {}
    } listener;
    content.files->RegisterCallback(&listener);
    Ref<AssetOperiaon> cleared = FileSystemUtil::ReadFile("Assets/Texts/One.txt", {});
    // The request is already queued, and the pass must drop it without loading anything.
    cleared->Clear();
    content.Run(5);
    CHECK(!cleared);
    CHECK(listener.loads == 0);

    AssetOperiaon* request = AssetOperiaon::Malloc();
    AssetOperiaon::Free(request);
    // If the second Free put the request into the pool again, the two calls of Malloc below could
    // give out the same object.
    AssetOperiaon::Free(request);
    std::unique_ptr<AssetOperiaon> first(AssetOperiaon::Malloc()), second(AssetOperiaon::Malloc());
    CHECK(first != second);
}

TEST_CASE("requests: a delay counts down with the passes, 33 ms without a framework") {
    Loader content;
    content.Write("Assets/Texts/One.txt", "one");
    content.Pack(true);
    content.Open(true);
    Answers answers;
    AssetOperiaon* request = content.files->ReadFile("Assets/Texts/One.txt", {&answers, &Answers::Note});
    request->SetDelay(0.1f);
    for (int pass = 1; pass <= 4; ++pass) {
        content.files->Update(0.033f, true);
        // 100 - 33 * 4 is -32: the delay runs out in the fourth pass, but the request is not done
        // until one of the passes after it.
        CHECK(request->GetDelayMS() == 100 - 33 * pass);
        CHECK(!request->isDone());
    }
    for (int pass = 5; pass <= 7; ++pass) content.files->Update(0.033f, true);
    CHECK(answers.text == "?=one ");
}

TEST_CASE("requests: a long queue is served over several frames") {
    Loader content;
    for (int i = 0; i < 150; ++i) content.Write("Assets/Many/" + std::to_string(i) + ".txt", "x");
    content.Pack(false);
    content.Open(false);
    auto startedOf = [&](int count) {
        for (int i = 0; i < count; ++i) content.files->AsyncReadFile("Assets/Many/" + std::to_string(i) + ".txt", {});
        content.files->Update(0.1f, true);
        // Taken right after one pass. That pass starts 101 of 150 requests and leaves the rest to
        // later ones, while 100 requests all start together.
        int started = content.files->GetCurLoadingCount();
        for (int i = 0; i < 10; ++i) {
            Engine::Step(0.1);
            content.files->Update(0.1f, true);
        }
        // Unloads the assets, or the second round would find them loaded and start nothing.
        content.files->Free(0);
        return started;
    };
    CHECK(startedOf(150) == 101);
    CHECK(startedOf(100) == 100);
}

TEST_CASE("requests: Refresh processes one immediately") {
    SmallContent content;
    Answers answers;
    AssetOperiaon* request = content.files->BuildAssetOp("Assets/Texts/Two.txt");
    request->OnCallback = {&answers, &Answers::Note};
    // No pass runs in this case, so the answer has to come from within this call.
    request->Refresh(false);
    CHECK(answers.text == "?=two ");
}

TEST_CASE("assets: the last release starts the delay and a grab cancels it") {
    for (bool isPacked : {true, false}) {
        SmallContent content(isPacked);
        Ref<Asset> asset = FileSystemUtil::LoadAsset("Assets/Texts/One.txt", false, true, false);
        // This Ref goes null when the loaded object is destroyed. The Asset itself outlives its
        // object and goes only at Shutdown.
        Ref<EngineObject> text = asset->GetOrigin();
        int id = asset->GetInstanceID();
        asset->Grab();
        for (int round = 0; round < 3; ++round) { // listed once, whatever happens
            asset->Release(60);
            asset->Grab();
        }
        asset->Release(60);
        // 590 frames are 59 seconds, just short of the delay. The grab after them must cancel it,
        // since the next 50 frames pass its end.
        content.Run(590);
        CHECK(text);
        asset->Grab();
        content.Run(50);
        CHECK(text);
        // The delay begins anew and does not go on from what was left of the first: 590 frames are
        // again too few, 610 are enough.
        asset->Release(60);
        content.Run(590);
        CHECK(text);
        content.Run(20);
        CHECK(!text);
        CHECK(asset->Status == Asset::EStatus::None);
        CHECK(!content.Bundle("assets/texts.pkg").assetbundle);

        // An unloaded Asset is filled again, not replaced: the same pointer comes back and the
        // grab made before the load still counts, but the instance ID is higher.
        asset->Grab();
        CHECK(FileSystemUtil::FindAndLoadAsset("Assets/Texts/One.txt", false, true, false) == asset.Get());
        CHECK(asset->GetInstanceID() > id);
        asset->Release(0);
        CHECK(!asset->IsValid());
        CHECK(content.Bundle("assets/texts.pkg").refCnt == 0);
        content.files->Shutdown();
        CHECK(!asset);
    }
}

TEST_CASE("assets: Free unloads unreferenced assets unless they are permanent") {
    SmallContent content;
    Ref<Asset> one = FileSystemUtil::LoadAsset("Assets/Texts/One.txt", false, true, false);
    Ref<Asset> two = FileSystemUtil::LoadAsset("Assets/Texts/Two.txt", false, true, false);
    two->Grab();
    two->Release(1);
    // The last argument makes the asset permanent, which overrides the one-second release already
    // running.
    CHECK(FileSystemUtil::FindAndLoadAsset("Assets/Texts/Two.txt", false, true, true) == two.Get());
    Ref<Asset> face = FileSystemUtil::LoadAsset("Assets/Art/Face.png", false, true, false);
    face->Grab();
    // Starts a delay of one second, so the unreferenced asset is still there until the 12 frames,
    // 1.2 seconds, have passed.
    FileSystemUtil::Free(1);
    CHECK(one->IsValid());
    content.Run(12);
    CHECK(!one->IsValid());
    CHECK(two->IsValid());
    CHECK(face->IsValid());
    CHECK(face->GetOrigin<Sprite>()->texture == face->GetOrigin<Texture2D>());
    CHECK(face->GetOrigin<TextAsset>() == nullptr);
}

TEST_CASE("assets: a destroyed object is loaded again") {
    SmallContent content;
    Asset* asset = FileSystemUtil::LoadAsset("Assets/Texts/One.txt", false, true, false);
    asset->Grab();
    // Destroys the object while the asset is still grabbed. Loading it again must leave the
    // bundle's count at 1 and not add a second use for the same asset.
    DestroyNow(asset->GetOrigin());
    CHECK(!asset->IsValid());
    Answers answers;
    answers.Ask("Assets/Texts/One.txt", 'a');
    content.Run(5);
    CHECK(answers.text == "a=one ");
    CHECK(asset->IsValid());
    CHECK(content.Bundle("assets/texts.pkg").refCnt == 1);
}

TEST_CASE("assets: a synchronous load supersedes an asynchronous one") {
    SmallContent content;
    const std::string path = "Assets/Texts/One.txt";
    AsyncOperation::latency = 5;
    Answers answers;
    answers.Ask(path, 'a', true);
    content.Run(2);
    CHECK(answers.text == "");
    Asset* asset = FileSystemUtil::LoadAsset(path, false, true, false);
    asset->Grab();
    // The waiting request is answered inside LoadAsset. The overtaken load has time to end in the
    // next ten frames and must not answer it again.
    CHECK(answers.text == "a=one ");
    content.Run(10);
    DestroyNow(asset->GetOrigin());
    answers.Ask(path, 'b', true);
    content.Run(10);
    CHECK(answers.text == "a=one b=one ");
    AsyncOperation::latency = 1;
}

TEST_CASE("assets: listeners are notified of each step once") {
    struct Listener : Tracked, IFileSystemCallBack {
        std::string heard;
        void OnAssetCallback(Asset*) override { heard += "callback "; }
        void OnAssetGrab(Asset*) override { heard += "grab "; }
        void OnAssetRelease(Asset*) override { heard += "release "; }
        void OnAssetDispose(Asset*) override { heard += "dispose "; }
    } listener;
    SmallContent content;
    content.files->RegisterCallback(&listener);
    content.files->RegisterCallback(&listener);
    Answers answers;
    answers.also = [](AssetOperiaon& request) { request.pAsset->Grab(); };
    answers.Ask("Assets/Texts/One.txt", 'a');
    content.Run(5);
    content.files->InnerAssetGrab("Assets/Texts/One.txt");
    content.files->InnerAssetRelease("Assets/Texts/One.txt");
    content.files->InnerAssetRelease("Assets/Texts/One.txt");
    content.Run(610);
    // The first grab comes from the request's own callback, which runs before the listener hears
    // of the load. The second release is the last one and starts the delay, which ends within the
    // 610 frames.
    CHECK(listener.heard == "grab callback grab release release dispose ");
}

TEST_CASE("scenes: are loaded by name, from the program or from a bundle") {
    for (bool isAsync : {false, true}) {
        SmallContent content;
        Scenes::Define("Own", R"([{"name": "Door"}])");
        Answers answers;
        std::string states;
        answers.also = [&](AssetOperiaon& request) {
            states += request.pAsset->Status == Asset::EStatus::Loaded ? "loaded " : "failed ";
        };
        auto load = [&](const std::string& file, const std::string& name, ELoadSceneMode mode) {
            AssetOperiaon* request = FileSystemUtil::LoadScene(file, name, mode, isAsync);
            // Set after LoadScene returns, even for a synchronous load, as that answer too waits
            // for Run.
            request->OnCallback = {&answers, &Answers::Note};
            content.Run(10);
        };
        load("", "Own", ELoadSceneMode::Single);
        CHECK(Scenes::Active().Find("Door"));
        for (int round = 0; round < 2; ++round) { // loaded again each time
            load("Assets/Scenes/Hall.scene", "Hall", ELoadSceneMode::Additive);
            REQUIRE(Scenes::Find("Hall"));
            CHECK(Scenes::Find("Hall")->Find("Throne"));
            CHECK(Scenes::Find("Own"));
            CHECK(content.Bundle("assets/scenes.pkg").refCnt == 1);
            // Unloading the scene gives back its bundle and removes its name, so the next round
            // has to load it from the bundle again.
            Scenes::Unload(*Scenes::Find("Hall"));
            content.Run(1);
            CHECK(content.Bundle("assets/scenes.pkg").refCnt == 0);
            CHECK(!Scenes::IsDefined("Hall"));
        }
        load("", "Nowhere", ELoadSceneMode::Single);
        load("Assets/None/Hall.scene", "Cellar", ELoadSceneMode::Single);
        // Own and both rounds of Hall load; an undefined name and a folder without a bundle fail.
        // Even in mode Single, a failed load must leave the open scenes alone.
        CHECK(states == "loaded loaded loaded failed failed ");
        CHECK(Scenes::Find("Own"));
        CHECK(FileSystemUtil::LoadScene("", "", ELoadSceneMode::Single, false) == nullptr);
    }
}

namespace {
// A scene and a prefab in different bundles that use the same material from a third one.
struct PaintedContent : Loader {
    PaintedContent() {
        const std::string painted =
            R"({"name": "Wall", "components": [{"type": "MeshRenderer", "materials": ["asset:Assets/Paint/Red.mat"]}]})";
        Write("Assets/Paint/Red.mat", "{}");
        Write("Assets/Scenes/Hall.scene", "[" + painted + "]");
        Write("Assets/Props/Wall.prefab", painted);
        // Names only the props bundle, so the paint bundle can become permanent only as its
        // dependency.
        Write("Assets/Limits/Limits.asset",
            R"({"type": "AInstancesLimit", "permaentABs": [{"abName": "assets/props.pkg"}]})");
        Start(true);
    }
    void UseAndRelease(const std::string& file) {
        Asset* asset = files->LoadAsset(file, false, true, false);
        asset->Grab();
        asset->Release(60);
        Run(70, 1);
    }
    static bool IsPainted(const SceneObject& object) { return object.Get<Renderer>()->SharedMaterial(); }
};
}

TEST_CASE("scenes: keep their bundles while they or their persistent objects exist") {
    PaintedContent content;
    Asset* other = content.files->LoadAsset("Assets/Props/Wall.prefab", false, true, false);
    other->Grab();
    FileSystemUtil::LoadScene("Assets/Scenes/Hall.scene", "Hall", ELoadSceneMode::Single, true);
    content.Run(10);
    SceneObject& wall = *Scenes::Active().Find("Wall");
    // Once this delay is over, the scene alone needs the material, so it must have its own share
    // in the paint bundle.
    other->Release(60);
    content.Run(70, 1);
    CHECK(PaintedContent::IsPainted(wall));

    // A persistent object survives the change of scene and so has to keep the bundles it came
    // with.
    wall.MakePersistent();
    Scenes::Define("Empty", "[]");
    Scenes::Load("Empty");
    content.Run(2);
    CHECK(PaintedContent::IsPainted(wall));

    // Copied while the original exists. The bundles must then stay for the copy and close once
    // both are gone.
    SceneObject& copy = wall.Clone();
    DestroyNow(&wall);
    content.Run(1);
    CHECK(PaintedContent::IsPainted(copy));

    DestroyNow(&copy);
    content.Run(1);
    for (auto& [name, bundle] : content.files->AssetBundles()) CHECK(!bundle->assetbundle);
}

TEST_CASE("bundles: the dependencies of a permanent bundle are permanent too") {
    PaintedContent content;
    content.files->LoadAsset("Assets/Limits/Limits.asset", false, true, true);
    // If only props were permanent, this would close the paint bundle and the wall loaded next
    // would lack its material.
    content.UseAndRelease("Assets/Props/Wall.prefab");
    Asset* again = content.files->LoadAsset("Assets/Props/Wall.prefab", false, true, false);
    CHECK(PaintedContent::IsPainted(*again->GetOrigin<SceneObject>()));
}

TEST_CASE("scenes: one that is still loading is not loaded again") {
    SmallContent content;
    Scenes::Define("Own", R"([{"name": "Door"}])");
    AsyncOperation::latency = 5;
    for (bool isAsync : {true, false}) {
        FileSystemUtil::LoadScene("", "Own", ELoadSceneMode::Additive, isAsync);
        // Two frames are too few for the first load to finish, so the synchronous request arrives
        // while it is under way.
        content.Run(2);
    }
    content.Run(10);
    AsyncOperation::latency = 1;
    auto loaded = Scenes::Loaded();
    CHECK(std::count_if(loaded.begin(), loaded.end(), [](Scene* scene) { return scene->Name() == "Own"; }) == 1);
}

TEST_CASE("loading: pauses after a frame that took too long and continues later") {
    SmallContent content;
    content.files->EnableCoroutines(false);
    double now = 1000;
    // The clock refers to a local variable, so it must be reset before this case ends.
    theClock.wall = [&] { return now; };
    Answers answers;
    answers.also = [&](AssetOperiaon&) { now += 0.35; }; // each callback uses up the time of a frame
    // The second file is a picture, not a text, so its answer reads "b=-" although it loads.
    for (char name : {'a', 'b'}) answers.Ask(name == 'a' ? "Assets/Texts/One.txt" : "Assets/Art/Face.png", name, true);
    std::string frames;
    for (int frame = 0; frame < 12; ++frame) {
        size_t before = answers.text.size();
        // At 0.11 seconds a frame, two frames make 0.22 and do not cover the pause; the third
        // brings it to 0.33.
        content.Run(1, 0.11f);
        frames += answers.text.size() > before ? 'x' : '.';
    }
    theClock.wall = nullptr;
    CHECK(answers.text == "a=one b=- ");
    size_t first = frames.find('x'), second = frames.find('x', first + 1);
    CHECK(second - first == 4); // a pause of three frames: 0.3 seconds
}

TEST_CASE("loading: content that was never packed can't be loaded") {
    Loader content;
    content.files->PreBuild();
    content.files->Init(EFileSystemType::AssetData, "1.0.0", 3, false);
    content.files->InitPackages();
    CHECK(!content.files->GetPackages());
    content.Join();
    content.Run(5); // the framework's own start-up loads fail too
    // Read after the start-up loads have failed, so that the one break expected below can only
    // come from this request.
    const int breaks = log::BreakCount();
    Answers answers;
    answers.Ask("Assets/One.txt", 'a');
    content.Run(5);
    CHECK(answers.text == "a=- ");
    CHECK(content.log.Has("error: UnSupport FileSystem Type..."));
    CHECK(log::BreakCount() == breaks + 1);
}

TEST_CASE("bundles: one that is open without being used is closed after ten seconds") {
    SmallContent content;
    AssetBundleInfo &texts = content.Bundle("assets/texts.pkg"), &art = content.Bundle("assets/art.pkg");
    Asset* asset = FileSystemUtil::LoadAsset("Assets/Art/Face.png", false, true, false);
    asset->Grab();
    content.files->ReqCreateBundle(texts, true);
    content.Run(1);
    // Both bundles get the same notice. An asset in use keeps art open, while texts was opened by
    // ReqCreateBundle alone and has to close.
    content.files->OnAssetBundleLoadAsset(asset, &texts);
    content.files->OnAssetBundleLoadAsset(asset, &art);
    // 99 frames are 9.9 seconds, still inside the wait; the two after them go past ten.
    content.Run(99);
    CHECK(texts.assetbundle);
    content.Run(2);
    CHECK(!texts.assetbundle);
    CHECK(art.assetbundle);
}

}
