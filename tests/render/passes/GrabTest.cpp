/*
 * Tests how requests for a copy of the screen become grabs, and what _GrabTexture holds before,
 * during and after them. GrabPassFeature counts its users: ActiveRef with true adds one, with
 * false it takes one away, and the texture is given back a while after the last has left.
 * GrabPasser and UIGrabPasser make such requests for scene objects. PassGame supplies the pipeline
 * and AddGrab the feature that serves the requests as frames run. The frame log shows what was
 * copied, and LentCount whether a texture is still held.
 */
#include "config/quality/GameQuality.h"
#include "config/settings/GlobalDefaultResources.h"
#include "engine/render/TemporaryTextures.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "PassGame.h"
#include "render/passes/GrabPasser.h"

using namespace morvane;
using namespace morvane::stage;

namespace {
const Texture* Grabbed() { return theShaderGlobals.properties.Get<Ref<Texture>>("_GrabTexture").Get(); }
void GrabOnce(int mask = 0) { GrabPassFeature::ActiveRef(true, -1, mask, false, false, nullptr); }
void LetGo() { GrabPassFeature::ActiveRef(false, -1, 0, true, false, nullptr); }

// Finds the first copy in the frame log, or gives null if there is none. The pointer leads into
// the log itself, so it has to be read before the next frame.
const RenderCommand* LoggedCopy() {
    const auto found = std::ranges::find(theFrameLog.Commands(), RenderCommand::Blit, &RenderCommand::kind);
    return found == theFrameLog.Commands().end() ? nullptr : &*found;
}
}

TEST_CASE("grab: a one-shot grab equals its frame, stays frozen, and works again after its release") {
    PassGame game;
    game.AddGrab();
    LookFlat(33, 3);
    Renderer& square = Show(Flat(Color::Red), {1, 1, 0});

    for (float x : {1.0f, -1.0f}) {
        CAPTURE(x);
        square.GetTransform().SetPosition({x, 1, 0});
        GrabOnce();
        const Image first = Photograph();
        CHECK(theFrameLog.FillsLastingTexture());
        CHECK(Grabbed()->GetImage() == first);

        square.GetTransform().SetPosition({0, -2, 0});
        // Neither the moved square nor the new screen width may set off a second grab.
        theScreen.width = 40;
        CHECK(Photograph() != first);
        CHECK(!theFrameLog.FillsLastingTexture());
        CHECK(Grabbed()->GetImage() == first);

        LetGo();
        Run(95);
        // The texture outlives its last user so that a new request can take it up again. It is
        // given back somewhere between 95 and 105 frames after the release.
        CHECK(TemporaryTextures::LentCount() == 1);
        Run(10);
        CHECK(TemporaryTextures::LentCount() == 0);
        CHECK(Grabbed() == GlobalDefaultResources::GrayTexture());
    }
}

TEST_CASE("grab: a huge render scale gives the largest texture") {
    PassGame game;
    game.AddGrab();
    LookFlat(8, 3);
    GrabPassFeature::ActiveRef(true, 1e30f, 0, false, false, nullptr);
    Run(1);
    // 8 * 1e30 fits no int, so the width has to be limited and must not overflow.
    CHECK(Grabbed()->Width() == 4096);
}

TEST_CASE("grab: what is drawn after a grab is still hidden by walls") {
    PassGame game;
    GrabPassFeature& grab = game.AddGrab();
    grab.settings.renderEvent = RenderPassEvent::AfterOpaques;
    grab.settings.renderScale = 0.5f;
    LookFlat(8, 1);
    Show(Flat(Color::Red));
    // The ghost stands behind the red square. If the grab lost the camera's depth, it would be
    // drawn over the wall.
    Show(Keep(Material::Make("ghost", Shader::Colored())), {0, 0, 1});

    GrabOnce();
    CHECK(Photograph() == Image(8, 8, Color::Red));
    CHECK(Grabbed()->GetImage() == Image(4, 4, Color::Red));
}

