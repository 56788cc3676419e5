/*
 * Checks the text that the frame log records for a frame, the picture that the painter makes from
 * it, and how materials, property blocks and globals combine. The helpers put renderers and
 * cameras into the active scene; Engine::Step then fills the log, which Text shows and
 * FramePainter turns into pixels. The log has to be switched on before that step. The log, the
 * screen and the shader globals are shared state that the cases set directly.
 */
#include "Allocations.h"
#include "engine/base/Log.h"
#include "engine/render/Light.h"
#include "engine/render/painter/FramePainter.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include <doctest/doctest.h>

using namespace engine;

namespace {
Mesh& Square() { return Mesh::Make("square", {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}}, {0, 1, 2, 2, 3, 0}); }

// The object starts inactive and is activated last, so that its renderer already has its mesh,
// material and position when it comes to life. A null material is allowed.
Renderer& Show(const char* name, Mesh& mesh, Material* material, const Vector3& position) {
    SceneObject& object = Scenes::Active().Add(name, false);
    object.Add<MeshFilter>().sharedMesh = &mesh;
    auto& renderer = object.Add<MeshRenderer>();
    renderer.SetSharedMaterial(material);
    object.GetTransform().SetPosition(position);
    object.SetActive(true);
    return renderer;
}

Camera& Look(const char* name, const Vector3& from) {
    auto& camera = Scenes::Active().Add(name).Add<Camera>();
    camera.GetTransform().SetPosition(from);
    return camera;
}

Material& Paint(const char* name, const Color& color, Shader& shader = Shader::Colored()) {
    Material& material = Material::Make(name, shader);
    material.Set("_Color", color);
    return material;
}
}

TEST_CASE("frame log: records cameras and draws in order, with their property values") {
    theFrameLog.isOn = true;
    Mesh& mesh = Square();
    Material &wall = Paint("wall", Color::White, Shader::Standard()), &glass = Paint("glass", Color::Green);

    // Objects are added out of drawing order, so the expected text shows the sorting: the sorting
    // order first, which puts the sign before all others, then the walls from near to far (5, 9),
    // then the glass from far to near (7, 4).
    Show("far wall", mesh, &wall, {0, 0, 9});
    Show("near wall", mesh, &wall, {0, 0, 5}).SetPropertyBlock({{"_Wet", 0.5f}});
    Show("pane", mesh, &glass, {0, 0, 4});
    Show("far pane", mesh, &glass, {0, 0, 7});
    // These four must not be drawn: one is behind the eye, one far above its view, one has no
    // material, and one is on the layer that both cameras mask out.
    Show("behind", mesh, &wall, {0, 0, -5});
    Show("aside", mesh, &wall, {0, 50, 5});
    Show("bare", mesh, nullptr, {0, 0, 5});
    Show("unseen", mesh, &wall, {0, 0, 5}).Owner().layer = 3;
    Renderer& sign = Show("sign", mesh, &wall, {0, 0, 20});
    sign.SetSortingOrder(-1);

    // From z = 19 the map sees only the sign at 20, since everything else lies behind it.
    Camera &eye = Look("eye", {}), &map = Look("map", {0, 0, 19});
    eye.cullingMask = map.cullingMask = ~(1u << 3);
    map.targetTexture = &RenderTexture::Make("picture", 8, 8); // drawn first, since other cameras may show the texture

    Engine::Step(0.1);
    CHECK(theFrameLog.Text() ==
        "camera 'map' on 'picture'\n"
        "  draw 'square' with 'wall' at (0, 0, 20), _Color (1, 1, 1, 1)\n"
        "camera 'eye'\n"
        "  draw 'square' with 'wall' at (0, 0, 20), _Color (1, 1, 1, 1)\n"
        "  draw 'square' with 'wall' at (0, 0, 5), _Color (1, 1, 1, 1), _Wet 0.5\n"
        "  draw 'square' with 'wall' at (0, 0, 9), _Color (1, 1, 1, 1)\n"
        "  draw 'square' with 'glass' at (0, 0, 7), _Color (0, 1, 0, 1)\n"
        "  draw 'square' with 'glass' at (0, 0, 4), _Color (0, 1, 0, 1)\n");
    CHECK(CountAllocations([] { Engine::Step(0.1); }) == 0);

    // Matrices and blocks are copied when recorded; material values are read at each execution.
    const size_t before = theFrameLog.Text().size();
    CommandBuffer grass("grass");
    std::vector<Matrix4x4> places(3);
    PropertySet block{{"_Wind", 2}};
    grass.DrawMeshInstanced(mesh, 0, glass, 0, places, block);
    grass.SetGlobalTexture("_Grabbed", map.targetTexture.Get());
    grass.Blit(map.targetTexture.Get(), nullptr, &glass);
    block.Clear();
    places.clear();

    // The eye was the last camera in the log, so this execution adds no camera line, while the one
    // for the map below does.
    theFrameLog.Execute(grass, eye);
    glass.Set("_Color", Color::Red);
    theFrameLog.Execute(grass, map);
    CHECK(theFrameLog.Text().substr(before) ==
        "  draw 'square' with 'glass', 3 times, pass 0, _Color (0, 1, 0, 1), _Wind 2\n"
        "  set _Grabbed to 'picture'\n"
        "  copy 'picture' to the picture with 'glass', _Color (0, 1, 0, 1)\n"
        "camera 'map' on 'picture'\n"
        "  draw 'square' with 'glass', 3 times, pass 0, _Color (1, 0, 0, 1), _Wind 2\n"
        "  set _Grabbed to 'picture'\n"
        "  copy 'picture' to the picture with 'glass', _Color (1, 0, 0, 1)\n");
    CHECK(theShaderGlobals.properties.Get<Ref<Texture>>("_Grabbed") == map.targetTexture);
}

