/*
 * Steps HUD widgets through frames of known length and compares their meshes, fill amounts, texts
 * and screen positions with values worked out separately. A case typically builds a stage, adds a
 * component, sets its public fields, and then advances time by single steps or through
 * InputStage::Wait. Where a widget needs the main camera, the case installs a global getter that
 * refers to a local camera, and clears it again before that camera goes out of use.
 */
#include "Allocations.h"
#include "engine/base/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"
#include "Keep.h"
#include "render/camera/CameraKit.h"
#include "ui/input/InputStage.h"
#include "ui/widgets/hud/CountDowns.h"
#include "ui/widgets/hud/CustomHP.h"
#include "ui/widgets/hud/FlyEmitterSprite.h"
#include "ui/widgets/hud/HpMark.h"
#include "ui/widgets/hud/MobileScreenOrientation.h"
#include "ui/widgets/hud/SliderLerp.h"
#include "ui/widgets/hud/UIBinders.h"
#include "ui/widgets/text/NumberTexts.h"

#include <climits>
#include <doctest/doctest.h>
#include <random>

using namespace morvane;
using doctest::Approx;

namespace {
// The left and right edge of a quad of a bar that is 100 wide and begins at 0.
Vector2 SpanOfQuad(const Graphic& bar, int quad) {
    // Vertices 0 and 2 of a quad are opposite corners. The mesh is centred, so its x runs from -50
    // to 50, and adding 50 turns -30 into 20.
    return {bar.Mesh().Vertex(quad * 4).position.x + 50, bar.Mesh().Vertex(quad * 4 + 2).position.x + 50};
}

// Colours are used in the order in which layers are lost: at 20 of 300 in 3 layers, two are gone
// and the bar is blue.
CustomHP& AddBossBar(Stage& stage) {
    auto& bar = stage.Add<CustomHP>({-50, 0, 100, 10});
    bar.m_ColorList = {Color::Red, Color::Green, Color::Blue};
    return bar;
}

Sprite& CoinSprite() { return Keep(Sprite::Make("coin", Keep(Texture2D::Make("coin", Image(32, 32))))); }
}

