/*
 * Feeds targets and curves to the curved-world controller and compares the bend it publishes with
 * numbers worked out by hand. AddController wakes a controller, the static SetBlend or SetCurve
 * gives it somewhere to go, and stage::Run moves it there frame by frame. The result is read back
 * from the controller, from the shader globals, or from points sent through CurvedWorld, and one
 * test also looks at the drawn pixels. The calls are static and the globals shared, so it matters
 * which controller was activated last.
 */
#include "render/shaders/CurvedWorld.h"
#include "config/settings/GlobalSetting.h"
#include "render/lighting/GlobalShaderController.h"
#include "render/Stage.h"

using namespace morvane;
using Controller = GlobalShaderController;

namespace {
// The settings come first, because without them a controller bends nothing, as the last test
// shows. The object is placed inactive so that curveType is set before the controller wakes.
Controller& AddController(Controller::ECurveType mode) {
    Keep(*Create<GlobalSetting>()).OnEnable();
    auto& controller = stage::Place<Controller>({}, false);
    controller.curveType = mode;
    controller.Owner().SetActive(true);
    return controller;
}

AnimationCurve Constant(float value, float seconds) { return AnimationCurve::Linear(0, value, seconds, value); }
Vector4 Global(const char* name) { return theShaderGlobals.properties.Get<Vector4>(name); }
Vector3 Bent(const Vector3& point) { return CurvedWorld(stage::Lit()).Bend(point); }
}

TEST_CASE("curved world: a blend approaches its target by the fixed step, and moves what is drawn") {
    Controller& controller = AddController(Controller::ECurveType::Blend);
    Controller::SetBlend({10, -5, 0}, {0, 10, 0});
    stage::Run(50, 0.1);
    // A frame closes 2% of the remaining gap, whatever its length: 0.98^50 is about 0.364, so x
    // has reached about 6.36 of 10.
    CHECK(controller.GetCWBendAxis().x == doctest::Approx(10 * (1 - std::pow(0.98, 50))));

    stage::Run(700);
    controller.SetCurvePivotPointX(5);
    stage::Run(1);
    CHECK(Bent({1, 2, 5}) == Vector3{1, 2, 5});
    // The numbers fit an offset of bend times squared distance over 1000. From the start at z 5, x
    // gets 10 * 20 * 20 / 1000 = 4. The vertical bend starts 10 further on, so y gets -5 * 10 * 10
    // / 1000 = -0.5.
    CHECK(Distance(Bent({0, 0, 25}), Vector3{4, -0.5f, 25}) < 1e-3f);

    stage::LookFlat(12, 6);
    stage::Show(stage::Lit(), {0, 0, 25});
    stage::Show(stage::Lit(), {-9, 0, 25}); // in view only where it is drawn
    const Image bent = stage::Photograph();
    CHECK(bent(10, 5).r > 0);
    CHECK(bent(1, 5).r > 0);
    Controller::EnableCurve(false);
    const Image straight = stage::Photograph();
    CHECK(straight(10, 5).r == 0);
    CHECK(straight(6, 5).r > 0);
}

TEST_CASE("curved world: the level that is shown is bent, and without one the world is straight") {
    Controller &first = AddController(Controller::ECurveType::Blend),
               &second = AddController(Controller::ECurveType::Blend);
    second.Owner().SetActive(false);
    CHECK(Controller::Instance() == &first);
    Controller::SetBlend({9, 0, 0}, {});
    stage::Run(400);
    const float bend = Global("_V_CW_BendAxis").x;
    CHECK(bend > 8.5f);

    first.Owner().SetActive(false);
    // No frame has run since the switch, so the globals have to be cleared by the deactivation
    // itself.
    CHECK(Global("_V_CW_BendAxis") == Vector4());
    second.Owner().SetActive(true);
    first.Owner().SetActive(true);
    CHECK(Global("_V_CW_BendAxis").x == bend);
    first.Owner().SetActive(false);
    first.Owner().SetActive(true); // before the next frame
    stage::Run(1);
    // Had going off and on restarted the blend, the value would now be close to 0.
    CHECK(Global("_V_CW_BendAxis").x >= bend);

    first.Owner().NotifyReuse();
    stage::Run(10);
    // The target must be forgotten along with the progress, or these ten frames would have moved
    // the axis again.
    CHECK(Global("_V_CW_BendAxis") == Vector4());
}

