/*
 * Checks the helpers that animate material properties: pooled lerps that are updated by hand,
 * flashes on a body part, and behaviours that run with the stage. Most curves are straight ramps
 * over one second, so the expected values can be worked out from the time that has passed. Several
 * tests also look at who else sees a change, since a material can be shared by many renderers
 * while a property block belongs to one.
 */
#include "render/effects/materials/BodyPart.h"
#include "render/effects/materials/PropertyBehaviors.h"
#include "render/effects/materials/PropertyLerps.h"
#include "render/Stage.h"

using namespace morvane;

namespace {
SharedCurve Ramp(float from, float to) {
    return std::make_shared<AnimationCurve>(AnimationCurve::Linear(0, from, 1, to));
}
}

TEST_CASE("property lerp: it writes up to its duration, then clears itself") {
    Renderer& renderer = stage::Show(Keep(Material::Make("plain")));
    ColorPropertyLerp& lerp = *ColorPropertyLerp::Malloc();
    lerp.propertyName = "_Color";
    CHECK(!lerp.Update(1));

    lerp.renders = {{&renderer}};
    lerp.a = Ramp(1, 0);
    lerp.fDuration = 0.5f;
    CHECK(lerp.Update(0.25f));
    // The clock stands at 0.25 + 0.5 = 0.75, past the duration of 0.5. This update still writes,
    // with the curve read at 0.75 and not cut off at the duration, so alpha becomes 1 - 0.75 =
    // 0.25. The third update must write nothing, or alpha would be 0.
    CHECK(!lerp.Update(0.5f));
    CHECK(!lerp.Update(0.25f));
    CHECK(renderer.PropertyBlock().Get<Color>("_Color") == Color{1, 1, 1, 0.25f});

    lerp.Destroy();
    // Destroy hands the lerp back to a pool, and the next Malloc returns the same object.
    CHECK(ColorPropertyLerp::Malloc() == &lerp);
    lerp.Destroy();
}

TEST_CASE("property lerp: the scale kind lets go of a recycled owner, and the action kind only times its frames") {
    auto& owner = stage::Place<AInstanceAble>();
    ScalePropertyLerp& scaling = *ScalePropertyLerp::Malloc();
    scaling.binderObject(&owner);
    // The list is present but empty: this kind scales its bound owner and needs no renderer.
    scaling.renders.emplace();
    scaling.propertyName = "scale";
    scaling.scale = Ramp(1, 3);
    scaling.fDuration = 1;
    CHECK(scaling.Update(0.5f));
    CHECK(owner.GetScale() == Vector3{2, 2, 2});
    owner.OnRecyle();
    scaling.Update(0.25f);
    // With the owner still bound, the clock at 0.75 would give a scale of 1 + 2 * 0.75 = 2.5.
    CHECK(owner.GetScale() == Vector3{2, 2, 2});
    scaling.Destroy();

    ActionStatePropertyLerp& timing = *ActionStatePropertyLerp::Malloc();
    timing.binderObject(&owner);
    timing.fDuration = 1;
    // Without frames there is nothing to time. This call must not count either, or the next 0.75
    // would already exceed the duration of 1.
    CHECK(!timing.Update(0.75f));
    CHECK(timing.SetFrames({{0, {}, {}, {}, {}}, {1, {1, 0, 0}, {}, {}, {}}}));
    CHECK(timing.Update(0.75f));
    CHECK(!timing.Update(0.75f));
    timing.Destroy();
}

TEST_CASE("body part: broken or reset during a flash it looks as authored, and its neighbour never changes") {
    Material& skin = Keep(Material::Make("skin", Shader::Colored()));
    skin.Set("_Color", Color::Green);
    stage::LookFlat(8, 2);
    stage::Show(skin, {1, 0, 0});
    auto& part = stage::Show(skin, {-1, 0, 0}).Owner().Add<BodyPart>();
    StateFrame frame;
    frame.listenActionHide = 3; // so that it stays visible when broken
    part.SetStateFrame(&frame);

    auto look = [] {
        const Image picture = stage::Photograph();
        // This pixel shows the neighbour, which has the same material. It is checked in each
        // picture, so a flash written to the material instead of to the part would be noticed.
        CHECK(picture(6, 4) == Color32(Color::Green));
        return picture(1, 4);
    };
    for (bool breaks : {false, true}) {
        // The curves give red 1, green 0 and blue 0, and there is none for alpha. So the green
        // part turns red.
        part.ApplayEffect("_Color", 1, Ramp(1, 1), Ramp(0, 0), Ramp(0, 0), nullptr);
        part.ApplayRimEffect("_Rim", 1, Ramp(1, 0));
        CHECK(look() == Color32(Color::Red));

        if (breaks) part.Brocken();
        else part.Reset(false);
        CHECK(look() == Color32(Color::Green));
        CHECK(!part.Owner().Get<Renderer>()->HasPropertyBlock());
    }
}

