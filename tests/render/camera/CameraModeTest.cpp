/*
 * Checks the arithmetic of camera modes, value lerps and splines against results worked out by
 * hand. Most tests use a bare mode without a scene: a setter gives a target and a factor, Update
 * moves the value, and a getter returns either the present value or, with true, the one it is
 * heading for. The scatter test needs a whole game camera, because the view limits how far it may
 * wander.
 */
#include "engine/scene/Random.h"
#include "render/Stage.h"

using namespace morvane;
using enum ECameraLockZoomFlag;

namespace {
std::unique_ptr<CameraMode> NewMode() { return std::unique_ptr<CameraMode>(Create<CameraMode>()); }
// Lets the field of view, a plain number, share the table's Vector3 getter.
Vector3 AsVector(float value) { return {value, 0, 0}; }
}

TEST_CASE("camera mode: every offset follows the closed form of its lerp") {
    using Mode = CameraMode&;
    // Each row pairs a setter with the getter that shows its effect. An offset and its lock offset
    // share a getter, since that returns their sum.
    const struct {
        const char* name;
        void (*set)(Mode, float value, bool bAmount, float fLerp);
        Vector3 (*get)(Mode, bool bFinal);
        // What a value of 1 adds to the getter's result. The lock offsets for the angles are
        // crossed: pitch adds to y, yaw takes from x and roll takes from z.
        Vector3 perUnit;
    } offsets[] = {
        {"trans",
            [](Mode m, float v, bool a, float l) {
                m.SetCurrentTransOffset({v, 0, -v}, a, l);
            },
            [](Mode m, bool f) { return m.GetCurrentTrans(f); }, {1, 0, -1}},
        {"lock trans",
            [](Mode m, float v, bool a, float l) {
                m.SetLockCameraOffset({0, v, 0}, a, l);
            },
            [](Mode m, bool f) { return m.GetCurrentTrans(f); }, {0, 1, 0}},
        {"look-at",
            [](Mode m, float v, bool a, float l) {
                m.SetCurrentLookAtOffset({v, v, 0}, a, l);
            },
            [](Mode m, bool f) { return m.GetCurrentLookAt(f); }, {1, 1, 0}},
        {"lock look-at",
            [](Mode m, float v, bool a, float l) {
                m.SetLockCameraLookAtOffset({0, 0, v}, a, l);
            },
            [](Mode m, bool f) { return m.GetCurrentLookAt(f); }, {0, 0, 1}},
        {"angles",
            [](Mode m, float v, bool a, float l) {
                m.SetCurrentEulerAngle({v, 0, 0}, a, l);
            },
            [](Mode m, bool f) { return m.GetCurrentEulerAngle(true, f); }, {1, 0, 0}},
        {"pitch", [](Mode m, float v, bool a, float l) { m.SetLockPitchOffset(v, a, l); },
            [](Mode m, bool f) { return m.GetCurrentEulerAngle(true, f); }, {0, 1, 0}},
        {"yaw", [](Mode m, float v, bool a, float l) { m.SetLockYawOffset(v, a, l); },
            [](Mode m, bool f) { return m.GetCurrentEulerAngle(true, f); }, {-1, 0, 0}},
        {"roll", [](Mode m, float v, bool a, float l) { m.SetLockRollOffset(v, a, l); },
            [](Mode m, bool f) { return m.GetCurrentEulerAngle(true, f); }, {0, 0, -1}},
        {"up",
            [](Mode m, float v, bool a, float l) {
                m.SetCurrentUp({0, v, 0}, a, l);
            },
            [](Mode m, bool f) { return m.GetCurrentUp(f); }, {0, 1, 0}},
        {"lock up",
            [](Mode m, float v, bool a, float l) {
                m.SetLockUpOffset({v, 0, 0}, a, l);
            },
            [](Mode m, bool f) { return m.GetCurrentUp(f); }, {1, 0, 0}},
        {"fov", [](Mode m, float v, bool a, float l) { m.SetCurrentFov(v, a, l); },
            [](Mode m, bool f) { return AsVector(m.GetCurrentFov(f)); }, {1, 0, 0}},
        {"lock fov", [](Mode m, float v, bool a, float l) { m.SetLockFovOffset(v, a, l); },
            [](Mode m, bool f) { return AsVector(m.GetCurrentFov(f) - 45); }, {1, 0, 0}},
    };

    for (const auto& offset : offsets) {
        CAPTURE(std::string(offset.name));
        const auto mode = NewMode();
        // A factor of 0 sets the value at once, with no Update.
        offset.set(*mode, 2, false, 0);
        CHECK(Distance(offset.get(*mode, false), offset.perUnit * 2) < 1e-5f);

        // As an amount, 10 is added to the 2 already there, so the lerp heads for 12.
        offset.set(*mode, 10, true, 3);
        CHECK(Distance(offset.get(*mode, true), offset.perUnit * 12) < 1e-5f);
        for (int frame = 0; frame < 25; ++frame) mode->Update(0.02f);
        // Each frame closes 3 * 0.02 = 6% of the gap, so after 25 frames 10 * 0.94^25, about 2.13,
        // is left, and the value is about 9.87.
        const auto expected = static_cast<float>(12 - 10 * std::pow(1 - 3 * 0.02, 25));
        CHECK(Distance(offset.get(*mode, false), offset.perUnit * expected) < 1e-4f);
    }
}

