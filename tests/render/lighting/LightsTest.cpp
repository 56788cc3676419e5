/*
 * Tests three kinds of light that pass on their data in different ways: slots steer one shared
 * light rig, sphere lights write numbered shader globals, and projector zones register spheres
 * that receivers scan to tint their renderers. The helpers place a component inactive, fill its
 * fields and then activate it, so that it starts with its final values. Some effects must show at
 * once after a disable or destroy, while others are checked after stage::Run.
 */
#include "render/lighting/CustomLight.h"
#include "render/lighting/CustomLightSlot.h"
#include "render/lighting/CustomLightSystem.h"
#include "render/lighting/ProjectorLight.h"
#include "render/lighting/ProjectorLightReciver.h"
#include "render/Stage.h"

using namespace morvane;

namespace {
CustomLightSlot& AddSlot(const Vector3& position, uint32_t mask, bool syncsDirection) {
    auto& slot = stage::Place<CustomLightSlot>(position, false);
    slot.nCullingMask = mask;
    slot.syncLightDirection = syncsDirection;
    slot.Owner().SetActive(true);
    return slot;
}

ProjectorLight& AddZone(const Vector3& position, float bound, std::vector<ProjectorLight::Projector> projectors) {
    auto& zone = stage::Place<ProjectorLight>(position, false);
    // The field holds the square of the radius, so a bound of 5 is stored as 25.
    zone.boundRadius2 = bound * bound;
    zone.projectors = std::move(projectors);
    zone.Owner().SetActive(true);
    return zone;
}
}

TEST_CASE("light rig: follows the last enabled slot, and is off without one") {
    CustomLightSlot& first = AddSlot({1, 0, 0}, 1 << 3, false); // enabled before the rig exists
    SceneObject& rig = stage::Prefab("LightRig").Clone();
    Light& light = *rig.GetInChildren<Light>();
    stage::Run(1);
    CHECK(rig.GetTransform().Position().x == 1);
    CHECK(light.cullingMask == 1 << 3);

    CustomLightSlot& second = AddSlot({2, 0, 0}, 1 << 4, true);
    CustomLightSlot& third = AddSlot({3, 0, 0}, 1 << 5, false);
    // The newest slot goes before a frame has run, so the rig must fall back to second and not
    // hold on to a destroyed slot.
    DestroyNow(&third.Owner());
    second.GetTransform().SetEulerAngles({0, 90, 0});
    stage::Run(1);
    CHECK(rig.GetTransform().Position().x == 2);
    CHECK(light.cullingMask == 1 << 4);
    CHECK(Distance(light.GetTransform().Forward(), Vector3::Right) < 1e-5f);

    second.SetEnabled(false);
    CHECK(light.cullingMask == 1 << 3);
    // first does not sync its direction, so the light returns to its own angles and drops the 90
    // degrees taken from second.
    CHECK(Angle(light.GetTransform().Rotation(), Quaternion::Euler(35, 25, 0)) < 0.01f);

    first.bSyncRotate = true;
    first.SetEnabled(false);
    CHECK(!light.IsEnabled());
    first.SetEnabled(true);
    first.GetTransform().SetEulerAngles({0, 40, 0});
    stage::Run(1);
    CHECK(light.IsEnabled());
    // bSyncRotate adds the slot's turn to the light's own, 25 + 40 = 65, and the tilt of 35 stays.
    CHECK(Angle(light.GetTransform().Rotation(), Quaternion::Euler(35, 65, 0)) < 0.01f);

    Scenes::Define("next", "[]");
    Scenes::Load("next");
    CHECK(Scenes::Persistent().Find("_CustomLightSystem") == &rig);
    // The slots went with the old scene while the rig lives on in the persistent one, so it has
    // nothing left to follow.
    CHECK(!light.IsEnabled());
}

TEST_CASE("light rig: lights only the layers of its slot") {
    stage::Prefab("LightRig").Clone();
    stage::LookFlat(4, 2);
    Material& material = stage::Lit();
    // Without ambient light, a square that the rig skips comes out as exactly 0.
    material.Set("_AmbientColor", Color::Black);
    stage::Show(material, {-1, 0, 0});
    stage::Show(material, {1, 0, 0}).Owner().layer = 12;

    AddSlot({}, 1 << 12, true);
    const Image image = stage::Photograph();
    CHECK(image(0, 2).r == 0);
    CHECK(image(3, 2).r == 255);
}

TEST_CASE("sphere light: lights what is within its radius while it is on, under the name of its index") {
    stage::LookFlat(8, 4);
    Material& material = stage::Lit();
    material.Set("_AmbientColor", Color::Black);
    stage::Show(material, {-3, 0, 0});
    stage::Show(material, {3, 0, 0});

    auto& light = stage::Place<CustomLight>({3, 0, -1});
    light.LightColor = Color::Green;
    light.LightRadius = 4;
    const Image image = stage::Photograph();
    // The left square is about 6 units from the light, beyond its radius of 4. The right one is
    // about 1 unit away.
    CHECK(image(0, 4).g == 0);
    CHECK(image(7, 4).g > 50);
    CHECK(image(7, 4).r == 0);

    light.LightIndex = 2;
    light.LightRadius = 5;
    stage::Run(1);
    const PropertySet& globals = theShaderGlobals.properties;
    CHECK(globals.Get<Vector4>("_SphereLight2Pos") == Vector4{3, 0, -1, 0});
    CHECK(globals.Get<float>("_SphereLight2Radius") == 5);
    // Later writes go to the new name, and the old one keeps its last radius.
    CHECK(globals.Get<float>("_SphereLight0Radius") == 4);

    auto& twin = stage::Place<CustomLight>();
    twin.LightIndex = 2;
    twin.LightRadius = 3;
    stage::Run(1);
    light.SetEnabled(false);
    // Both lights use index 2, so switching one off must leave the other's 3 in place. The radius
    // drops to 0 when the second goes too.
    CHECK(globals.Get<float>("_SphereLight2Radius") == 3);
    DestroyNow(&twin.Owner());
    CHECK(globals.Get<float>("_SphereLight2Radius") == 0);
}