TEST_CASE("property behaviour: a loop count of N gives N + 1 passes") {
    using Loop = ABaseProperty::ELoopType;
    // Each digit is the value after a step of 0.5 s, on a ramp from 0 to 4. A loop pass is "24",
    // and a count of 1 gives two of them before the value stays at 4. A count of 0 goes on without
    // end. A ping-pong pass goes there and back, "2420", and after two the value rests at 0.
    const std::tuple<Loop, int, std::string> cases[] = {
        {Loop::Loop, 1, "2424444444"}, {Loop::Loop, 0, "2424242424"}, {Loop::Pingpong, 1, "2420242000"}};

    for (const auto& [type, count, expected] : cases) {
        Renderer& renderer = stage::Show(Keep(Material::Make("plain")));
        auto& behavior = renderer.Owner().Add<PropertyFloatBehavior>();
        behavior.strPropertyName = "_Glow";
        behavior.curve = AnimationCurve::Linear(0, 0, 1, 1);
        behavior.end = 4;
        behavior.loopType = type;
        behavior.loopCount = count;
        behavior.Reset(0);

        std::string values;
        // Works as a frame counter, because all values here have a single digit.
        while (values.size() < expected.size()) {
            stage::Run(1, 0.5);
            values += FormatNumber(renderer.SharedMaterial()->Get<float>("_Glow"));
        }
        CHECK(values == expected);
    }
}

TEST_CASE("property behaviour: the last one to end sets a shared material back") {
    Material& stone = Keep(Material::Make("stone"));
    stone.Set("_Fade", 3.0f);
    std::vector<Ref<Renderer>> walls;
    for (const char* property : {"_Fade", "_Fade", "_Glow"}) {
        auto& behavior = walls.emplace_back(&stage::Show(stone))->Owner().Add<PropertyFloatBehavior>();
        behavior.strPropertyName = property;
        behavior.curve = AnimationCurve::Linear(0, 1, 1, 1);
        behavior.end = 7;
        behavior.Reset(0);
        // Runs between the additions, so the second wall begins when "_Fade" is already 7. It must
        // not take that for the authored value, which is 3.
        stage::Run(1, 0.25);
    }

    walls[0]->Owner().NotifyPooled();
    // One wall still animates "_Fade", so the first to end may not set it back yet.
    CHECK(stone.Get<float>("_Fade") == 7);
    DestroyNow(&walls[1]->Owner());
    CHECK(stone.Get<float>("_Fade") == 3);
    CHECK(stone.Get<float>("_Glow") == 7);
    DestroyNow(&walls[2]->Owner());
    // The stone had no "_Glow" at first, so setting it back means removing the property, not
    // writing 0.
    CHECK(!stone.properties.Find("_Glow"));
}

TEST_CASE("material behaviour: it blends a private copy, or with a name animates the end material") {
    Material &start = Keep(Material::Make("start")), &end = Keep(Material::Make("end"));
    start.Set("_Color", Color::Black);
    Renderer& renderer = stage::Show(start);
    auto& behavior = renderer.Owner().Add<PropertyMaterialBehavior>();
    behavior.curve = AnimationCurve::Linear(0, 0, 1, 1);
    behavior.start = &start;
    behavior.end = &end;

    behavior.Reset(0);
    behavior.DoUpdate(0.5f);
    CHECK(renderer.SharedMaterial()->Get<Color>("_Color") == Color::Gray);
    // The blend must not reach the authored material, which other renderers may use.
    CHECK(start.Get<Color>("_Color") == Color::Black);

    behavior.strPropertyName = "_Cover";
    // The argument is the time to start from: 0.25 + 0.5 gives the 0.75 below. The reset also
    // replaces the blended copy with the authored start material.
    behavior.Reset(0.25f);
    behavior.DoUpdate(0.5f);
    CHECK(renderer.SharedMaterials() == Renderer::Materials{&start, &end});
    CHECK(end.Get<float>("_Cover") == 0.75f);
}

TEST_CASE("property behaviour: colours and vectors blend by component") {
    Renderer& renderer = stage::Show(Keep(Material::Make("plain")));
    auto& tint = renderer.Owner().Add<PropertyColorBehavior>();
    tint.strPropertyName = "_Color";
    tint.start = {1, 0, 0, 1};
    tint.end = {0, 0, 1, 1};
    auto& wind = renderer.Owner().Add<PropertyVector4Behavior>();
    wind.strPropertyName = "_Wind";
    wind.start = {};
    wind.end = {4, 8, -4, 0};
    // Both behaviours share one curve and one renderer but write different properties, so neither
    // may undo the other's change. A quarter of the way gives 1 - 0.25 = 0.75 for red and 8 * 0.25
    // = 2 for the second component of the wind.
    tint.curve = wind.curve = AnimationCurve::Linear(0, 0, 1, 1);
    tint.Reset(0);
    wind.Reset(0);

    stage::Run(1, 0.25);
    CHECK(renderer.SharedMaterial()->Get<Color>("_Color") == Color{0.75f, 0, 0.25f, 1});
    CHECK(renderer.SharedMaterial()->Get<Vector4>("_Wind") == Vector4{1, 2, -1, 0});
}