TEST_CASE("value lerps: a ping-pong turns once and keeps its first return point") {
    const auto mode = NewMode();
    // Goes from 45 up by 10. One short Update reaches 55, and the old 45 becomes the new target.
    mode->SetCurrentFov(10, true, 0.5f, true);
    mode->Update(0.02f);
    CHECK(mode->GetCurrentFov(false) == 55); // an upward float ping-pong jumps
    CHECK(mode->GetCurrentFov(true) == 45);

    FloatLerp down;
    down.value = 70;
    // Must come before the value moves, because this call notes 70 as the point to return to.
    down.SetPingpong(true);
    down.toValue = 60;
    down.fFactor = 0.5f;
    // Each Update halves the gap of 10, which leaves 10 / 64, about 0.16: still too far away to
    // turn.
    for (int i = 0; i < 6; ++i) down.Update(1);
    // A second call on the way down must not replace the return point 70 with the present 60.16.
    down.SetPingpong(true);
    CHECK(down.value == 60 + 10 / 64.0f);
    // The next halving would leave about 0.08, which is near enough: the value lands on 60 and the
    // target becomes 70.
    down.Update(1);
    CHECK(down.value == 60);
    CHECK(down.toValue == 70);

    // A vector turns within the square root of 0.1.
    mode->SetLockCameraOffset({8, 0, 0}, false, 0.5f, true);
    // Four halvings of 8 leave 0.5, which is above the limit of about 0.32. The fifth leaves 0.25,
    // so the value lands on 8 and turns.
    for (int i = 0; i < 4; ++i) mode->Update(1);
    CHECK(mode->GetLockCameraOffset(false).x == 7.5f);
    mode->Update(1);
    CHECK(mode->GetLockCameraOffset(false).x == 8);
    // 0.5 * 100 is far more than the whole way, but the step is cut to the gap, so the value lands
    // on 0 without passing it.
    mode->Update(100);
    CHECK(mode->GetLockCameraOffset(false).x == 0);

    ColorLerp color;
    color.Reset();
    color.toValue = {1, 0.5f, 0, 0};
    color.Update(0.5f);
    // Half the way from the opaque black that Reset leaves: the alpha falls from 1 to 0.5 while
    // red and green rise.
    CHECK(color.value == Color{0.5f, 0.25f, 0, 0.5f});
}

