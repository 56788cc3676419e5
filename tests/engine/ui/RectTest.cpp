/*
 * Checks how UI rectangles are placed and how a canvas is scaled, mostly by working out each
 * result a second way and comparing the two. The random cases draw from one seeded generator that
 * they share, so the numbers a case gets depend on which cases ran before it. Plain follows a
 * chain of rectangles from the outermost inward, using only the layout values that each UIRect
 * reports. Cases that need a canvas build a Stage and step it after changing the canvas mode or
 * scaler, before they read positions; the others work on prefabs without one.
 */
#include "Stage.h"

#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Random.h"
#include "engine/scene/SceneText.h"
#include "engine/ui/core/CanvasScaler.h"

#include <doctest/doctest.h>

using namespace engine;

namespace {
Random dice(7);
// Braces evaluate from left to right, so x is rolled before y. Two Roll calls in one argument list
// have no such fixed order, so a test must not assume which of them came first.
Vector2 Roll(float low, float high) { return {dice.Range(low, high), dice.Range(low, high)}; }

// The comparison is strict, so a NaN in either vector makes it false and the check fails.
bool AreNear(const Vector2& a, const Vector2& b, float tolerance = 0.01f) { return Distance(a, b) < tolerance; }

// A reference implementation in double precision, without matrices. Computes a rectangle's world corners.
struct Plain {
    double x = 0, y = 0, cosine = 1, sine = 0, scale = 1; // the world pose of the pivot
    // The edges are measured from the pivot, before scaling. A default Plain has no size, so the
    // anchors of the outermost rectangle add nothing and its size is its SizeDelta alone.
    double minX = 0, minY = 0, width = 0, height = 0;

    // Takes u and v as fractions of the width and height. The offset from the pivot is scaled and
    // rotated, then added to the pivot's world position.
    Vector2 Corner(double u, double v) const {
        const double a = (minX + width * u) * scale, b = (minY + height * v) * scale;
        return {static_cast<float>(x + a * cosine - b * sine), static_cast<float>(y + a * sine + b * cosine)};
    }
    // Derives a child's pose from this one. With a parent 500 wide whose minX is -250, anchors at
    // 0.2 and 0.8 lie at -150 and 150; a SizeDelta of 30 makes the child 330 wide, and a pivot of
    // 0.5 puts its own minX at -165.
    Plain Below(const UIRect& rect, double degrees, double factor) const {
        const Vector2 low = rect.AnchorMin(), high = rect.AnchorMax(), pivot = rect.Pivot();
        Plain child;
        child.width = width * (high.x - low.x) + rect.SizeDelta().x;
        child.height = height * (high.y - low.y) + rect.SizeDelta().y;
        child.minX = -pivot.x * child.width;
        child.minY = -pivot.y * child.height;
        const double left = minX + width * low.x, right = minX + width * high.x;
        const double bottom = minY + height * low.y, top = minY + height * high.y;
        // The pivot sits between the anchors at its own fraction, then moves by the anchored
        // position. Only the parent's scale applies here: the child's own factor works around its
        // pivot and so cannot move it.
        const double a = (left + (right - left) * pivot.x + rect.AnchoredPosition().x) * scale;
        const double b = (bottom + (top - bottom) * pivot.y + rect.AnchoredPosition().y) * scale;
        child.x = x + a * cosine - b * sine;
        child.y = y + a * sine + b * cosine;
        const double angle = degrees * 3.14159265358979 / 180;
        // The angle sum formulas add the child's rotation to the parent's without ever storing the
        // total angle.
        child.cosine = cosine * std::cos(angle) - sine * std::sin(angle);
        child.sine = sine * std::cos(angle) + cosine * std::sin(angle);
        child.scale = scale * factor;
        return child;
    }
};
}

