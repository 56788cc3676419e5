/*
 * Checks the helpers for transform trees, angles, matrices, Bezier curves, projections,
 * intersections, animation curves and string hashes. The tests that need a scene build a new Tree
 * and look at its transforms by pointer, while the geometry tests use small numbers that can be
 * followed by hand. Many helpers return whether they succeeded and write the result through a
 * reference argument. Several exist in a float and a fixed-point form, and the tests also pin down
 * where the two forms differ.
 */
#include "core/BaseUtil.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "Print.h"

#include <doctest/doctest.h>

using namespace morvane;
using namespace BaseUtil;

namespace {
// Allows for the rounding of sines and roots; results that must be exact are compared with ==
// instead.
bool IsAt(const Vector3& found, const Vector3& expected) { return BaseUtil::Equal(found, expected, 0.0001f); }

// R has A and B; A has forearm (with arm) and LeftArm below it.
struct Tree {
    // Members are initialised in the order of their declaration, so r must come before a and b,
    // and forearm before arm. The tree holds references and pointers and has no destructor, so its
    // end removes nothing from the scene.
    SceneObject& r = Scenes::Active().Add("R");
    SceneObject &a = r.AddChild("A"), &b = r.AddChild("B");
    SceneObject &forearm = a.AddChild("forearm"), &leftArm = a.AddChild("LeftArm"), &arm = forearm.AddChild("arm");
    Transform *root = &r.GetTransform(), *top = &a.GetTransform(), *deep = &arm.GetTransform();
};
}

TEST_CASE("the path of a transform is built up to a root") {
    Tree tree;
    CHECK(GetTransformToPath(tree.deep, tree.root) == "R/A/forearm/arm");
    // The flag decides whether the root's own name is part of the path, which is why the root's
    // path to itself becomes empty further down.
    CHECK(GetTransformToPath(tree.deep, tree.root, false) == "A/forearm/arm");
    // Without a root the path starts at the topmost parent.
    CHECK(GetTransformToPath(tree.deep) == "R/A/forearm/arm");
    CHECK(GetTransformToPath(tree.root, tree.root) == "R");
    CHECK(GetTransformToPath(tree.root, tree.root, false) == "");
    CHECK(GetTransformToPath(nullptr) == "");
}

TEST_CASE("transforms are found by name and by path and by tag") {
    Tree tree;
    // The search begins with the given transform itself, not with its children.
    CHECK(FindTransform(tree.root, "R", 5) == tree.root);
    CHECK(FindTransform(tree.root, "A") == tree.top);
    // The number limits the depth. The object arm lies three levels below R, through A and
    // forearm: a limit of 2 reaches it and a limit of 1 does not.
    CHECK(FindTransform(tree.root, "arm", 1) == nullptr);
    CHECK(FindTransform(tree.root, "arm", 2) == tree.deep);
    CHECK(FindTransform(nullptr, "arm") == nullptr);
    CHECK(FindTransformByPath(tree.root, "A/forearm/arm") == tree.deep);
    // With true the text is followed as a path. With false, forearm is not found, although it
    // exists two levels below R.
    CHECK(FindTransform(tree.root, "A/forearm", true) == &tree.forearm.GetTransform());
    CHECK(FindTransform(tree.root, "forearm", false) == nullptr);
    CHECK(FindTransformByPath(tree.root, "A/A") == tree.top); // a part may name the transform that was reached
    // A slash at either end, a part that matches nothing and an empty path all fail as a whole; no
    // partly reached transform is returned.
    for (auto path : {"/A", "A/", "A/none/arm", ""}) CHECK(FindTransformByPath(tree.root, path) == nullptr);

    std::vector<Transform*> found;
    // Part of a name is enough here, so forearm matches "arm". LeftArm, with its capital A, is not
    // collected.
    CollectSubTransform(tree.root, "arm", found);
    CHECK(found == std::vector{&tree.forearm.GetTransform()}); // the search stops at a match
    CollectSubTransform(tree.root, "arm", found, true);
    CHECK(found.back() == tree.deep);
    // An empty name adds nothing: the list keeps the two entries it had after the second call.
    CollectSubTransform(tree.root, "", found);
    CHECK(found.size() == 2);

    // Both objects get the same tag, so that the starting transform and the name decide. B has the
    // right tag and name but does not lie below A, and the search from A returns null.
    tree.arm.tag = tree.b.tag = "hit";
    CHECK(FindTransformByTag(tree.top, "hit", "arm") == tree.deep);
    CHECK(FindTransformByTag(tree.top, "hit", "B") == nullptr);
    CHECK(IsSubTransform(tree.deep, tree.top));
    // A transform counts as part of its own tree.
    CHECK(IsSubTransform(tree.top, tree.top));
    CHECK(!IsSubTransform(tree.top, tree.deep));
    CHECK(!IsSubTransform(nullptr, tree.top));
}