TEST_CASE("projector lights: the first registered sphere that contains a point gives its colour") {
    AddZone({}, 0, {{{}, 100, Color::Black}}); // never registered
    ProjectorLight& first = AddZone({}, 5, {{{4, 0, 0}, 9, Color::Red}, {{}, 4, Color::Green}});
    ProjectorLight& second = AddZone({6, 0, 0}, 5, {{{}, 25, Color::Blue}});

    // x 1.5 lies in the red, green and blue spheres, and red is listed first in the first zone.
    // 5.5 is within red's radius of 3 around x 4 but outside that zone's bound of 5, so the scan
    // goes on to blue. -3 is within the first bound but in no sphere, and 12 is past blue's edge
    // at 11.
    const std::pair<float, Color> cases[] = {
        {1.5f, Color::Red}, {0, Color::Green}, {5.5f, Color::Blue}, {-3, Color::White}, {12, Color::White}};
    for (const auto& [x, expected] : cases) {
        CAPTURE(x);
        Color color;
        CHECK(ProjectorLightCatch::ScanProjector({x, 0, 0}, color) == (expected != Color::White));
        CHECK(color == expected);
    }

    // A bound of 0 keeps a zone from being registered, but it must not keep a registered one from
    // being removed.
    first.boundRadius2 = 0;
    first.SetEnabled(false);
    DestroyNow(&second.Owner());
    CHECK(!ProjectorLightCatch::HasProjector());
}

TEST_CASE("projector receiver: fades to the zone's colour and back, but only in view") {
    stage::SpawnCamera();
    AddZone({}, 2, {{{}, 4, Color::Red}});
    Renderer& renderer = stage::Show(stage::Lit());

    // As in a prefab, the receiver wakes before the child that has the renderer.
    SceneObject& root = stage::Place<ProjectorLightReciver>({}, false).Owner();
    renderer.Owner().SetParent(&root);
    root.SetActive(true);
    auto green = [&] { return renderer.PropertyBlock().Get<Color>("_ProjectorColor").g; };

    stage::Run(15, 0.0625);
    CHECK(!renderer.HasPropertyBlock());
    stage::Run(3, 0.0625); // the scan comes after one second; two frames of fading follow
    // The numbers fit a fade of 10 per second: 1 - 10 * 0.0625 = 0.375 of the gap is left after a
    // frame. Two frames take green from white's 1 to about 0.14.
    CHECK(green() == doctest::Approx(0.375 * 0.375));
    stage::Run(100);

    renderer.SetPropertyBlock({}); // as the pool does when it reuses an instance
    // The zone's colour has not changed, yet the receiver has to write it again into the emptied
    // block.
    stage::Run(100);
    CHECK(renderer.PropertyBlock().Get<Color>("_ProjectorColor").r == doctest::Approx(1));
    const Image tinted =
        As<Texture2D>(CameraKit::cameraController->CaptureScreenTexture(9, 9, TextureFormat::RGB24))->image;
    CHECK(tinted(4, 4).r > 120);
    CHECK(tinted(4, 4).g < 3);

    root.GetTransform().SetPosition({500, 0, 0});
    stage::Run(100);
    // Out of the zone but also out of view, so the tint stays red. At x 3 the object is still
    // outside the radius of 2 but in view, and fades back to white.
    CHECK(green() <= 0.01f);
    root.GetTransform().SetPosition({3, 0, 0});
    stage::Run(100);
    CHECK(green() >= 0.99f);

    CHECK(!stage::Show(Material::Make("plain")).Owner().Add<ProjectorLightReciver>().IsEnabled());
}

TEST_CASE("projector receiver: a shared material is tinted in each use, and white in between") {
    stage::SpawnCamera();
    AddZone({}, 2, {{{}, 4, Color::Red}});
    Material& stone = stage::Lit();
    SceneObject& statue = stage::Show(stone).Owner();
    statue.SetActive(false);
    // With bUsedBlock off, the tint goes into the material itself. Pooling the statue must
    // therefore restore white at once, or whatever else uses the stone would stay red.
    statue.Add<ProjectorLightReciver>().bUsedBlock = false;
    statue.SetActive(true);
    for (int use = 0; use < 2; ++use) {
        stage::Run(100);
        CHECK(stone.Get<Color>("_ProjectorColor").g < 0.01f);
        statue.NotifyPooled();
        CHECK(stone.Get<Color>("_ProjectorColor") == Color::White);
    }
}