TEST_CASE("frame log: the painter draws colours, blending, textures and pixel functions") {
    theFrameLog.isOn = true;
    // With nine pixels for nine units, the centre of pixel (4, 4) lies at the world's origin, and
    // a square around x = -2 has its middle in column 2.
    theScreen.width = theScreen.height = 9;
    Mesh& mesh = Square();
    Image halves(2, 1, Color32(0, 0, 255));
    halves(1, 0) = Color32(255, 255, 255);
    Material &red = Paint("red", Color::Red), &veil = Paint("veil", Color{0, 1, 0, 0.5f}),
             &flag = Paint("flag", Color::White);
    flag.Set("_MainTex", Ref<Texture>(&Texture2D::Make("halves", halves)));
    mesh.uvs[0] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};

    Show("left", mesh, &red, {-2, 0, 5});
    Show("veil", mesh, &veil, {-2, 0, 4.9f}).GetTransform().SetLocalScale({1, 0.5f, 1});
    Show("flag", mesh, &flag, {2, 0, 5});
    Material& lamp = Material::Make("lamp", Shader::Make("lamp"));
    lamp.shader->passes = {[](const Material& material) -> PassFunctions {
        // Without the keyword the lamp would be as black as the background, so the white pixel at
        // (4, 1) proves that the pass saw the material's keywords.
        const Color32 color = material.HasKeyword("ON") ? Color::White : Color::Black;
        return {.pixel = [color](const RasterPixel&) { return color; }};
    }};
    lamp.keywords.Enable("ON");
    Show("lamp", mesh, &lamp, {0, -3, 5});

    Camera& camera = Look("eye", {});
    camera.orthographic = true;
    camera.orthographicSize = 4.5f; // one unit per pixel
    camera.backgroundColor = Color::Black;

    Engine::Step(0.1);
    Image picture(9, 9);
    FramePainter().Paint(picture);

    // Along column 2, row 5 shows plain red because the veil is only half as high, row 4 mixes red
    // and half-transparent green to (127, 128, 0), and row 6 lies above both.
    const struct {
        int x, y;
        Color32 color;
    } pixels[] = {
        {4, 4, {0, 0, 0}}, {2, 5, {255, 0, 0}}, {2, 4, {127, 128, 0}}, {2, 6, {0, 0, 0}}, {4, 1, {255, 255, 255}}};
    for (auto& pixel : pixels) {
        CAPTURE(pixel.x);
        CAPTURE(pixel.y);
        const Color32 color = picture(pixel.x, pixel.y);
        CHECK(std::abs(color.r - pixel.color.r) <= 2);
        CHECK(std::abs(color.g - pixel.color.g) <= 2);
        CHECK(std::abs(color.b - pixel.color.b) <= 2);
    }
    CHECK(picture(5, 4).b == 255);
    CHECK(picture(5, 4).r < picture(6, 4).r);
}