TEST_CASE("SetActive hides by moving and SetRenderLayer reaches descendants") {
    Tree tree;
    BaseUtil::SetActive(tree.top, false);
    // Hiding moves the transform far away and leaves the object active, so code that asks
    // IsActiveSelf still sees it as active.
    CHECK(tree.top->LocalPosition() == Vector3{-9000, -9000, -9000});
    CHECK(tree.a.IsActiveSelf());
    BaseUtil::SetActive(tree.top, true);
    CHECK(tree.top->LocalPosition() == Vector3());

    // Puts A on the target layer beforehand. SetRenderLayer then does not go below A, so arm keeps
    // layer 0, while B is still changed.
    tree.a.layer = 3;
    SetRenderLayer(&tree.r, 3);
    CHECK(tree.b.layer == 3);
    CHECK(tree.arm.layer == 0); // its parent was already on the layer
    // With false the descendants are left alone.
    SetRenderLayer(&tree.forearm, 4, false);
    CHECK(tree.arm.layer == 0);
}

TEST_CASE("angles are clamped and rays hit the floor plane") {
    // Equal values pass even with a tolerance of 0, so the comparison includes its limit.
    CHECK(BaseUtil::Equal(Vector2{1, 1}, Vector2{1, 1}, 0));
    CHECK(!BaseUtil::Equal(Color{1, 1, 1, 1}, Color{1, 1, 1, 0.98f}));
    // One full turn is taken off or added: 540 - 360 = 180 and -540 + 360 = -180. Both ends of the
    // range are kept with their sign.
    CHECK(ClampAngle(540) == 180);
    CHECK(ClampAngle(-540) == -180);

    // The ray falls from height 4 by 2 per step, so it meets the floor after 2 steps, at x = 2.
    // The optional last argument is the height of the floor. A level ray gives the zero vector,
    // which a caller cannot tell from a hit at the origin.
    CHECK(RayHitPos({0, 4, 0}, {1, -2, 0}) == Vector3{2, 0, 0});
    CHECK(RayHitPos({0, 4, 0}, {1, 2, 0}, 2) == Vector3{-1, 2, 0}); // behind the origin
    CHECK(RayHitPos({0, 4, 0}, {1, 0, 0}) == Vector3());

    FQuaternion rotation;
    CU_GetQuaternionFromDirection({0, 0, 0.01f}, {}, rotation);
    CHECK(rotation == FQuaternion::identity);
    Vector3 direction;
    // With a factor of 0 the result is the direction of the second rotation: 90 degrees about y
    // turn forward into +x.
    CU_GetDirectionFromQuaternionLerp({}, Quaternion::Euler(0, 90, 0), 0, direction);
    CHECK(IsAt(direction, {1, 0, 0}));
    // Angles hold no length, so the way there and back returns the normalised direction.
    CHECK(IsAt(EulersAngleToDirection(DirectionToEulersAngle({3, 1, -2})), engine::Normalize(Vector3{3, 1, -2})));
    // The first argument is the pivot and the second the point. The offset (1, 0, 0) turns into
    // (0, 0, -1), and adding the pivot gives (1, 0, -1).
    CHECK(IsAt(RoateAround({1, 0, 0}, {2, 0, 0}, Vector3::Up, 90), {1, 0, -1}));
}

TEST_CASE("matrix updates leave the other elements unchanged") {
    FMatrix4x4 fixed = FMatrix4x4::TRS({1, 2, 3}, FQuaternion::Euler(0, 90, 0), FVector3::one);
    // Keeps an element of the rotation, to show later that UpdateScale writes to the diagonal and
    // leaves this one as it was.
    FFloat side = fixed(2, 0);
    OffsetPosition(fixed, {1, 0, 0});
    CHECK(fixed.GetColumn(3) == FVector4(2, 2, 3, 1));
    UpdatePosition(fixed, FVector3::zero);
    UpdateScale(fixed, {2, 2, 2});
    CHECK(fixed(0, 0) == 2);
    CHECK(fixed(2, 0) == side);
    Matrix4x4 real = Matrix4x4::TRS({1, 2, 3}, Quaternion::Euler(0, 90, 0), Vector3::One);
    CHECK(IsAt(GetRotation(real) * Vector3::Forward, {1, 0, 0}));
    OffsetPosition(real, {1, 1, 1});
    CHECK(GetPosition(real) == Vector3{2, 3, 4});
}

