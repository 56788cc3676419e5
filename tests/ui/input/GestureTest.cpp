/*
 * Drives the game's pointer controls with simulated mouse and touch input: a joystick, a draggable
 * map, a model view, a draggable mask and a swipe area. A test places the control on the stage,
 * moves the pointer and compares positions, the mesh or the callbacks. Many callbacks append words
 * to a shared trace, which Taken hands over and empties, so that one gesture does not show up in
 * the next. Positions count from the middle of a screen of 400 by 300.
 */
#include "config/settings/GlobalSetting.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "InputStage.h"
#include "ui/input/BubbleJoystick.h"
#include "ui/input/DragableMask.h"
#include "ui/input/DragFitImage.h"
#include "ui/input/InputEvent.h"
#include "ui/input/UISwapEvent.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {

struct MapStage : InputStage {
    // The map starts centred, so on each axis it can move by half of what it exceeds the screen: a
    // width of 441 leaves 20.5 pixels on either side.
    DragFitImage& AddMap(const Vector2& size) {
        auto& map = Add<DragFitImage>({-size.x / 2, -size.y / 2, size.x, size.y});
        map.DragTrasnforms = map.DragContains = {&map.GetTransform()};
        map.SetInputTouchEnable(true);
        return map;
    }
    static Vector2 Where(const Component& widget) { return UIRect::Of(widget.Owner()).AnchoredPosition(); }
};

// Adds half the cross product of two sides of every triangle. Its length is positive whatever the
// winding, so a piece that is folded over adds to the area instead of cancelling out.
float AreaOf(const MeshBuilder& mesh) {
    float area = 0;
    for (size_t i = 0; i < mesh.Triangles().size(); i += 3) {
        auto corner = [&](size_t k) { return mesh.Vertices()[mesh.Triangles()[i + k]].position; };
        area += Length(Cross(corner(1) - corner(0), corner(2) - corner(0))) / 2;
    }
    return area;
}

}

TEST_CASE_FIXTURE(InputStage, "joystick: appears outside the UI, stops on its circle and stretches toward the finger") {
    stage.Add<UIImage>({100, 100, 50, 50});
    auto& joystick = stage.Add<BubbleJoystick>({0, 0, 40, 40});
    joystick.rockerHandle = &UIRect::Of(joystick.Owner().AddChild("knob"));
    joystick.dragMaxDistance = 100;
    // Empty while nobody steers, otherwise the finger's offset from where it went down.
    std::optional<Vector3> drag;
    joystick.AddCallback({&joystick, [&drag](bool isPressed, Vector3 now, Vector3 start) {
                              drag = isPressed ? std::optional(now - start) : std::nullopt;
                          }});

    player.MoveTo({120, 120});
    player.Press();
    CHECK_FALSE(drag);
    player.Release();

    player.MoveTo({-100, -100});
    player.Press();
    player.MoveTo({-94, -92});
    CHECK(joystick.GetRect().AnchoredPosition() == Vector2{-100, -100});
    CHECK(joystick.Mesh().VertexCount() == 8 * 36);
    CHECK(AreaOf(joystick.Mesh()) == doctest::Approx(40 * 40));
    // The finger is off by (6, 8), which is the direction (0.6, 0.8); the back edge lies 20 the
    // other way, at (-12, -16).
    CHECK(Distance(joystick.Mesh().Vertex(1).position, Vector3{-12, -16, 0}) < 1e-3f); // the middle of the back edge

    player.MoveTo({20, 60});
    // The offset (120, 160) is 200 long and is cut to dragMaxDistance, 100, which leaves (60, 80).
    CHECK(Distance(drag.value(), Vector3{60, 80, 0}) < 1e-3f);
    CHECK(Distance(joystick.rockerHandle->LocalPosition(), Vector3{60, 80, 0}) < 1e-3f);
    const Vector3 tip = joystick.Mesh().Vertices().rbegin()[1].position; // 20 * (2 * (1 + 2 tan²(36/35 * 45°)) - 1)
    CHECK(Distance(tip, Vector3{0.6f, 0.8f, 0} * 107.516f) < 0.02f);

    joystick.subDivision = 2;
    Wait(1);
    CHECK(AreaOf(joystick.Mesh()) == doctest::Approx(40 * 40));

    player.Release();
    CHECK_FALSE(drag);
    CHECK(joystick.Mesh().VertexCount() == 0);
    CHECK(joystick.rockerHandle->LocalScale() == Vector3::Zero);
}