TEST_CASE("UI rectangles: nested corners match a reference implementation") {
    for (int round = 0; round < 200; ++round) {
        UIRect* rect = &UIRect::Of(SceneObject::NewPrefab("top"));
        Plain plain;
        std::vector<std::pair<UIRect*, std::pair<float, float>>> chain;
        for (int depth = 0; depth < 4; ++depth) {
            const float degrees = dice.Range(-180.0f, 180.0f), scale = dice.Range(0.5f, 2.0f);
            rect->SetLocalEulerAngles({0, 0, degrees});
            rect->SetLocalScale(Vector3::One * scale);
            rect->SetAnchors(Roll(0, 0.5f), Roll(0.5f, 1));
            rect->SetPivot(Roll(-0.5f, 1.5f));
            // The upper offsets begin above the highest lower offset, so the size never turns
            // negative.
            rect->SetOffsets(Roll(-50, 50), Roll(60, 200));
            chain.push_back({rect, {degrees, scale}});
            rect = &UIRect::Of(rect->Owner().AddChild("child"));
        }
        chain[0].first->SetSizeDelta({500, 300}); // the descendants must follow
        // The outermost rectangle must come first, because each Plain is built from the one before
        // it.
        for (auto& [at, pose] : chain) {
            plain = plain.Below(*at, pose.first, pose.second);
            const auto corners = at->WorldCorners();
            // Lower left, upper left, upper right, lower right: the order in which WorldCorners
            // returns them.
            const double order[4][2] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
            for (size_t i = 0; i < 4; ++i)
                CHECK(AreNear(plain.Corner(order[i][0], order[i][1]), {corners[i].x, corners[i].y}, 0.05f));
        }
        DestroyNow(&chain[0].first->Owner());
    }
}

TEST_CASE("UI rectangles: each setter changes only its own value") {
    Stage stage;
    for (int round = 0; round < 100; ++round) {
        UIRect& rect = UIRect::Of(stage.root.AddChild("rect"));
        const Vector2 min = Roll(0, 0.5f), max = Roll(0.5f, 1), pivot = Roll(0, 1);
        rect.SetAnchorMin(min);
        rect.SetAnchorMax(max);
        rect.SetPivot(pivot);
        CHECK(rect.AnchorMin() == min);
        CHECK(rect.AnchorMax() == max);
        CHECK(rect.Pivot() == pivot);
        // A new rectangle has no anchored position and a size delta of 100 by 100, and moving its
        // anchors or pivot must leave both alone.
        CHECK(rect.AnchoredPosition() == Vector2());
        CHECK(rect.SizeDelta() == Vector2{100, 100});

        const Vector2 low = Roll(-50, 50), high = Roll(60, 90);
        rect.SetOffsetMin(low);
        rect.SetOffsetMax(high);
        // Both offsets are read only after both were set, so the second setter must not disturb
        // the first.
        CHECK(AreNear(rect.OffsetMin(), low));
        CHECK(AreNear(rect.OffsetMax(), high));

        const Vector2 size = rect.Size();
        const Vector3 place{dice.Range(-100.0f, 100.0f), dice.Range(-100.0f, 100.0f), 5};
        rect.SetPosition(place);
        CHECK(Distance(rect.Position(), place) < 0.01f);
        CHECK(rect.Size() == size);
        rect.SetAnchoredPosition({3, 4});
        CHECK(rect.Position() != place);
        CHECK(rect.AnchoredPosition() == Vector2{3, 4});

        // The width must become 77 whatever the anchors are, so the size delta has to make up for
        // the stretch between them.
        rect.SetSizeWithCurrentAnchors(Axis::Horizontal, 77);
        CHECK(rect.Size().x == doctest::Approx(77));
        for (RectEdge edge : {RectEdge::Left, RectEdge::Right, RectEdge::Top, RectEdge::Bottom}) {
            rect.SetInsetAndSizeFromParentEdge(edge, 10, 30);
            const Vector3 origin = rect.LocalPosition();
            const Rect own = rect.LocalRect(), around = stage.canvas.GetRect().LocalRect();
            // Both local rectangles are measured from their own pivots. Adding the child's local
            // position brings its edges into the parent's space, where the gaps can be read off.
            const Vector2 toLow = own.Min() + Vector2{origin.x, origin.y} - around.Min();
            const Vector2 toHigh = around.Max() - own.Max() - Vector2{origin.x, origin.y};
            // Indexed by the value of RectEdge, so the entries must stay in the order left, right,
            // top, bottom. The y axis points up, which makes the top inset the gap at the high
            // end.
            const float insets[] = {toLow.x, toHigh.x, toHigh.y, toLow.y};
            CHECK(insets[static_cast<int>(edge)] == doctest::Approx(10).epsilon(0.001));
        }
        CHECK(AreNear(rect.Size(), {30, 30}));
    }
}

