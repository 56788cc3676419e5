/*
 * Drives scroll views with simulated pointers, touches and wheel turns, and checks where the
 * content ends up. ScrollStage builds a view with content pinned to its upper left corner, so the
 * content's y position is the distance scrolled down from the top. Most cases change something,
 * step the engine, and then read the position, the velocity or the events. The screen, the input
 * and the clock are globals, so a case that stops the clock must start it again.
 */
#include "Stage.h"

#include "engine/scene/Random.h"
#include "engine/ui/controls/ScrollArea.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/layout/LayoutElement.h"

#include <doctest/doctest.h>

using namespace engine;

namespace {
class CountingView : public ScrollArea {
    TYPE(CountingView, ScrollArea)
public:
    int layouts = 0;
    // Counts the calls, so a test can tell a layout that is repeated when needed from one that
    // runs every frame.
    void LayoutComplete() override { ++layouts; }
};
REGISTER(CountingView)

// A scroll view whose content is anchored to its upper left corner.
struct ScrollStage : Stage {
    Player player;
    // Must stay declared before content, because members are initialized in this order and content
    // is created under the view's object.
    ScrollView& view;
    UIRect& content;

    // The view is centred on the stage. With the default sizes 1000 - 200 = 800 of the content is
    // hidden, so y runs from 0 at the top to 800 at the end.
    explicit ScrollStage(const Vector2& viewSize = {300, 200}, const Vector2& contentSize = {300, 1000})
        : view(Add<ScrollView>({-viewSize.x / 2, -viewSize.y / 2, viewSize.x, viewSize.y})),
          content(UIRect::Of(view.Owner().AddChild("content"))) {
        content.SetAnchors({0, 1}, {0, 1});
        content.SetPivot({0, 1});
        content.SetAnchoredPosition({});
        content.SetSizeDelta(contentSize);
        view.Owner().Add<Graphic>();
        view.SetContent(&content);
        // Completes the first layout, so that tests begin with a settled view.
        Step();
    }
    // Grows as the view scrolls down, and is negative when the content is pulled below its top.
    float Y() const { return content.AnchoredPosition().y; }
    // Steps until the content stops moving, and returns the number of frames.
    int Rest() {
        // Rest is five frames in a row without the slightest change. These are part of the count,
        // so 5 is the least it returns; content that never stops gives 5000, which fails the
        // callers' limits.
        int frames = 0, still = 0;
        for (Vector2 before; still < 5 && frames < 5000; ++frames) {
            before = content.AnchoredPosition();
            Step();
            still = before == content.AnchoredPosition() ? still + 1 : 0;
        }
        return frames;
    }
};
}

TEST_CASE("scrolling: content follows the pointer, with growing resistance past its ends") {
    ScrollStage stage({300, 500});
    // The view is 500 high and needs a taller screen than the default.
    theScreen.height = 800;
    Stage::Step();
    stage.player.MoveTo({0, 0});
    stage.player.Press();
    stage.player.MoveTo({0, 10});
    CHECK(std::abs(stage.Y()) < 0.01f); // movement counts from where the drag began
    stage.player.MoveTo({50, 40});
    CHECK(stage.Y() == doctest::Approx(30));
    // The content is as wide as the view, so any sideways movement is past its end. Resistance
    // turns 50 into about 25, and the result approaches but never reaches the view's width of 300.
    CHECK(stage.content.AnchoredPosition().x == doctest::Approx(300 * (1 - 1 / (50 * 0.55 / 300 + 1))));
    stage.player.MoveTo({0, -90});
    // The same formula with the view's height: 100 * 0.55 / 500 = 0.11, and 500 * (1 - 1 / 1.11) =
    // 49.55.
    CHECK(stage.Y() == doctest::Approx(-49.55).epsilon(0.001)); // 100 beyond the end

    stage.view.movementType = MovementType::Clamped;
    // The pointer moves by one unit after each change of type, so that the drag is worked out
    // again under the new rule.
    stage.player.MoveTo({0, -91});
    CHECK(std::abs(stage.Y()) < 0.01f);
    stage.view.movementType = MovementType::Unrestricted;
    stage.player.MoveTo({0, -90});
    CHECK(stage.Y() == doctest::Approx(-100));
    stage.player.Release();
}