TEST_CASE_FIXTURE(InputStage, "joystick: one thumb steers while the other is on a button, whichever came first") {
    stage.Add<UIImage>({100, 100, 50, 50});
    auto& joystick = stage.Add<BubbleJoystick>({0, 0, 40, 40});
    std::string steps;
    joystick.AddCallback({&joystick, [&steps](bool isPressed, Vector3 now, Vector3 start) {
                              steps += isPressed ? std::to_string(static_cast<int>(now.y - start.y)) + " " : "free ";
                          }});

    player.Touch(2, {120, 120});
    player.Touch(1, {-100, -100});
    player.MoveTouch(1, {-100, -70});
    player.Lift(2);
    player.Touch(3, {0, 0});
    player.Lift(3);
    player.Lift(1);
    // The joystick reports once for each player call after its own touch: 0 for the press, 30 for
    // the move, and 30 again for the three calls that concern other fingers. Finger 2 was down
    // first, so following the first touch would fail here.
    CHECK(steps == "0 30 30 30 30 free ");
}

TEST_CASE_FIXTURE(MapStage, "map: pans on the axes where it is larger, and a border takes the rest of the step") {
    const struct {
        Vector2 size, drag, end;
    } cases[] = {
        {{1000, 1000}, {30, -20}, {30, -20}},
        {{1000, 300}, {30, -20}, {30, 0}},
        {{200, 1000}, {30, -20}, {0, -20}},
        {{200, 200}, {30, -20}, {0, 0}},
        {{441, 1000}, {30, -20}, {20, 0}},
        {{1000, 320}, {30, -20}, {0, -10}},
    };
    for (const auto& [size, drag, end] : cases) {
        DragFitImage& map = AddMap(size);
        player.MoveTo({});
        player.Press();
        // The whole drag is one move, so a border on one axis also costs the other its share: the
        // map 441 wide stops at 20 with y still 0, and the one 320 high stops at -10 with x still
        // 0.
        player.MoveTo(drag);
        CHECK(Where(map) == end);
        player.Release();
        DestroyNow(&map.Owner());
    }
}

TEST_CASE_FIXTURE(MapStage, "map: glides to rest, ignores touches on other widgets, and halves its way to a position") {
    DragFitImage& map = AddMap({2000, 2000});
    stage.Add<UIImage>({100, 100, 50, 50});
    player.Drag({120, 120}, {0, 0});
    CHECK(Where(map) == Vector2{});

    player.Drag({}, {40, 0});
    Wait(30);
    const Vector2 rest = Where(map);
    // More than twice the 40 that were dragged, so the map went on after the release.
    CHECK(rest.x > 80);
    Wait(5);
    CHECK(Where(map) == rest);

    // Switching touch off also puts the map back in the middle. The steps below count from there:
    // 50 is half of 100, and each later frame covers half of what remains.
    map.SetInputTouchEnable(false);
    CHECK(Where(map) == Vector2{});

    int ends = 0;
    // The way back is started from within the first callback, so ends counts the arrival of the
    // nested move alone.
    map.SetPosition({100, 0}, {&map, [&] { map.SetPosition({0, 0}, {&map, [&ends] { ++ends; }}); }});
    for (const float x : {50.0f, 75.0f, 87.5f}) {
        Wait(1);
        CHECK(Where(map).x == x);
    }
    Wait(30);
    CHECK(ends == 1);
    CHECK(std::abs(Where(map).x) < 2);

    log::Capture captured;
    // With its anchors no longer together in the middle, the map makes SetPosition log a
    // complaint.
    map.GetRect().SetAnchorMax({1, 1});
    map.SetPosition({100, 0});
    Wait(1);
    CHECK(captured.Has("图片的锚点不是在中心点"));
    DestroyNow(&map.Owner());
}

TEST_CASE_FIXTURE(MapStage, "map: stays where it is held still, also if it was gliding") {
    DragFitImage& map = AddMap({4000, 4000});
    map.m_DragInertiaTime = 0.5f;
    for (const float way : {40.0f, -40.0f}) {
        player.MoveTo({});
        player.Press();
        player.MoveTo({way, 0});
        // The finger rests for ten frames, so the speed of its move must be forgotten by the
        // release.
        Wait(10);
        player.Release();
        Wait(5);
        CHECK(Where(map).x == way);

        player.Drag({}, {way, 0});
        Wait(5);
        player.Press();
        Wait(10);
        const Vector2 held = Where(map);
        // Two drags of 40 make 80, so beyond 100 the map was gliding when the press caught it.
        CHECK(std::abs(held.x) > 100);
        player.Release();
        Wait(5);
        CHECK(Where(map) == held);
        // Off and on again centres the map for the other direction.
        map.SetInputTouchEnable(false);
        map.SetInputTouchEnable(true);
    }
}