TEST_CASE("camera mode: position and field of view stay within their locks until Reset") {
    const auto mode = NewMode();
    // The limits come in reverse order and must still act as 2 to 8.
    mode->SetLockZoom(PosY, 8, 2);
    mode->SetLockZoom(Fov, {30, 50});
    mode->SetLockZoom(PosX, 0, 1); // never enabled
    // Count and 200 are no real flags; enabling or setting them must change nothing.
    for (auto flag : {PosY, Fov, Count, ECameraLockZoomFlag(200)}) mode->EnableLockZoom(flag, true);
    mode->SetLockZoom(ECameraLockZoomFlag(200), 1, 2);
    CHECK(!mode->IsEnableLockZoom(Count));

    engine::Random random(3);
    for (int i = 0; i < 200; ++i) {
        const float base = random.Range(-20.0f, 20.0f), outer = random.Range(-5.0f, 5.0f);
        mode->SetCurrentTrans({base, base, 0});
        mode->SetExternOffset({outer, outer, 0});
        mode->SetLockFovOffset(base);
        // The lock applies to the sum: a base of 10 and an outer offset of -5 give 5, where
        // clamping the base first would give 3. X has limits too, but they aren't enabled.
        CHECK(mode->GetCurrentTrans(false) == Vector3{base + outer, std::clamp(base + outer, 2.0f, 8.0f), 0});
        CHECK(mode->GetCurrentFov(true) == std::clamp(45 + base, 30.0f, 50.0f));
    }

    mode->SetCurrentEulerAngle({270, -200, 90});
    // Reset drops the locks as well, or the height would read 2 here instead of 0. It keeps the
    // angles, which are read back within half a turn: 270 as -90 and -200 as 160.
    mode->Reset();
    CHECK(mode->GetCurrentTrans(false) == Vector3::Zero);
    CHECK(mode->GetCurrentFov(false) == 45);
    CHECK(mode->GetCurrentEulerAngle(true, false) == Vector3{-90, 160, 90});
}

TEST_CASE("camera mode: the look-at point lies on the ground, whatever the extern angles") {
    const auto mode = NewMode();
    mode->SetCurrentTrans({1, 10, 0});
    mode->SetCurrentEulerAngle({45, 0, 0});
    mode->SetExternEulerAngleOffset({20, 20, 0});
    // From a height of 10, a view 45 degrees down meets the ground 10 further on. The extern
    // angles would move that point if they were counted.
    CHECK(Distance(mode->GetCurrentLookAt(false), Vector3{1, 0, 10}) < 1e-4f);
    CHECK(mode->GetCurrentEulerAngle(false, false) == Vector3{45, 0, 0});

    // A level view never meets the ground, however it is turned and rolled.
    for (float yaw = -180; yaw < 180; yaw += 7) {
        // Turning and rolling can leave a tiny slope by rounding, which must not put the point far
        // away; the result is the zero vector.
        mode->SetCurrentEulerAngle({0, yaw, 20});
        CHECK(mode->GetCurrentLookAt(false) == Vector3());
    }
}

TEST_CASE("camera mode: the scatter wanders within its amplitude, and returns before a rivet point leaves the view") {
    GameCamera& camera = stage::SpawnCamera();
    CameraMode& mode = *camera.GetCurrentMode();
    mode.SetLookFocusScatter({0, 20, 0}, 2, 0.5f);

    auto widestYaw = [&] {
        float widest = 0;
        for (int frame = 0; frame < 1000; ++frame) {
            // Steps the camera directly, so 1000 frames cover 50 s of wandering.
            camera.ForceUpdate(0.05f);
            widest = std::max(widest, std::abs(mode.GetCurrentEulerAngle(true, false).y));
        }
        return widest;
    };
    const float free = widestYaw();
    // Shows that the scatter uses much of its amplitude; otherwise the bound of 9 at the end would
    // prove little.
    CHECK(free > 12);
    CHECK(free <= 20);

    // The two points lie about 5 degrees inside the left and right margins.
    mode.ResetLockOffsets();
    // Applies the reset pose without letting time pass, so the scatter hasn't moved yet.
    camera.ForceUpdate(0);
    // Half the height of the view is tan 22.5 degrees at distance 1, and the aspect makes it half
    // the width. The margin lies at 0.9 of that.
    const float margin = std::atan(0.9f * std::tan(22.5f * ToRadians) * camera.GetCamera()->Aspect());
    // The camera is 12 away from the origin, so this is how far to the side the points must be to
    // appear at that angle.
    const float aside = 12 * std::tan(margin - 5 * ToRadians);
    mode.AddScatterRivetPoint({aside, 0, 0});
    mode.AddScatterRivetPoint({-aside, 0, 0});
    // A turn of 5 degrees brings a point to the margin; the other 4 leave room for turning back.
    CHECK(widestYaw() < 9);
}