TEST_CASE("scrolling: a flick moves the content from its first frame, and goes on, at any frame rate") {
    for (const double frame : {0.02, 0.033, 0.05}) {
        ScrollStage stage({300, 200}, {300, 10000});
        const Vector2 start = theScreen.Size() / 2 - Vector2{0, 80};
        theInput.PressTouch(1, start);
        Engine::Step(frame);
        float way = 0;
        // The finger moves at 1500 units a second for less than 0.1 seconds. Frames of 0.033 give
        // three moves and a way of 148.5; frames of 0.05 give a single move.
        for (double time = frame; time < 0.1; time += frame) {
            way = static_cast<float>(time * 1500);
            theInput.MoveTouch(1, start + Vector2{0, way});
            // The last move and the release reach the engine in the same frame, so that move must
            // still count.
            if (time + frame >= 0.1) theInput.ReleaseTouch(1);
            Engine::Step(frame);
        }
        const float released = stage.Y();
        // The content may lag behind the finger by the drag threshold, as movement before the drag
        // begins is not scrolled.
        CHECK(released >= way - stage.player.events.dragThreshold - 1);
        stage.Rest();
        CHECK(stage.Y() > released + 50);
    }
}

TEST_CASE("scrolling: of two fingers, the last that drags moves the content") {
    ScrollStage stage;
    Player& player = stage.player;
    // Without inertia only the fingers move the content, so the positions below are exact sums.
    stage.view.inertia = false;
    player.Touch(1, {-50, -50});
    player.MoveTouch(1, {-50, -40});
    player.MoveTouch(1, {-50, -10});
    CHECK(stage.Y() == doctest::Approx(30));

    player.Touch(2, {50, -50});
    player.MoveTouch(2, {50, -40});
    player.MoveTouch(1, {-50, 40});
    // The second finger has taken over the drag, so the first one's movement is ignored although
    // it is still down.
    CHECK(stage.Y() == doctest::Approx(30));
    player.Lift(1);
    player.MoveTouch(2, {50, 10});
    // The second finger's drag began at -40, so reaching 10 adds 50 to the 30 already scrolled.
    CHECK(stage.Y() == doctest::Approx(80));
    player.Lift(2);
}

TEST_CASE("scrolling: clamped content that becomes shorter stays in view, and code may place it outside") {
    ScrollStage stage;
    stage.view.movementType = MovementType::Clamped;
    stage.content.SetAnchoredPosition({0, 800});
    Stage::Step();
    stage.content.SetSizeDelta({300, 500});
    Stage::Step();
    // Content 500 high in a view of 200 can scroll by 300 at most, so the old 800 is pulled back.
    CHECK(stage.Y() == doctest::Approx(300));

    stage.content.SetAnchoredPosition({0, -700}); // slides in
    Stage::Step();
    // Clamping must not undo a position that code has set, so the next frame leaves it untouched.
    CHECK(stage.Y() == -700);
}

TEST_CASE("scrolling: inertia decays at the deceleration rate") {
    ScrollStage stage({300, 200}, {300, 100000});
    stage.view.velocity = {0, 1000};
    for (int frame = 1; frame <= 50; ++frame) {
        Stage::Step();
        // A frame lasts 0.02 seconds and the velocity falls to 0.135 of itself each second, so
        // after 50 frames 135 of the 1000 is left.
        CHECK(stage.view.velocity.y == doctest::Approx(1000 * std::pow(0.135, frame * 0.02)).epsilon(0.001));
    }
    // The distance is the sum of the velocity over the frames, which is close to its integral.
    double distance = 0;
    // Each frame moves by the velocity after its decay, so the sum starts at frame 1. It gives
    // about 423, slightly below the integral's 432.
    for (int frame = 1; frame <= 50; ++frame) distance += 0.02 * 1000 * std::pow(0.135, frame * 0.02);
    CHECK(stage.Y() == doctest::Approx(distance).epsilon(0.001));
    CHECK(distance == doctest::Approx(1000 * (0.135 - 1) / std::log(0.135)).epsilon(0.03));
    theClock.timeScale = 0; // scrolling uses unscaled time
    Stage::Step();
    // The clock is shared, so the scale is restored before the check.
    theClock.timeScale = 1;
    CHECK(stage.Y() > distance + 1);
}