TEST_CASE_FIXTURE(MapStage, "map: stands still during a guide, and forgets a touch that ends in one") {
    auto group = std::make_shared<Guide::GuideGroup>();
    REQUIRE(ReadJson(R"({"vTriggers": [{"Guid": 1, "nextGuid": 2}], "vSteps": [{"Guid": 2}]})",
                valueType<Guide::GuideGroup>, group.get()) == "");
    group->Init();
    auto& guides = Guide::GuideSystem::getInstance();
    DragFitImage& map = AddMap({2000, 2000});
    map.OnTouchEndCallback.Add(&map, [] { trace += "end "; });
    trace.clear();

    player.MoveTo({});
    player.Press();
    // The guide begins with the finger already down, so both the move and the release fall into
    // it.
    REQUIRE(guides.OnTrigger(&group->vTriggers[0], nullptr, false));
    player.MoveTo({50, 0});
    player.Release();
    guides.OverGuide(true);
    CHECK(Where(map) == Vector2{});

    player.MoveTo({-100, 0});
    player.Press();
    player.MoveTo({-90, 0});
    // The new touch counts from its own start, -100 to -90. The single "end " below belongs to it,
    // as the release during the guide reported none.
    CHECK(Where(map) == Vector2{10, 0});
    player.Release();
    CHECK(Taken() == "end ");
}

TEST_CASE_FIXTURE(InputStage, "model view: tells swipes, rotations, clicks and long presses apart") {
    log::Capture quiet;
    auto& view = Add<InputEvent>({-200, -150, 400, 300});
    view.OnSwapLeft.Add(&view, [] { trace += "left "; });
    view.OnSwapRight.Add(&view, [] { trace += "right "; });
    view.OnClick.Add(&view, [] { trace += "click "; });
    view.OnRotationBegin.Add(&view, [] { trace += "begin "; });
    view.OnRotation.Add(&view, [](float pixels) { trace += std::to_string(static_cast<int>(pixels)) + " "; });
    view.OnRotationEnd.Add(&view, [] { trace += "end "; });
    view.OnLongTimePress.Add(&view, [](const UserData&) { trace += "long "; });
    auto gesture = [&](int heldFrames, const Vector2& to) {
        trace.clear();
        player.MoveTo({});
        player.Press();
        Wait(heldFrames);
        player.MoveTo(to);
        player.Release();
        return Taken();
    };
    // No GlobalSetting exists yet, and the view reports nothing at all.
    CHECK(gesture(10, {120, 0}) == "");

    auto* setting = Create<GlobalSetting>();
    setting->OnEnable();
    // A finger that moves to the right reports a swipe to the left. 100 pixels are enough and 99
    // are not, and a diagonal of 120 by 120 is no swipe either.
    CHECK(gesture(0, {100, 0}) == "left ");
    CHECK(gesture(0, {-120, 30}) == "right ");
    CHECK(gesture(0, {99, 0}) == "");
    CHECK(gesture(0, {120, 120}) == "");
    // Holding for ten frames first turns the same kind of move into a rotation.
    CHECK(gesture(10, {120, 0}) == "begin 120 end ");
    CHECK(gesture(0, {}) == "click ");
    CHECK(gesture(80, {}) == "long click ");
    DestroyNow(setting);
}

TEST_CASE_FIXTURE(MapStage, "draggable mask: follows one axis between its limits") {
    auto& mask = Add<DragableMask>({-50, -50, 100, 100});
    mask.Init(true, -10, 25);
    player.Drag({}, {40, 40});
    CHECK(Where(mask) == Vector2{25, 0});

    mask.Init(false, -10, 25);
    player.Drag({}, {40, -40});
    CHECK(Where(mask) == Vector2{25, -10});
}

TEST_CASE_FIXTURE(InputStage, "swipe: a drag reports the side on which it ends, and a vertical one nothing") {
    auto& swipe = Add<UISwapEvent>({-100, -100, 200, 200});
    swipe.OnSwapLeft = {&swipe, [] { trace += "left"; }};
    swipe.OnSwapRight = {&swipe, [] { trace += "right"; }};

    // One pixel to the side at the end decides the matter, although the path is almost vertical.
    for (const auto& [x, expected] : {std::pair{-1.0f, "left"}, {1.0f, "right"}, {0.0f, ""}}) {
        player.MoveTo({0, -50});
        player.Press();
        player.MoveTo({0, 0});
        player.MoveTo({x, 50});
        player.Release();
        CHECK(Taken() == expected);
    }
}