TEST_CASE("grab: the states are the same with the frame log on or off") {
    SUBCASE("on") { theFrameLog.isOn = true; }
    SUBCASE("off") { theFrameLog.isOn = false; }
    PassGame game;
    game.AddGrab();
    LookFlat(8, 1).cullingMask = 1;
    Camera& second = LookFlat(8, 1);
    second.cullingMask = 2;
    second.SetEnabled(false);

    std::string states;
    auto step = [&](int frames) {
        Run(frames);
        // An entry is the state and then the mask bits still to be grabbed: 1/2 means that the
        // camera with bit 1 is done and bit 2 is awaited.
        states += std::to_string(GrabPassFeature::GrabStat()) + "/" +
            std::to_string(GrabPassFeature::GrabStatMaskFlag()) + " ";
    };
    GrabOnce(3);
    step(2); // waits for the second camera
    second.SetEnabled(true);
    step(1);
    GrabOnce(3);
    step(0); // the same mask does not grab again
    AURPPostWorker::EnablePass(EPostPassType::Grab, false);
    // Switching the pass off sets the finished request back to 1/3, and switching it on again lets
    // it finish a second time.
    step(1);
    AURPPostWorker::EnablePass(EPostPassType::Grab, true);
    step(1);
    GrabPassFeature::ActiveRef(true, -1, 3, true, false, nullptr);
    step(3);
    // The repeated GrabOnce grabbed nothing but still counted as a user, so three releases match
    // the three requests.
    for (int user = 0; user < 3; ++user) LetGo();
    step(50);
    GrabOnce(3);
    step(100); // taken again in time: the texture is kept, and grabbed once more
    LetGo();
    step(105);

    // -1/0 is a one-shot that is done, and 0/0 the continuous grab, which is still the state 50
    // frames after its last user left.
    CHECK(states == "1/2 -1/0 -1/0 1/3 -1/0 0/0 0/0 -1/0 -1/0 ");
    CHECK(TemporaryTextures::LentCount() == 0);
}

TEST_CASE("grab: blur and material stay until the last user goes, and a new pipeline grabs again") {
    PassGame game;
    const Material* blur = game.AddGrab().settings.blurMat.Get();
    LookFlat(8, 1);
    theFrameLog.isOn = true;

    for (Material* own : {static_cast<Material*>(nullptr), &Flat(Color::White)}) {
        for (int user = 0; user < 2; ++user) GrabPassFeature::ActiveRef(true, -1, 0, true, true, own);
        LetGo();
        Run(1);
        REQUIRE(LoggedCopy());
        // Without a material of its own, a request gets the feature's blur. One of two users has
        // left by now, and that must not take the material from the other.
        CHECK(LoggedCopy()->material.Get() == (own ? own : blur));
        LetGo();
        CHECK(!GrabPassFeature::PassMaterial());
    }

    GrabOnce(1);
    Run(2);
    // The one-shot was copied in the first of the two frames, so the second one's log has no copy.
    CHECK(!LoggedCopy());
    game.pipeline = &PassGame::NewPipeline();
    game.AddGrab();
    Run(1);
    // Nobody has asked again: the request that is still held must be served by the new pipeline.
    // The count of 1 below shows that the old texture is not kept beside the new one.
    CHECK(LoggedCopy());
    CHECK(TemporaryTextures::LentCount() == 1);

    PipelineAsset::overrideAsset = nullptr;
    Run(1);
    CHECK(TemporaryTextures::LentCount() == 0);
    CHECK(Grabbed() == GlobalDefaultResources::GrayTexture());
}