TEST_CASE("boss bar: layer, fill and damage quads match integer arithmetic") {
    Stage stage;
    CustomHP& bar = AddBossBar(stage);
    // The seed is fixed, so a failing combination can be repeated.
    std::mt19937 random(5);
    const auto upTo = [&](int64_t most) { return std::uniform_int_distribution<int64_t>(0, most)(random); };

    // The products need 64 bits: 10,000,000 times INT_MAX is about 2.1e16. The maxima stay below
    // 2^24, so a float holds each of the whole numbers exactly.
    for (int64_t max : {1, 7, 300, 10'000, 17'000, 9'999'991, 10'000'000})
        for (int64_t layers : {1, 3, 7, 100, 12'345, INT_MAX})
            for (int round = 0; round < 24; ++round) {
                // Half of the values lie on a layer's edge, or next to one.
                const auto pick = [&] { return round % 2 ? upTo(max) : max * upTo(layers) / layers; };
                // Round 0 starts with a full bar and round 2 ends at 0. The minimum keeps a hit
                // from raising the value.
                const int64_t before = round == 0 ? max : pick(), after = round == 2 ? 0 : std::min(before, pick());
                INFO(before, " to ", after, " of ", max, " in ", layers);

                bar.Init(static_cast<float>(before), static_cast<float>(max), static_cast<int>(layers));
                bar.SetValue(static_cast<float>(after));
                // The filled part of the top layer, in units where a whole layer is max. With 300
                // in 3 layers, 20 gives 60, a fifth of the bar. A remainder of 0 counts as a full
                // layer: 200 gives 600 % 300 = 0, hence 300. So a value of 0 is expected to have a
                // slider of 1.
                const auto top = [&](int64_t value) { return value * layers % max ? value * layers % max : max; };
                REQUIRE(bar.ColorIndex == (max - after) * layers / max);
                REQUIRE(bar.CurHPCount == after * layers / max);
                REQUIRE(bar.slider == Approx(static_cast<double>(top(after)) / static_cast<double>(max)));

                // The mesh is built directly, without a step, so no time passes in which the
                // damage could fade.
                MeshBuilder mesh;
                bar.OnPopulateMesh(mesh);
                // The damage that reaches below the layer that was on top before the hit. From 250
                // to 20 of 300 in 3 layers it is 230 * 3 - 150 = 540. That is more than one layer,
                // so the damage takes two quads and the mesh has 16 vertices. A smaller hit needs
                // one damage quad, and no hit needs none.
                const int64_t beyondTop = (before - after) * layers - top(before);
                REQUIRE(mesh.VertexCount() == (before == after ? 8 : beyondTop > max ? 16 : 12));
            }
}

TEST_CASE("boss bar: a hit across layers fades to nothing, and the last layer has none behind it") {
    Stage stage;
    CustomHP& bar = AddBossBar(stage);
    bar.Init(250, 300, 3);
    bar.SetValue(20);
    Engine::Step(0.25);

    REQUIRE(bar.Mesh().VertexCount() == 16);
    // 128 is half of the full alpha of 255, after a quarter of a second.
    CHECK(bar.Mesh().Vertex(8).color.a == 128);
    // At 250 the top layer was half full, so its damage ends at 50. The other damage quad begins
    // at the new fill, 20, and ends at 60, which is halfway between 20 and the full width of 100.
    CHECK(SpanOfQuad(bar, 2).y == Approx(50));
    CHECK(SpanOfQuad(bar, 3).x == Approx(20));
    CHECK(SpanOfQuad(bar, 3).y == Approx(60));

    InputStage::Wait(60);
    // Quad 0 is now the fill and quad 1 the layer behind it. Two of three layers are lost, so
    // nothing is left to show behind and quad 1 is transparent. Quad 2, the damage, has faded out.
    CHECK(SpanOfQuad(bar, 0).y == Approx(20));
    CHECK(bar.Mesh().Vertex(0).color == Color32(Color::Blue));
    CHECK(bar.Mesh().Vertex(4).color.a == 0);
    CHECK(bar.Mesh().Vertex(8).color.a == 0);
}

TEST_CASE("boss bar: a glide halves the gap and comes to rest, and a reversed bar swaps its quads") {
    Stage stage;
    CustomHP& bar = AddBossBar(stage);
    bar.bReverse = true;
    bar.Init(300, 300, 3);
    // This rounds to the next float above 220. Halving a gap of 80 forty times leaves far less
    // than the distance between two floats, so the glide must still land exactly on its target.
    bar.SetLerpValue(220.00002f);
    Stage::Step();
    // Half of the gap leaves 260, which is 2.6 layers of 100. The top layer is filled to 0.6, and
    // the reversed bar shows this as 1 - 0.6. Its first quad is the green layer behind, where an
    // unreversed bar has the red one.
    CHECK(bar.slider == Approx(0.4));
    CHECK(bar.Mesh().VertexCount() == 8);
    CHECK(bar.Mesh().Vertex(0).color == Color32(Color::Green));

    InputStage::Wait(40);
    CHECK(bar.CurLerpValue == bar.Cur);

    // A maximum of 0 allows no division. The bar must still build its mesh, with quad 1
    // transparent.
    bar.Init(5, 0, 3);
    Stage::Step();
    CHECK(bar.Mesh().Vertex(4).color.a == 0);
}

TEST_CASE("health marks: every third one is long, and none stands on the right edge") {
    Stage stage;
    auto& marks = stage.Add<HpMark>({-50, -5, 100, 10});
    Stage::Step();

    // Ten marks stand 10 apart, from 0 to 90. An eleventh would begin at 100, on the edge.
    REQUIRE(marks.Mesh().VertexCount() == 40);
    CHECK(SpanOfQuad(marks, 9) == Vector2{90, 93});
    // Counting from 0, mark 3 is a long one and reaches down to -2. Mark 4 is short and stops at
    // 0.
    CHECK(marks.Mesh().Vertex(3 * 4 + 1).position.y == Approx(-2));
    CHECK(marks.Mesh().Vertex(4 * 4 + 1).position.y == Approx(0));

    marks.InitMarks(1'000'000'000);
    Stage::Step();
    CHECK(marks.Mesh().VertexCount() == 4 * 100); // one for each pixel
}

TEST_CASE("fly emitter: sprites end within a pixel of their target") {
    for (const bool hasCamera : {false, true})
        for (const bool isWorldTarget : {false, true}) {
            INFO(hasCamera, isWorldTarget);
            InputStage input;
            Stage& stage = input.stage;
            // At this scale a canvas unit is not a pixel, so mixing up the two would miss the
            // target.
            theScreen = {1000, 750}; // two and a half times the designed size

            Camera& camera = Scenes::Active().Add("camera").Add<Camera>();
            camera.GetTransform().SetPosition({3, 2, -20});
            CameraKit::getMainCamera = [&camera] { return &camera; };
            if (hasCamera) {
                stage.canvas.camera = &camera;
                stage.canvas.mode = CanvasMode::Camera;
            }

            auto& emitter = stage.Add<FlyEmitterSprite>({-150, -100, 20, 20});
            // Uneven scale and rotation make sure that the target is converted fully into the
            // emitter's own space, and not just shifted.
            emitter.GetTransform().SetLocalScale({0.5f, 2, 1});
            emitter.GetTransform().SetLocalEulerAngles({0, 0, 30});
            emitter.SetSprite(&CoinSprite());
            Transform& target = isWorldTarget ? Scenes::Active().Add("chest").GetTransform()
                                              : stage.Add<UIImage>({120, 80, 10, 10}).GetTransform();
            Stage::Step();

            const Camera* eventCamera = stage.canvas.EventCamera();
            // An object in the world is seen through the main camera, a UI element through the
            // camera of its canvas. Both end as pixels, which makes the four combinations
            // comparable.
            const Vector2 goal = WorldToScreen(target.Position(), isWorldTarget ? &camera : eventCamera);
            emitter.FlyTo(&target, 1, 1);
            Vector2 last;
            for (int frame = 0; frame < 200 && emitter.IsPlaying(); ++frame) {
                Stage::Step();
                // Without a quad there is no middle to measure, so the last visible place is kept.
                // The limit of 200 frames ends the loop even if the play never does.
                if (emitter.Mesh().VertexCount() == 0) continue;
                const Vector3 middle = (emitter.Mesh().Vertex(0).position + emitter.Mesh().Vertex(2).position) / 2;
                last = WorldToScreen(emitter.GetTransform().TransformPoint(middle), eventCamera);
            }
            CHECK_FALSE(emitter.IsPlaying());
            CHECK(Length(last - goal) < 1);

            // The getter refers to this round's camera, so it is cleared before the camera is
            // destroyed.
            CameraKit::getMainCamera = nullptr;
            DestroyNow(&camera.Owner());
        }
}

TEST_CASE("fly emitter: a lost target ends the play, whose callback may play again") {
    Stage stage;
    auto& emitter = stage.Add<FlyEmitterSprite>({0, 0, 20, 20});
    UIImage& target = stage.Add<UIImage>({100, 100, 10, 10});
    emitter.Spawn = {};
    emitter.Life = {0.1f, 0, 0};
    emitter.OnStopCallback = {&emitter, [](FlyEmitterSprite* ended) {
                                  ended->SetSprite(&CoinSprite());
                                  // A life of 5 seconds outlasts the rest of the case, so all
                                  // three sprites, with 4 vertices each, stay in flight while the
                                  // allocations are counted.
                                  ended->Life = {5, 0, 0};
                                  ended->Play(3);
                              }};
    emitter.FlyTo(&target.GetTransform(), 100, 10);
    InputStage::Wait(10);
    DestroyNow(&target.Owner());
    InputStage::Wait(3);
    CHECK(emitter.Mesh().VertexCount() == 12);
    CHECK(CountAllocations([] { InputStage::Wait(5); }) == 0);

    emitter.Pause();
    Stage::Step();
    CHECK(emitter.Mesh().VertexCount() == 0);
}

TEST_CASE("slider lerp: the trailing bar takes its second, and a new value starts from what is shown") {
    Stage stage;
    auto& slider = stage.Add<SliderLerp>({});
    log::Capture log;
    slider.SetValue(0.5f, 1, false);
    // Both bars are still unset at this point. The call must log their names and return.
    CHECK(log.Has("BackSlider:,FrontSlider:"));

    UIImage &back = stage.Add<UIImage>({0, 0, 200, 10}), &front = stage.Add<UIImage>({0, 0, 200, 10});
    slider.BackSlider = &back;
    slider.FrontSlider = &front;
    slider.ShieldSlider = &stage.Add<UIImage>({});
    slider.IsColorChange = true;
    const auto run = [](int frames) {
        while (frames-- > 0) Engine::Step(1 / 30.0);
    };

    slider.SetValue(0.4f, 1, false);
    CHECK(front.FillAmount() == 0.4f);
    CHECK(front.GetColor() == slider.ColorValue2);
    run(14);
    // Going from 1 to 0.4 in 30 steps moves 0.02 a step. SetValue takes the first step itself and
    // the 14 frames make it 15, so the bar is at 0.7. Its width is that share of 200, less 2.
    CHECK(back.GetRect().Size().x == Approx(200 * 0.7 - 2));

    slider.SetValue(0.1f, 0.4f, false);
    // The bar shows 0.7, and this wins over the 0.4 that was passed. The way to 0.1 is again 0.6,
    // or 0.02 a step, so the first step gives 0.68 and 29 more frames arrive at 0.1.
    CHECK(back.GetRect().Size().x == Approx(200 * 0.68 - 2));
    run(29);
    CHECK(back.GetRect().Size().x == Approx(200 * 0.1 - 2));

    slider.SetShieldValue(0.25f, false);
    // With false the shield begins where the health of 0.1 ends, at 200 * 0.1. With true it lies
    // against the right end, at 200 * (1 - 0.25).
    CHECK(slider.ShieldSlider->GetRect().AnchoredPosition().x == Approx(20));
    slider.SetShieldValue(0.25f, true);
    CHECK(slider.ShieldSlider->GetRect().AnchoredPosition().x == Approx(150));

    slider.LerpCount = 0;
    slider.SetValue(1.5f, 0.1f, false);
    CHECK(front.FillAmount() == 1);

    slider.LerpCount = 30;
    for (const auto& [from, to] : {std::pair{0.4f, 0.9f}, {0.9f, 0.4f}}) {
        slider.SetValue(to, from, true);
        run(5);
        // Switching the object off and on interrupts the transition after a few of its 30 steps.
        // Both bars must then show the final value, whether it rose or fell.
        for (const bool isShown : {false, true}) slider.Owner().SetActive(isShown);
        CHECK(front.FillAmount() == to);
        CHECK(back.GetRect().Size().x == Approx(200 * to - 2));
    }
}

TEST_CASE("slider lerp: a transition takes its time at any frame rate") {
    for (const int rate : {20, 30, 60, 120}) {
        CAPTURE(rate);
        Stage stage;
        auto& slider = stage.Add<SliderLerp>({});
        slider.FrontSlider = &stage.Add<UIImage>({0, 0, 200, 10});
        slider.BackSlider = &stage.Add<UIImage>({0, 0, 200, 10});
        slider.LerpSpeed = 0.3f;
        slider.SetValue(0.5f, 1, false);
        int frames = 0;
        // The trailing bar arrives at 200 * 0.5 - 2 = 98. One second of frames is the limit, in
        // case it never does.
        for (; slider.BackSlider->GetRect().Size().x > 98 && frames < rate; ++frames) Engine::Step(1.0 / rate);
        // One frame of error is allowed, plus a little for rounding. At 20 frames a second, 0.3
        // seconds are 6 frames, so 5 to 7 pass.
        CHECK(std::abs(static_cast<double>(frames) / rate - 0.3) <= 1.01 / rate);
    }
}

TEST_CASE("countdowns: one that has ended already reports it once") {
    Stage stage;
    Stage::Step();
    for (const int ago : {0, 1, 600}) {
        CAPTURE(ago);
        int ends = 0;
        auto& timer = stage.Add<CountDownTimer>({});
        timer.UIText = &stage.Add<UIText>({});
        timer.OnTimerEnd = {&timer, [&ends] { ends += 1; }};
        timer.SetEndTime(-ago);
        auto& mask = stage.Add<MaskCountDown>({});
        mask.UIMask = &stage.Add<UIImage>({});
        mask.OnTimerEnd = {&mask, [&ends] { ends += 10; }};
        mask.SetEndTime(static_cast<float>(-ago), 5);
        auto& clock = stage.Add<TimeDownText>({});
        // This one takes a point in time, while the other two take the seconds left. The extra
        // 0.01 puts the end in the past even when ago is 0.
        clock.SetParam(theClock.unscaledTime - ago - 0.01, true, {&clock, [&ends](const UserData&) { ends += 100; }});
        InputStage::Wait(3);
        // Each widget adds its own digit, so a missing or repeated report shows which one it was:
        // a second report from the mask would give 121.
        CHECK(ends == 111);
    }
}

TEST_CASE("countdown: seven days are exact to the second, and it restarts from its own callback") {
    constexpr int Week = 7 * 24 * 3600;
    Stage stage;
    auto& timer = stage.Add<CountDownTimer>({});
    UIText& text = stage.Add<UIText>({0, 0, 200, 20});
    timer.UIText = &text;
    int ends = 0;
    timer.OnTimerEnd = {&timer, [&] {
                            // Restarts only after the first end, as otherwise the countdown would
                            // never finish.
                            if (++ends == 1) timer.SetEndTime(2, "[", "]");
                        }};
    // Calls Update directly with a chosen frame length, so tens of thousands of frames need no
    // engine steps.
    const auto run = [&](int frames, float seconds) {
        theClock.deltaTime = seconds;
        while (frames-- > 0) timer.Update();
    };

    // A float could not tell these frames from none.
    timer.SetEndTime(Week);
    // Near 604800 neighbouring floats are 1/16 second apart, so taking off 1/60 would round back
    // to the same number. These frames make 600.5 seconds and leave 604199.5, shown rounded down
    // as 167:49:59.
    run(60 * 600 + 30, 1 / 60.0f);
    CHECK(text.GetText() == "167:49:59");
    // The remaining 604199 whole seconds are 24167 frames of 25 and 24 frames of 1. Half a second
    // is left: the text already shows zero, but the end has not come.
    run((Week - 601) / 25, 25);
    run((Week - 601) % 25, 1);
    CHECK(text.GetText() == "00:00:00");
    CHECK(ends == 0);

    run(1, 1);
    CHECK(ends == 1);
    // The new countdown of 2 seconds has 1.5 left, shown as 1 between the new prefix and suffix.
    run(1, 0.5f);
    CHECK(text.GetText() == "[00:00:01]");
    CHECK(text.Owner().IsActiveSelf());
    run(10, 0.5f);
    CHECK(ends == 2);
    CHECK_FALSE(text.Owner().IsActiveSelf());
}

TEST_CASE("countdown: the end waits for the text, and a callback may destroy the timer") {
    Stage stage;
    const Ref<CountDownTimer> timer = &stage.Add<CountDownTimer>({});
    UIImage& progress = stage.Add<UIImage>({});
    timer->UIText = &stage.Add<UIText>({});
    timer->InitSlider(nullptr, &progress, 60);
    timer->SetEndTime(15);
    // The bar fills with the time that has passed: (60 - 15) / 60.
    CHECK(progress.FillAmount() == 0.75f);

    timer->OnTimerEnd = {timer.Get(), [&] { DestroyNow(&timer->Owner()); }};
    timer->SetEndTime(0);
    // While the text is hidden the timer must not end, although no time is left. Its callback
    // would destroy it, so the reference shows whether the callback has run.
    timer->UIText->Owner().SetActive(false);
    InputStage::Wait(3);
    REQUIRE(timer);
    timer->UIText->Owner().SetActive(true);
    Stage::Step();
    CHECK_FALSE(timer);
}

TEST_CASE("cooldown mask: drains by its share, and restarts from its callback") {
    Stage stage;
    auto& mask = stage.Add<MaskCountDown>({});
    mask.UIMask = &stage.Add<UIImage>({});
    int ends = 0;
    mask.OnTimerEnd = {&mask, [&] {
                           // The total is 0 here, so the mask cannot divide by it and must still
                           // reach its end.
                           if (++ends == 1) mask.SetEndTime(0.1f, 0);
                       }};
    mask.SetEndTime(2, 4);
    InputStage::Wait(50);
    // 50 frames of 0.02 seconds leave 1 of the 2 seconds, a quarter of the total of 4. The next
    // 100 frames cover that second and the restarted 0.1.
    CHECK(mask.UIMask->FillAmount() == Approx(0.25));
    InputStage::Wait(100);
    CHECK(ends == 2);
}

TEST_CASE("binder: follows a root bone, a plain object, and a UI element") {
    InputStage input;
    Camera& camera = Scenes::Active().Add("camera").Add<Camera>();
    camera.GetTransform().SetPosition({0, 0, -10});
    CameraKit::getMainCamera = [&camera] { return &camera; };

    SceneObject& figure = Scenes::Active().Add("figure");
    Transform& bone = figure.AddChild("bone").GetTransform();
    bone.SetPosition({1, 2, 0});
    figure.Add<SkinnedMeshRenderer>().rootBone = &bone;
    auto& binder = input.stage.Add<UIBinderTransform>({});
    const auto follow = [&](Transform& bound) {
        // The target is changed while the binder is off, so that enabling it starts with the new
        // one.
        binder.SetEnabled(false);
        binder.binderTrans = &bound;
        binder.SetEnabled(true);
        Stage::Step();
        return WorldToScreen(binder.GetTransform().Position());
    };

    // The figure itself stands at the origin. The label must go to the root bone of its renderer,
    // at (1, 2, 0).
    CHECK(Length(follow(figure.GetTransform()) - WorldToScreen(bone.Position(), &camera)) < 0.01f);
    // A UI element needs no projection. The middle of a 400 by 300 screen is (200, 150), and the
    // offset (10, 20) leads to (210, 170).
    CHECK(follow(input.stage.Add<UIImage>({10, 20, 0, 0}).GetTransform()) == Vector2{210, 170});
    CHECK(Length(follow(bone) - WorldToScreen(bone.Position(), &camera)) < 0.01f);

    // The figure has no child of this name, so the binder falls back to the root bone.
    binder.binderName = "nobody";
    CHECK(Length(follow(figure.GetTransform()) - WorldToScreen(bone.Position(), &camera)) < 0.01f);
    CameraKit::getMainCamera = nullptr;
}

namespace {
// Moves the camera in the same phase of the frame in which a follower could already have read its
// position.
class CameraPan : public Component {
    TYPE(CameraPan, Component)
    void LateUpdate() override { GetTransform().SetPosition(GetTransform().Position() + Vector3{0.2f, 0, 0}); }
};
REGISTER(CameraPan)
}

TEST_CASE("binder: a label keeps up with a camera that moves in late updates, whichever is enabled first") {
    for (const bool isCameraFirst : {true, false}) {
        InputStage input;
        Camera& camera = Scenes::Active().Add("camera").Add<Camera>();
        camera.GetTransform().SetPosition({0, 0, -10});
        CameraKit::getMainCamera = [&camera] { return &camera; };
        // Adding the pan before or after the binder is enabled covers both orders of their
        // updates. A label placed before the camera moves would be 0.2 units behind, far beyond
        // the tolerance.
        if (isCameraFirst) camera.Owner().Add<CameraPan>();
        Transform& figure = Scenes::Active().Add("figure").GetTransform();
        auto& binder = input.stage.Add<UIBinderTransform>({});
        binder.SetEnabled(false);
        binder.binderTrans = &figure;
        binder.SetEnabled(true);
        if (!isCameraFirst) camera.Owner().Add<CameraPan>();

        InputStage::Wait(5);
        CHECK(Length(WorldToScreen(binder.GetTransform().Position()) - WorldToScreen(figure.Position(), &camera)) <
            0.01f);
        CameraKit::getMainCamera = nullptr;
    }
}

TEST_CASE("binder: a rectangle keeps its offset from a world object, and stays when the object is gone") {
    Stage stage;
    SceneObject& figure = Scenes::Active().Add("figure");
    UIRect& label = stage.Add<UIImage>({}).GetRect();
    auto& binder = stage.Add<Bind3DTo2D>({});
    binder.MovingObj = &figure.GetTransform();
    binder.FollowingObj = &label;
    binder.Offset = {0, 2, 0};

    figure.GetTransform().SetPosition({5, 6, 7});
    Stage::Step();
    // The offset is added in world space and the result goes straight to the rectangle: 6 + 2 = 8,
    // with no camera involved.
    CHECK(label.Position() == Vector3{5, 8, 7});

    DestroyNow(&figure);
    Stage::Step();
    CHECK(label.Position() == Vector3{5, 8, 7});
}

TEST_CASE("device tilt: the target's rest position is recorded on waking, and switching on is logged") {
    // Starts inactive, so that adding the component does not wake it yet. The position set below
    // is therefore the one recorded.
    SceneObject& target = Scenes::Active().Add("root").AddChild("target", false);
    auto& tilt = target.Add<MobileScreenOrientation>();
    tilt.Target = &target;
    target.GetTransform().SetLocalPosition({1, 2, 3});
    target.SetActive(true);
    CHECK(tilt.m_DefaultPos == Vector3{1, 2, 3});

    // Capturing starts after the waking, and the gyro is switched off first, so the logged line
    // comes from switching it on here.
    log::Capture logged;
    tilt.m_DefaultRotation = {0, 1.5f, -2};
    tilt.DisableGyro();
    tilt.EnableGyro();
    CHECK(tilt.m_IsEnabled);
    CHECK(logged.Has("m_EnableRotation:(0.000, 1.500, -2.000)"));
}