TEST_CASE("Bezier curves are evaluated in floats and in fixed point") {
    Vector3 a, b{1, 2, 0}, c{2, 0, 0}, d{4, 4, 4};
    // The weights at 0.5 are 1/4, 1/2 and 1/4, so x = 0.5 + 0.5 and y = 1.
    CHECK(Bezier3(0.5f, a, b, c) == Vector3{1, 1, 0});
    CHECK(Bezier4(0, a, b, c, d) == a);
    CHECK(Bezier4(1, a, b, c, d) == d);
    for (float t : {0.0f, 0.3f, 0.75f, 1.0f}) {
        CAPTURE(t);
        // Fixed-point numbers have steps of 0.0001 and round at each multiplication, so the two
        // forms may differ by a few steps.
        CHECK(BaseUtil::Equal(Vector3(FBezier3(t, a, b, c)), Bezier3(t, a, b, c), 0.0005f));
        CHECK(BaseUtil::Equal(Vector3(FBezier4(t, a, b, c, d)), Bezier4(t, a, b, c, d), 0.0005f));
    }
    CHECK(FBezier2(0.5f, {0, 0, 0}, {3, 0, 0}) == FVector3(1.5f, 0, 0));
}

TEST_CASE("points are projected onto lines and planes") {
    float factor, distance;
    // The factor is the distance from the point to the line by default, here 4. With false it is
    // the position along the line, here 3.
    CHECK(ProjectLinePos(factor, {}, {1, 0, 0}, {3, 4, 0}) == Vector3{3, 0, 0});
    CHECK(factor == 4);
    ProjectLinePos(factor, {}, {1, 0, 0}, {3, 4, 0}, false);
    CHECK(factor == 3);

    // The normal has length 5 and the distance is still 2, so it is normalised first. For the same
    // point below the plane the fixed-point form reports -2, so the two are not interchangeable
    // where the sign matters.
    CHECK(ProjectPointOnPlane(distance, Vector3{0, 5, 0}, {}, {1, -2, 3}) == Vector3{1, 0, 3});
    CHECK(distance == 2);
    FFloat fixed;
    CHECK(ProjectPointOnPlane(fixed, FVector3(0, 5, 0), {}, {1, -2, 3}) == FVector3(1, 0, 3));
    CHECK(fixed == -2);
    CHECK(PointDistancePlane(FVector3::up, {}, {1, -2, 3}) == -2);
    // The result is simply 0.5 * 2 = 1.
    CHECK(PointDistancePlane(Vector3{0, 0.5f, 0}, {}, {0, 2, 0}) == 1); // short normals are not lengthened
}

TEST_CASE("lines and planes intersect unless they are parallel") {
    Vector3 crossing;
    // The plane goes through (3, 1, 3), but with an upright normal its height alone counts, so the
    // line going down from 5 stops at y = 1.
    CHECK(LinePlaneIntersection(crossing, {0, 5, 0}, {0, -1, 0}, {0, 1, 0}, {3, 1, 3}));
    CHECK(crossing == Vector3{0, 1, 0});
    CHECK(!LinePlaneIntersection(crossing, {0, 5, 0}, {1, 0, 0}, {0, 1, 0}, {}));

    // The lines have no ends: the crossing lies five direction lengths along the first and behind
    // the start of the second. Raising the second by 1 leaves them skew, which counts as no
    // crossing.
    CHECK(LineLineIntersection(crossing, {}, {1, 0, 0}, {5, 0, 3}, {0, 0, 1}));
    CHECK(crossing == Vector3{5, 0, 0});
    CHECK(!LineLineIntersection(crossing, {}, {1, 0, 0}, {5, 1, 3}, {0, 0, 1}));
    CHECK(!LineLineIntersection(crossing, {}, {1, 0, 0}, {0, 0, 3}, {1, 0, 0}));

    FVector3 fixed;
    CHECK(!LineLineIntersectionF(fixed, {0, 0, 0}, {10, 0, 0}, {5, 0, -1}, {5, 0, 1})); // too far from the start
    // The second line runs from height 7 to 9 and never meets the first in space. It still counts
    // as crossing, because x and z decide, and the height of the result comes from the first line.
    CHECK(LineLineIntersectionF(fixed, {0, 0, 0}, {10, 0, 0}, {0.5f, 7, -1}, {0.5f, 9, 1}));
    CHECK(fixed == FVector3(0.5f, 0, 0));
}