TEST_CASE("grab: a passer follows its blur curve and its visibility, and grabs once on the lowest tier") {
    PassGame game;
    const Material& blur = *game.AddGrab().settings.blurMat;
    SpawnCamera();
    CameraKit::SetCameraSlot({{}, {}, 60}, 0);

    auto& passer = Place<UIGrabPasser>({0, 0, 10}, false);
    passer.showImage = &Place<UIRawImage>();
    passer.BlurCurve = AnimationCurve::Linear(0, 0, 1, 1);
    passer.nCullingMask = 2048;
    passer.Owner().SetActive(true);
    CHECK(passer.showImage->IsEnabled());

    // The curve starts after the first sweep, and counts fixed steps whatever the frame time.
    Run(11, 0.1);
    // One frame goes to the sweep, and ten steps of 0.02 s then give 0.2. Counting the real 0.1 s
    // frames would give 1.
    CHECK(blur.Get<float>("_Strength") == doctest::Approx(0.2));

    passer.GetTransform().SetPosition({0, 0, -10});
    Run(3);
    CHECK(!passer.isPassed());
    // Long enough for the earlier grab to be given back, so that the next part starts afresh.
    Run(110);

    auto& quality = Keep(*Create<GameQuality>());
    quality.OnEnable();
    quality.gameQulity = EGameQulity::Low;
    // Off and on again, so that the passer starts over under the new tier and in view.
    passer.SetEnabled(false);
    passer.GetTransform().SetPosition({0, 0, 10});
    passer.SetEnabled(true);
    Run(1);
    // One frame after enabling, the grab has stopped but the image is still hidden. It appears
    // within the next ten frames.
    CHECK(!passer.showImage->IsEnabled());
    CHECK(GrabPassFeature::GrabStat() == GrabPassFeature::Stopped);
    Run(10);
    CHECK(passer.showImage->IsEnabled());
}

TEST_CASE("grab: one-shot requests cost one copy, whatever was open before them") {
    PassGame game;
    const auto copies = [](int frames) {
        int count = 0;
        for (; frames > 0; --frames) {
            // Frames are run singly because the log tells of the last one.
            Run(1);
            count += LoggedCopy() != nullptr;
        }
        return count;
    };
    const auto add = [](bool bGrabAlways) -> GrabPasser& {
        auto& passer = Place<GrabPasser>({}, false);
        passer.bGrabAlways = bGrabAlways;
        passer.renderScale = 0.25f;
        passer.Owner().SetActive(true);
        return passer;
    };
    theFrameLog.isOn = true;
    LookFlat(64, 1);

    GrabPasser& early = add(false); // the pipeline has no grab feature yet
    Run(5);
    game.AddGrab();
    // The request made before the feature existed must be kept and then served once, at 64 * 0.25
    // = 16 pixels.
    CHECK(copies(20) == 1);
    CHECK(Grabbed()->Width() == 16);

    GrabPasser& always = add(true);
    CHECK(copies(20) == 20);
    add(false).nCullingMask = 4;
    // A one-shot that joins must not end the continuous grab.
    CHECK(copies(20) == 20);
    always.SetEnabled(false);
    CHECK(copies(20) == 0); // the last image stays

    always.SetEnabled(true);
    Run(5);
    // The others leave first, so that always is the last user. Five frames are too few for its
    // texture to be given back, and early must still get a single grab and not inherit the
    // continuous one.
    for (GrabPasser* passer : Scenes::FindAll<GrabPasser>())
        if (passer != &always) passer->SetEnabled(false);
    always.SetEnabled(false);
    Run(5);
    early.SetEnabled(true);
    CHECK(copies(20) == 1);

    game.pipeline = &PassGame::NewPipeline();
    game.AddGrab();
    Run(1);
    // The new pipeline has to take over the quarter scale along with the request.
    CHECK(Grabbed()->Width() == 16);
}

TEST_CASE("grab: the blur begins at the start of its curve, and follows only a passer in view") {
    PassGame game;
    const Material& blur = *game.AddGrab().settings.blurMat;
    SpawnCamera();
    CameraKit::SetCameraSlot({{}, {}, 60}, 0);
    const auto add = [](const Vector3& position, const AnimationCurve& curve) {
        auto& passer = Place<GrabPasser>(position, false);
        passer.BlurCurve = curve;
        passer.nCullingMask = 2048;
        passer.bCheckView = true;
        passer.Owner().SetActive(true);
    };
    add({0, 0, 10}, AnimationCurve::Linear(0, 0.5f, 1, 1));
    // No frame has run yet, so activation itself has to write the curve's first value. Otherwise
    // the blur would show an old strength at first.
    CHECK(blur.Get<float>("_Strength") == 0.5f);
    add({0, 0, -10}, AnimationCurve::Linear(0, 0, 1, 0));
    Run(100);
    // The 100 frames outlast the 1 s curve, which ends at 1. Had the passer behind the camera
    // written its flat curve, the strength would be 0.
    CHECK(blur.Get<float>("_Strength") == 1);
}