TEST_CASE("UI rectangles: prefabs and clones are arranged before they wake") {
    SceneObject* object = nullptr;
    const std::string error = ReadPrefab(R"({"name": "panel",
        "components": [{"type": "UIRect", "sizeDelta": [200, 100]}],
        "children": [{"name": "bar", "components": [{"type": "UIRect",
            "anchorMin": [0, 0], "anchorMax": [1, 0.5], "sizeDelta": [-20, 0], "anchoredPosition": [0, 5]}]}]})",
        object);
    REQUIRE(error == "");
    SceneObject& clone = object->Clone();
    for (SceneObject* panel : {object, &clone}) {
        const UIRect& bar = UIRect::Of(*panel->Find("bar"));
        // The panel is 200 by 100, so the bar is 200 - 20 = 180 wide and 100 * 0.5 = 50 high. Its
        // anchors span -50 to 0 vertically; the middle is -25, and the anchored 5 raises it to
        // -20.
        CHECK(bar.Size() == Vector2{180, 50});
        CHECK(bar.LocalPosition() == Vector3{0, -20, 0});
    }

    SceneObject& plain = SceneObject::NewPrefab("plain");
    plain.GetTransform().SetLocalPosition({7, 8, 9});
    // Giving a plain object a rectangle must keep the local position it already had.
    CHECK(UIRect::Of(plain).LocalPosition() == Vector3{7, 8, 9});
    UIRect& child = UIRect::Of(plain.AddChild("child"));
    child.SetAnchors({1, 1}, {1, 1});
    child.Owner().SetParent(&clone, false); // keeps its anchors under the new parent
    // The clone is 200 by 100 around its centre, so its upper right corner, where both anchors
    // are, lies at 100, 50.
    CHECK(child.LocalPosition() == Vector3{100, 50, 0});
    DestroyNow(object);
    DestroyNow(&plain);
}

TEST_CASE("UI rectangles: an authored reference to a graphic's transform survives waking") {
    SceneObject* prefab = nullptr;
    const char* text = R"({"name": "a", "components": [{"type": "SkinnedMeshRenderer", "rootBone": "a/b"}],
        "children": [{"name": "b", "components": [{"type": "UIImage"}]}]})";
    REQUIRE(ReadPrefab(text, prefab) == "");

    SceneObject& clone = prefab->Clone();
    // The text gives "b" an image but no UIRect. The reference must still point to the rectangle
    // of the clone's own "b", neither to an earlier transform nor to the prefab's child.
    CHECK(clone.Get<SkinnedMeshRenderer>()->rootBone.Get() == &UIRect::Of(*clone.Find("b")));
    DestroyNow(prefab);
}

TEST_CASE("canvas scaler: each match mode gives its scale factor") {
    // The test never sets a reference size on the scaler, so these must equal its default.
    const double width = 1334, height = 750;
    for (Vector2 screen : {Vector2{1334, 750}, {800, 480}, {2048, 1536}, {720, 1280}})
        for (float match : {0.0f, 0.3f, 1.0f}) {
            Stage stage(static_cast<int>(screen.x), static_cast<int>(screen.y));
            CanvasScaler& scaler = stage.root.Add<CanvasScaler>();
            scaler.matchWidthOrHeight = match;
            const double w = screen.x / width, h = screen.y / height;
            // Listed in the order of the ScreenMatchMode values: a blend, the smaller ratio, the
            // larger ratio. For 800 by 480 the ratios are about 0.6 and 0.64, and a match of 0.3
            // blends them to about 0.61. Only the blend depends on match.
            const double expected[] = {std::pow(w, 1 - match) * std::pow(h, match), std::min(w, h), std::max(w, h)};
            for (int mode = 0; mode < 3; ++mode) {
                scaler.screenMatchMode = static_cast<ScreenMatchMode>(mode);
                Stage::Step();
                CHECK(stage.canvas.ScaleFactor() == doctest::Approx(expected[mode]).epsilon(1e-4));
                const UIRect& rect = stage.canvas.GetRect();
                CHECK(AreNear(rect.Size() * stage.canvas.ScaleFactor(), screen));
                CHECK(AreNear({rect.WorldCorners()[2].x, rect.WorldCorners()[2].y}, screen));
            }
        }
}