TEST_CASE("spline: times follow the distances, and segments are Bezier curves") {
    const Quaternion quarter = Quaternion::Euler(0, 90, 0);
    // The first two keys share a position, so the second is dropped, and index 2 finds the last
    // key.
    const TRSpline::KeyFrame keys[] = {{{0, 0, 0}, {}, {0, 0, 4}, {}}, {{0, 0, 0}, {}, {}, {}},
        {{3, 0, 0}, quarter, {}, {}}, {{3, 4, 0}, quarter, {}, {}}};
    TRSpline spline;
    spline.SetKeys(0, keys);
    // At speed 0 the path would take for ever, so it is not valid.
    CHECK(!spline.IsValid());
    spline.SetKeys(2, keys);
    CHECK(spline.GetKeyByIndex(2).position == Vector3{3, 4, 0});
    CHECK(spline.GetKeyByIndex(3).position == Vector3::Zero);
    CHECK(spline.GetKeyByIndex(-1).position == Vector3::Zero);

    // At speed 2 the straight 3 units take 1.5 s and the next 4 take 2 s. Halfway through the
    // first segment its tangent of 4 counts for three eighths, which gives z = 1.5. Times outside
    // the path, and NaN, give one of its ends.
    const std::pair<float, Vector3> points[] = {{-1, {}}, {0.75f, {1.5f, 0, 1.5f}}, {1.5f, {3, 0, 0}},
        {2.5f, {3, 2, 0}}, {9, {3, 4, 0}}, {std::nanf(""), {3, 4, 0}}};
    for (const auto& [time, expected] : points) {
        Vector3 position;
        Quaternion rotation;
        CHECK(spline.Evaluate(time, position, rotation));
        CHECK(Distance(position, expected) < 1e-5f);
    }

    // New keys start at time 0, however far the old path had come.
    Transform& transform = Scenes::Active().Add("dolly").GetTransform();
    CHECK(spline.Update(&transform, 3));
    spline.SetKeys(2, keys);
    // Halfway through the first segment the quarter turn is at 45 degrees. Had the time gone on
    // from 3, the path would be over and the angle 90.
    CHECK(spline.Update(&transform, 0.75f));
    CHECK(Angle(transform.Rotation(), Quaternion::Euler(0, 45, 0)) < 0.01f);

    // The step that passes the end still places the transform there and returns true; the next one
    // returns false.
    CHECK(spline.Update(&transform, 100));
    CHECK(transform.Position() == Vector3{3, 4, 0});
    CHECK(!spline.Update(&transform, 1));
}

TEST_CASE("camera mode: a glide of the angles takes the short way") {
    const auto mode = NewMode();
    mode->SetCurrentEulerAngle({170, -170, 90});
    // 190 is the same angle as -170, so x and y have only 20 degrees to go, through 180. The long
    // way would take them through 0 and fail the checks below.
    mode->SetCurrentEulerAngle({190, 170, 0}, false, 5);
    for (int frame = 0; frame < 50; ++frame) {
        const Vector3 angles = mode->GetCurrentEulerAngle(true, false);
        CHECK(std::abs(angles.x) >= 170);
        CHECK(std::abs(angles.y) >= 170);
        CHECK(std::abs(angles.z) <= 90);
        mode->Update(0.02f);
    }
    CHECK(mode->GetCurrentEulerAngle(true, true) == Vector3{-170, 170, 0});
}