TEST_CASE("curved world: blend curves drive the axis until the longest ends") {
    Controller& controller = AddController(Controller::ECurveType::Blend);
    const AnimationCurve two = Constant(2, 0.5f), three = Constant(3, 1);
    Controller::SetBlend(&two, nullptr, &three, false, true); // the frame time is still 0
    stage::Run(800, 0.125);
    // The x curve lasts 0.5 s but holds its value until the z curve ends at 1 s, so x gets 2 * 1
    // and not 2 * 0.5.
    CHECK(Distance(controller.GetCWBendAxis(), Vector3{2, 0, 3}) < 1e-3f); // relative: value times seconds

    AnimationCurve endless = Constant(-4, 0.1f);
    endless.postWrapMode = WrapMode::Loop;
    Controller::SetBlend(nullptr, &endless, nullptr, true, false);
    stage::Run(800, 0.125);
    // Here the curve's value is itself the target, so y settles at -4 although 100 s go by. The
    // null curves leave x and z alone.
    CHECK(Distance(controller.GetCWBendAxis(), Vector3{2, -4, 3}) < 1e-3f);
}

TEST_CASE("curved world: a pivot turns the road along a circle and then straight on") {
    AddController(Controller::ECurveType::Blend);
    Controller::SetBlend({10, 10, 0}, {});
    stage::Run(10); // these values stay in the globals, and must not bend the next scene

    Controller& controller = AddController(Controller::ECurveType::CurvePivot);
    const AnimationCurve angle = Constant(90, 0.1f), radius = Constant(20, 0.1f);
    Controller::SetCurve(&angle, &radius, nullptr, nullptr, {-5, 0, 10}, true);
    controller.SetCurvePivotPointX(0);
    stage::Run(800);

    CHECK(Bent({1, 0, 10}) == Vector3{1, 0, 10});
    // The circle's centre lies 20 to the left of the pivot, and the point keeps its own offset of
    // 1 to the right: 20 + 1 = 21.
    CHECK(Distance(Bent({1, 0, 25}), Vector3{-20, 0, 10}) == doctest::Approx(21).epsilon(1e-3));
    // A quarter circle of radius 20 is 10 * Pi long and ends at {-20, 0, 30}, heading for -x. The
    // last 7 units run straight on to x -27.
    CHECK(Distance(Bent({0, 0, 10 + 10 * Pi + 7}), Vector3{-27, 0, 30}) < 0.01f);

    engine::Bounds road = CurvedWorld::BendBox({{0, 0, 30}, {1, 1, 30}});
    road.extents += Vector3::One * 0.2f; // it is built from slices
    for (int z = 0; z <= 60; ++z)
        for (const float x : {-1.0f, 1.0f}) CHECK(road.Contains(Bent({x, 1, static_cast<float>(z)})));
}

TEST_CASE("curved world: relative pivot curves add every frame, and a second call keeps the longer duration") {
    AddController(Controller::ECurveType::CurvePivot);
    const AnimationCurve longer = Constant(5, 1), shorter = Constant(1, 0.25f);
    Controller::SetCurve(nullptr, nullptr, &longer, nullptr, {}, true);
    Controller::SetCurve(nullptr, nullptr, &shorter, &shorter, {3, 9, 0}, false);
    stage::Run(20, 0.125);
    CHECK(Global("_V_CW_PivotPoint_2_Position") == Vector4{4, 8, 0, 0});
}

TEST_CASE("curved world: it stands still in a pause") {
    AddController(Controller::ECurveType::CurvePivot);
    // The curves last 10 s, so after five frames they are still running and it is the pause that
    // has to hold them.
    const AnimationCurve growing = Constant(1, 10);
    Controller::SetCurve(&growing, &growing, &growing, nullptr, {}, false);
    stage::Run(5);
    const PropertySet before = theShaderGlobals.properties;
    theClock.timeScale = 0;
    stage::Run(50);
    theClock.timeScale = 1;
    // The second pair of parentheses hands doctest a plain bool, so it need not print a
    // PropertySet.
    CHECK((theShaderGlobals.properties == before));
}

TEST_CASE("curved world: without a controller only the switch works, and without the settings nothing bends") {
    Controller::SetBlend({1, 1, 1}, {});
    Controller::EnableCurve(true);
    CHECK(theShaderGlobals.properties.Get<float>("_V_CW_Curve") == 1);

    stage::Place<Controller>();
    Controller::SetBlend({1, 1, 1}, {});
    stage::Run(10);
    CHECK(Global("_V_CW_BendAxis") == Vector4());
}