TEST_CASE("segments intersect only within their ends") {
    struct Row {
        Vector2 a, b, c, d;
        // A touch is a crossing at the end of a segment. The 2D function accepts it and the 3D one
        // does not.
        bool crosses, touches;
        Vector2 at;
    };
    for (auto& row : {Row{{0, 0}, {4, 0}, {2, -1}, {2, 1}, true, false, {2, 0}},
             {{0, 0}, {4, 0}, {2, 0}, {2, 1}, true, true, {2, 0}}, {{0, 0}, {4, 0}, {5, -1}, {5, 1}, false, false, {}},
             {{0, 0}, {4, 0}, {0, 1}, {4, 1}, false, false, {}},
             {{0, 0}, {4, 4}, {4, 0}, {0, 4}, true, false, {2, 2}}}) {
        Vector2 flat;
        CHECK(SegLineLineIntersection2D(flat, row.a, row.b, row.c, row.d) == row.crosses);
        CHECK(flat == row.at);
        // Lays the 2D row on a plane at height 3, with y as z, so that both functions run on the
        // same data.
        auto ground = [](const Vector2& p) { return Vector3{p.x, 3, p.y}; };
        Vector3 deep;
        bool crosses = SegLineLineIntersection(deep, ground(row.a), ground(row.b), ground(row.c), ground(row.d));
        CHECK(crosses == (row.crosses && !row.touches));
        // Without a crossing the output is the zero vector, as in the 2D case.
        CHECK(deep == (crosses ? ground(row.at) : Vector3()));
    }
}

TEST_CASE("animation curve queries treat an empty curve like null") {
    AnimationCurve curve{{1, 5}, {3, 2}}, empty;
    for (const AnimationCurve* missing : {static_cast<const AnimationCurve*>(nullptr), &std::as_const(empty)}) {
        CHECK(!IsValidCurve(missing));
        CHECK(GetCurveMaxTime(missing, true) == 0);
        CHECK(GetCurveMinValue(missing) == 0);
        // The third argument is the value to return when there is no curve to evaluate.
        CHECK(EvaluateCurve(missing, 1, 7) == 7);
    }
    CHECK(GetCurveFirstTime(&curve) == 1);
    CHECK(GetCurveMaxTime(&curve, true) == 3);
    CHECK(GetCurveMaxValue(&curve) == 5);
    CHECK(GetCurveMinValue(&curve) == 2);
    // With true, time 0 gives 2, the value of the last key, although the first key holds 5.
    CHECK(EvaluateCurve(&curve, 0, 0, true) == 2);
    curve.postWrapMode = WrapMode::PingPong;
    // A repeating curve has no end, so with true a large fixed time takes its place. Without the
    // flag it is still the time of the last key.
    CHECK(GetCurveMaxTime(&curve, true) == 1000000);
    CHECK(GetCurveMaxTime(&curve) == 3);
    AddCurveKey(curve, 2, 9);
    AddCurveKey(curve, 2, 9); // replaces the key just added
    CHECK(curve.keys.size() == 3);
    CHECK(GetCurveMaxValue(&curve) == 9);
    // The time need not match exactly: 2.005 removes the key at 2.
    RemoveCurveKey(curve, 2.005f);
    CHECK(curve.keys.size() == 2);
}

TEST_CASE("StringToHashID64 takes the first eight bytes") {
    // Must exist before the calls, so that it catches their warnings.
    engine::log::Capture log;
    // The first character becomes the lowest byte: 'a' is 0x61 and 'h' is 0x68.
    CHECK(StringToHashID64("abcdefgh") == 0x6867666564636261);
    CHECK(StringToHashID64("") == 0);
    CHECK(log.Text() == "");
    // A text that is too short gives 0 like an empty one, but it also logs a warning that quotes
    // the text.
    CHECK(StringToHashID64("abc") == 0);
    CHECK(log.Has("warning: 'abc'"));
}