TEST_CASE("scrolling: content always comes to rest within its ends") {
    Random dice(8);
    for (int round = 0; round < 150; ++round) {
        const Vector2 size{dice.Range(50.0f, 300.0f), dice.Range(50.0f, 250.0f)};
        ScrollStage stage(size, {dice.Range(20.0f, 600.0f), dice.Range(20.0f, 1500.0f)});
        // The range starts at 1, which leaves out the movement type with value 0.
        stage.view.movementType = static_cast<MovementType>(dice.Range(1, 4));
        stage.view.horizontal = dice.Range(0, 2);
        // Only a roll of 0 turns inertia off, so most rounds have it.
        stage.view.inertia = dice.Range(0, 5);
        stage.content.SetPivot({dice.Range(0.0f, 1.0f), dice.Range(0.0f, 1.0f)});
        stage.player.MoveTo({});
        stage.player.Press();
        for (int i = 0; i < 5; ++i) stage.player.MoveTo({dice.Range(-150.0f, 150.0f), dice.Range(-140.0f, 140.0f)});
        stage.player.Release();
        CHECK(stage.Rest() < 600);
        // The content can be smaller than the view, for example 20 wide in 300. The checks hold
        // for it too, so ContentBounds must then still cover the view.
        const Rect view = stage.view.ViewBounds(), content = stage.view.ContentBounds();
        // An axis that cannot scroll is not checked.
        if (stage.view.horizontal) CHECK(content.x <= view.x + 0.5f);
        if (stage.view.horizontal) CHECK(content.Max().x >= view.Max().x - 0.5f);
        CHECK(content.y <= view.y + 0.5f);
        CHECK(content.Max().y >= view.Max().y - 0.5f);
    }
}

TEST_CASE("scrolling: moving or scaling an ancestor does not affect the content") {
    ScrollStage stage;
    stage.content.SetAnchoredPosition({0, 400});
    Stage::Step();
    int changes = 0;
    stage.view.valueChanged.Add(&stage.view, [&changes](const Vector2&) { ++changes; });

    // A scale of 0 leaves the view without an inverse transform, and the odd factors invite
    // rounding errors. The position must still be exactly 400 afterwards, with no event.
    for (float scale : {0.0f, 0.013f, 0.7f, 1.0f}) {
        stage.view.GetRect().SetLocalScale(Vector3::One * scale);
        stage.view.GetRect().SetAnchoredPosition({scale * 1234.567f, scale * 77.7f});
        Stage::Step();
    }
    CHECK(stage.Y() == 400);
    CHECK(changes == 0);
}

TEST_CASE("scrolling: LayoutComplete is called again after a resize or a new viewport") {
    Stage stage;
    CountingView& view = stage.Add<CountingView>({0, 0, 10, 10});
    UIRect& viewport = UIRect::Of(view.Owner().AddChild("viewport"));
    Stage::Step();
    CHECK(view.layouts == 1);

    view.GetRect().SetSizeDelta({50, 50});
    Stage::Step();
    CHECK(view.layouts == 2);

    view.SetViewport(&viewport);
    Stage::Step();
    Stage::Step();
    // Two frames pass but only one call is added: the new viewport causes a single layout.
    CHECK(view.layouts == 3);
}