TEST_CASE("UI rectangles: screen and local positions convert both ways") {
    Stage stage;
    Camera& camera = Scenes::Active().Add("camera").Add<Camera>();
    camera.GetTransform().SetPosition({3, 4, -20});
    camera.GetTransform().SetEulerAngles({10, 40, 5});
    UIRect& rect = UIRect::Of(stage.root.AddChild("rect"));
    rect.SetLocalEulerAngles({30, 20, 45});
    rect.SetAnchoredPosition({30, -20});

    for (bool isSeenByCamera : {false, true}) {
        stage.canvas.mode = isSeenByCamera ? CanvasMode::Camera : CanvasMode::Overlay;
        stage.canvas.camera = &camera;
        Stage::Step();
        // The overlay has no event camera, and the conversions below then take a null view.
        const Camera* view = stage.canvas.EventCamera();
        CHECK((view != nullptr) == isSeenByCamera);
        const auto corners = stage.canvas.GetRect().WorldCorners(); // the canvas fills the screen
        CHECK(AreNear(WorldToScreen(corners[0], view), {0, 0}, 0.1f));
        CHECK(AreNear(WorldToScreen(corners[2], view), {400, 300}, 0.1f));
        for (int round = 0; round < 50; ++round) {
            // The rectangle reaches 50 from its pivot and the points up to 80, so they fall both
            // inside and outside.
            const Vector2 point = Roll(-80, 80),
                          pixel = WorldToScreen(rect.TransformPoint({point.x, point.y, 0}), view);
            const auto found = rect.ScreenToLocal(pixel, view);
            REQUIRE(found);
            CHECK(AreNear(*found, point, 0.1f));
            CHECK(rect.ContainsScreenPoint(pixel, view) == rect.LocalRect().Contains(*found));
        }
    }
    stage.canvas.mode = CanvasMode::Overlay;
    Stage::Step();
    rect.SetLocalEulerAngles({0, 90, 0});
    // Turned by 90 degrees, its plane runs along the line of sight, so a pixel has no single point
    // on it and the result is empty.
    CHECK(!rect.ScreenToLocal({200, 150})); // seen edge-on
}

TEST_CASE("UI rectangles: a scale of zero never produces NaN") {
    Stage stage;
    UIRect& flat = UIRect::Of(stage.root.AddChild("flat"));
    flat.SetLocalScale({2, 2, 0});
    flat.SetAnchoredPosition({10, 20});
    UIRect& inner = UIRect::Of(flat.Owner().AddChild("inner"));
    inner.SetAnchoredPosition({5, 5});
    inner.SetLocalEulerAngles({0, 0, 90});
    // In the space of flat's parent, 3, 4 turns to -4, 3, moves to 1, 8, doubles to 2, 16 and ends
    // at 12, 36. The way back must ignore the lost depth instead of dividing by zero.
    const Vector3 world = inner.TransformPoint({3, 4, 0}), local = inner.InverseTransformPoint(world);
    CHECK(AreNear({local.x, local.y}, {3, 4}));
    CHECK(local.z == 0);
    CHECK(AreNear(*inner.ScreenToLocal({world.x, world.y}), {3, 4}));
    inner.SetPosition({world.x, world.y, 0});
    CHECK(AreNear({inner.Position().x, inner.Position().y}, {world.x, world.y}));

    flat.SetLocalScale({});
    CHECK(!inner.ScreenToLocal({10, 10}));
    // A NaN is not equal to itself, so comparing the result with itself fails if one appears.
    CHECK(inner.InverseTransformPoint({10, 10, 10}) == inner.InverseTransformPoint({10, 10, 10}));
}