TEST_CASE("renderers: own materials, property blocks and the precedence of values") {
    Material &red = Paint("red", Color::Red), &blue = Paint("blue", Color::Blue);
    Mesh& mesh = Square();
    Renderer &one = Show("one", mesh, &red, {}), &two = Show("two", mesh, &red, {});
    one.OwnMaterial()->Set("_Color", Color::Green);
    Material* own = one.OwnMaterial();
    CHECK(own != &red);
    CHECK(one.OwnMaterial() == own); // copied only once
    CHECK(two.SharedMaterial()->Get<Color>("_Color") == Color::Red);
    one.SetSharedMaterial(&blue);
    one.SetSharedMaterial(&red);
    CHECK(one.OwnMaterial()->Get<Color>("_Color") == Color::Red); // the copy is reused with fresh values
    // The renderer owns its copy: destroying the renderer destroys it too, and the Ref then tests
    // as empty.
    Ref<Material> gone = one.OwnMaterial();
    DestroyNow(&one.Owner());
    CHECK(!gone);

    two.SetSharedMaterials({&red, nullptr, &blue});
    two.SetPropertyBlock({{"_A", 1}}, 2);
    two.SetPropertyBlock({{"_A", 2}, {"_B", 3.5f}});
    CHECK(two.PropertyBlock(2).Get<int>("_A") == 1);
    CHECK(two.PropertyBlock(1).IsEmpty());
    CHECK(two.PropertyBlock(7).IsEmpty());
    CHECK(two.PropertyBlock().Get<int>("_B") == 3);
    CHECK(two.PropertyBlock().Get<Vector4>("_C") == Vector4());

    // A material's own value overrides the global value, which overrides the shader's default.
    CHECK(blue.Get<Vector4>("_MainTex_ST") == Vector4());
    // The value goes from the shader's 10 to the global 1 to the material's own 0, so an own zero
    // counts as set.
    CHECK(red.Get<int>("_DstBlend") == 10);
    theShaderGlobals.properties.Set("_DstBlend", 1);
    CHECK(red.Get<int>("_DstBlend") == 1);
    red.Set("_DstBlend", 0);
    CHECK(red.Get<int>("_DstBlend") == 0);
    CHECK(!red.HasProperty("_Wet"));
}

TEST_CASE("frame log: what shaders move into view is drawn") {
    theFrameLog.isOn = true;
    Look("eye", {});
    Show("aside", Square(), &Paint("wall", Color::White), {50, 0, 5});
    const auto isDrawn = [] {
        Engine::Step(0.1);
        return theFrameLog.Text().find("'wall'") != std::string::npos;
    };
    CHECK(!isDrawn());
    // Moves the box from x = 50 to x = 0, in front of the camera; the object itself stays where it
    // is.
    theFrameLog.moveBox = [](const Bounds& box) { return Bounds{box.center - Vector3{50, 0, 0}, box.extents}; };
    CHECK(isDrawn());
    // The log is shared, so a function left here would still be in place for later cases.
    theFrameLog.moveBox = nullptr;
}