TEST_CASE("scrolling: valueChanged reports every change, whatever its cause") {
    ScrollStage stage;
    std::vector<Vector2> heard;
    stage.view.valueChanged.Add(&stage.view, [&heard](const Vector2& position) { heard.push_back(position); });
    Stage::Step();
    CHECK(heard.empty());
    stage.content.SetAnchoredPosition({0, 400});
    Stage::Step();
    Stage::Step();
    REQUIRE(heard.size() == 1);
    // The vertical position is 1 at the top and 0 at the end, so 400 of 800 gives 0.5. Two frames
    // passed, yet the change is reported once.
    CHECK(heard[0].y == doctest::Approx(0.5));
    stage.content.SetSizeDelta({300, 600});
    Stage::Step();
    REQUIRE(heard.size() == 2);
    // The content did not move, but now only 400 is hidden, so the same y is the end.
    CHECK(heard[1].y == doctest::Approx(0));

    stage.view.Owner().SetActive(false);
    stage.view.Owner().SetActive(true);
    Stage::Step();
    // Switching the view off and on changes no position and must not be reported.
    CHECK(heard.size() == 2);
    stage.view.Owner().SetActive(false);
    stage.view.Owner().SetActive(true);
    stage.content.SetAnchoredPosition({0, 200}); // before the first layout
    Stage::Step();
    CHECK(heard.size() == 3);

    stage.view.SetNormalizedPosition(Axis::Vertical, 0.75f);
    // A quarter of the hidden 400 lies above the view, and the content moves at once, without a
    // step.
    CHECK(stage.Y() == doctest::Approx(100));
    CHECK(stage.view.NormalizedPosition(Axis::Vertical) == doctest::Approx(0.75));
    stage.content.SetSizeDelta({300, 100}); // all content is visible, so the position is 0 or 1
    CHECK((stage.view.NormalizedPosition().y == 0 || stage.view.NormalizedPosition().y == 1));
}

TEST_CASE("scrolling: the wheel scrolls along the free axis") {
    ScrollStage stage;
    stage.view.scrollSensitivity = 10;
    stage.view.horizontal = false;
    stage.player.MoveTo({});
    stage.player.Wheel(-3);
    CHECK(stage.Y() == doctest::Approx(30));
    stage.view.horizontal = true;
    stage.view.vertical = false;
    stage.content.SetSizeDelta({1000, 200});
    stage.content.SetAnchoredPosition({});
    stage.player.Wheel(3);
    // With only the horizontal axis free the wheel moves x instead, and here a positive turn moves
    // the content left, toward its far end.
    CHECK(stage.content.AnchoredPosition().x == doctest::Approx(-30));

    stage.view.vertical = true;
    stage.view.horizontal = false;
    stage.view.movementType = MovementType::SizeLimit;
    stage.content.SetSizeDelta({300, 150});
    stage.content.SetAnchoredPosition({});
    stage.player.Wheel(-3);
    // The content is 150 high in a view of 200. With SizeLimit, content that fits does not scroll.
    CHECK(stage.Y() == 0);
}

TEST_CASE("scrolling: scroll bars show and set the position, and shrink the viewport") {
    ScrollStage stage;
    UIRect& viewport = UIRect::Of(stage.view.Owner().AddChild("viewport"));
    // Pinned at the upper left, the viewport gives up space at the right and the bottom, where the
    // bars are.
    viewport.SetPivot({0, 1});
    stage.content.Owner().SetParent(&viewport.Owner(), false);
    stage.content.SetAnchors({0, 1}, {1, 1});
    stage.content.SetOffsets({0, -1000}, {0, 0});
    ScrollBar* bars[2];
    for (Axis axis : BothAxes) {
        ScrollBar& bar = stage.Add<ScrollBar>({0, 0, 20, 20}, &stage.view.Owner());
        bar.Owner().Add<Graphic>();
        UIRect& handle = stage.Add<Graphic>({0, 0, 0, 0}, &bar.Owner()).GetRect();
        handle.SetOffsets({}, {});
        bar.SetHandle(&handle);
        if (axis == Axis::Vertical) {
            // The bar's value then grows upward, like the view's vertical position, which is 1 at
            // the top.
            bar.SetDirection(SlideDirection::BottomToTop);
            bar.GetRect().SetAnchors({1, 0}, {1, 1});
            bar.GetRect().SetOffsets({-20, 0}, {0, 0});
        } else {
            bar.GetRect().SetAnchors({0, 0}, {1, 0});
            bar.GetRect().SetOffsets({0, 0}, {0, 20});
        }
        stage.view.SetScrollBar(axis, &bar);
        bars[static_cast<int>(axis)] = &bar;
    }
    stage.view.SetViewport(&viewport);
    // A bar's visibility changes the viewport, which changes the width of the stretched content,
    // so the layout gets a few frames to settle.
    for (int i = 0; i < 3; ++i) Stage::Step();
    ScrollBar &across = *bars[0], &along = *bars[1];
    CHECK(!across.Owner().IsActiveSelf()); // the content is as wide as the viewport
    CHECK(along.Owner().IsActiveSelf());
    CHECK(viewport.Size() == Vector2{280, 200});
    CHECK(along.GetRect().Size() == Vector2{20, 200});
    // The handle shows the visible share, 200 of 1000.
    CHECK(along.Size() == doctest::Approx(0.2));
    CHECK(along.Value() == doctest::Approx(1));

    stage.player.MoveTo({140, 80}); // the handle is 40 high and travels 160
    stage.player.Press();
    stage.player.MoveTo({140, 40});
    // The handle moves 40 of its 160, a quarter of the way. Unlike a drag of the content, this
    // counts from the press itself.
    CHECK(along.Value() == doctest::Approx(0.75));
    CHECK(stage.Y() == doctest::Approx(200));
    stage.player.Release();
    stage.player.Click({140, -90}); // outside the handle: scrolls one page
    // One page is the view's height, 200 of the hidden 800, so the value drops by 0.25.
    CHECK(along.Value() == doctest::Approx(0.5));
    CHECK(stage.Rest() < 10);

    // While overscrolled, the handle shrinks and the bar does not pull the content back.
    stage.view.SetNormalizedPosition(Axis::Vertical, 1);
    stage.player.MoveTo({0, 50});
    stage.player.Press();
    stage.player.MoveTo({0, 35});
    stage.player.MoveTo({0, -65});
    // The drag begins at 35 and goes 100 past the top, which resistance reduces to about 43. The
    // handle then stands for roughly 157 of 1000.
    CHECK(stage.Y() < -30);
    CHECK(along.Size() < 0.19f);
    CHECK(along.Value() == 1);
    stage.player.Release();

    stage.content.SetAnchors({0, 1}, {0, 1});
    stage.content.SetSizeDelta({290, 150}); // fits once the vertical bar is hidden
    for (int i = 0; i < 100; ++i) Stage::Step();
    // While the vertical bar shows, the viewport is 280 wide and 290 does not fit. But 150 fits
    // even in a height of 180, so the vertical bar goes, and with 300 available the horizontal one
    // is not needed either.
    CHECK(!across.Owner().IsActiveSelf());
    CHECK(!along.Owner().IsActiveSelf());
    CHECK(viewport.Size() == Vector2{300, 200});
    stage.content.SetSizeDelta({290, 190}); // would need both bars if either were shown
    for (int i = 0; i < 100; ++i) Stage::Step();
    // With both bars the viewport would be 280 by 180 and each bar would justify the other.
    // Without them 300 by 200 holds everything, and the view must stay in that state.
    CHECK(!across.Owner().IsActiveSelf());
    CHECK(!along.Owner().IsActiveSelf());
    stage.content.SetSizeDelta({310, 190});
    for (int i = 0; i < 100; ++i) Stage::Step();
    // A width of 310 needs the horizontal bar, which lowers the viewport to 180. Now 190 no longer
    // fits, so the vertical bar is needed too, and each bar is shortened by the other's 20.
    CHECK(across.Owner().IsActiveSelf());
    CHECK(along.Owner().IsActiveSelf());
    CHECK(viewport.Size() == Vector2{280, 180});
    CHECK(across.GetRect().Size() == Vector2{280, 20});
    CHECK(along.GetRect().Size() == Vector2{20, 180});
}
