/*
 * Checks what a coded shader pass receives: its instance, the material's values and keywords, the
 * shader globals, and a pixel's place in the world or canvas. It also reads shaders, materials and
 * cube maps from file contents. In the camera cases Engine::Step logs the camera first, command
 * buffers are executed onto that log, and FramePainter then runs the passes on an Image;
 * CanvasPainter does so for the canvas. Two cases paint with a material that records its pixels
 * and compare these with computed places.
 */
#include "engine/assets/AssetKinds.h"
#include "engine/render/Cubemap.h"
#include "engine/render/painter/FramePainter.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/core/UIRect.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "engine/ui/graphics/UIImage.h"
#include "Keep.h"
#include <doctest/doctest.h>

using namespace engine;

namespace {
// Moves each instance right by _Step times its number, and paints it in the global _Ink.
CodedShader stepShader("Test/Step", [](Shader& shader) {
    shader.properties = {{"_Color", Color::White}, {"_Step", 0.0f}};
    shader.passes = {[](const Material& material) -> PassFunctions {
        // Values are read when the pass function is called with the material, and captured by
        // value, so the returned functions do not see later changes. _Ink has no default above, so
        // it comes from the globals.
        const float step = material.Get<float>("_Step");
        const Color32 ink = material.HasKeyword("DARK") ? Color::Black : material.Get<Color>("_Ink");
        return {[step](ShaderVertex& vertex) { vertex.position.x += step * vertex.instance; },
            [ink](const RasterPixel&) { return ink; }};
    }};
});

template<class T> T* ReadAsset(AssetFile file, std::string* error = nullptr) {
    std::vector<EngineObject*> objects;
    const std::string problem = AssetKind::OfFile(file.path).read(file, objects);
    if (error) *error = problem;
    return objects.empty() ? nullptr : As<T>(&Keep(*objects[0]));
}

// A material that keeps the input of every pixel that it draws.
Material& PixelRecorder(std::vector<RasterPixel>& pixels) {
    Shader& shader = Shader::Make("recorder");
    // The vector is captured by reference, so it must outlive the painting.
    shader.passes = {[&pixels](const Material&) -> PassFunctions {
        return {.pixel = [&pixels](const RasterPixel& pixel) { return pixels.emplace_back(pixel).color; }};
    }};
    return Keep(Material::Make("recorder", Keep(shader)));
}

Mesh& UnitSquare() {
    return Keep(Mesh::Make("square", {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}}, {0, 1, 2, 2, 3, 0}));
}
}

TEST_CASE("shaders: a pass sees the instance, and the globals and keywords of the moment of each draw") {
    theScreen.width = theScreen.height = 4;
    auto& camera = Scenes::Active().Add("eye").Add<Camera>();
    camera.GetTransform().SetPosition({2, 2, -5});
    camera.orthographic = true;
    // With the camera at (2, 2), the 4 x 4 pixels cover the units 0 to 4, so world and pixel
    // coordinates agree.
    camera.orthographicSize = 2;
    camera.backgroundColor = Color::Blue;
    theFrameLog.isOn = true;
    Engine::Step(0.1);

    Material& material =
        *ReadAsset<Material>({"a.mat", R"({"shader": "shader:Test/Step", "floats": {"_Step": 2}})", ""});
    auto drawRow = [&](float y, const Color& ink) {
        CommandBuffer buffer;
        const Matrix4x4 places[] = {Matrix4x4::Translate({0, y, 0}), Matrix4x4::Translate({0, y, 0})};
        buffer.DrawMeshInstanced(UnitSquare(), 0, material, 0, places);
        // The ink is set after the draw is recorded but before it is executed, so the right
        // colours show that it is read at execution. Both instances start at x = 0, and _Step 2
        // moves the second to column 2, leaving column 1 blue.
        theShaderGlobals.properties.Set("_Ink", ink);
        theFrameLog.Execute(buffer, camera);
    };
    drawRow(0, Color::Red);
    drawRow(1, Color::Green);
    material.keywords.Enable("DARK");
    drawRow(2, Color::White);
    // Painting happens after this, and must neither use yellow nor change it.
    theShaderGlobals.properties.Set("_Ink", Color::Yellow);

    Image image(4, 4);
    FramePainter().Paint(image);
    CHECK(image(2, 0) == Color32(Color::Red));
    CHECK(image(1, 0) == Color32(Color::Blue));
    CHECK(image(0, 1) == Color32(Color::Green));
    CHECK(image(2, 2) == Color32(Color::Black));
    CHECK(theShaderGlobals.properties.Get<Color>("_Ink") == Color::Yellow);
}

TEST_CASE("shaders: a pixel knows its place in the world, also where the near plane cuts its triangle") {
    theScreen.width = theScreen.height = 16;
    auto& camera = Scenes::Active().Add("eye").Add<Camera>();
    theFrameLog.isOn = true;
    Engine::Step(0.1);

    std::vector<RasterPixel> pixels;
    CommandBuffer buffer;
    // The turned square lies at y = -1 from z = -5 to 15, so part of it is behind the camera at
    // the origin.
    const Matrix4x4 floor = Matrix4x4::TRS({-10, -1, -5}, Quaternion::Euler(90, 0, 0), {20, 20, 1});
    buffer.DrawMesh(UnitSquare(), floor, PixelRecorder(pixels));
    theFrameLog.Execute(buffer, camera);
    Image image(16, 16);
    FramePainter().Paint(image);

    CHECK(pixels.size() > 100);
    for (const RasterPixel& pixel : pixels) {
        const Ray ray = camera.ScreenPointToRay({pixel.x + 0.5f, pixel.y + 0.5f});
        CHECK(Distance(pixel.world, ray.At(*Plane(Vector3::Up, 1.0f).Raycast(ray))) < 0.05f);
    }
}

TEST_CASE("shaders: a pixel of a graphic knows its place in the root canvas") {
    theScreen.width = theScreen.height = 16;
    SceneObject& root = Scenes::Active().Add("canvas");
    root.Add<Canvas>();
    auto& graphic = root.AddChild("graphic").Add<UIImage>();
    graphic.GetTransform().SetLocalPosition({3, 0, 0});
    std::vector<RasterPixel> pixels;
    graphic.SetMaterial(&PixelRecorder(pixels));
    Engine::Step(0.1);

    Image image(16, 16);
    CanvasPainter().Paint(image);
    CHECK(pixels.size() == 256);
    for (const RasterPixel& pixel : pixels) {
        CHECK(Distance(pixel.world, Vector3{pixel.x + 0.5f, pixel.y + 0.5f, 0}) < 0.01f);
        // The canvas has its origin in the middle of the screen: pixel 0 is at 0.5 - 8 = -7.5. The
        // graphic's own shift of 3 must not show up here.
        CHECK(Distance(pixel.canvas, Vector2{pixel.x - 7.5f, pixel.y - 7.5f}) < 0.01f);
    }
}

TEST_CASE("shaders: content takes coded passes by name, and may replace a coded shader") {
    const char* text =
        R"({"name": "Test/Step", "passes": ["shader:Test/Step", "shader:Standard"], "floats": {"_Step": 3}})";
    Shader* shader = ReadAsset<Shader>({"a.shader", text, ""});
    CHECK(shader->passes.size() == 2);
    CHECK(shader->properties.Get<float>("_Step") == 3);
    // Test/Step has no _MainTex, so this one comes from the Standard pass.
    CHECK(shader->properties.Find("_MainTex"));
    CHECK(Shader::Find("Test/Step") == shader);
    DestroyNow(shader);
    CHECK(Shader::Find("Test/Step") == &stepShader.Get());

    CHECK(ReadAsset<Material>({"a.mat", R"({"keywords": ["DARK"]})", ""})->HasKeyword("DARK"));
    std::string error;
    CHECK(!ReadAsset<Material>({"a.mat", R"({"shader": "shader:Test/Missing"})", ""}, &error));
    CHECK(error.find("names no coded shader") != error.npos);
}

TEST_CASE("cube maps: are read from a strip of six faces, and their mip levels are means") {
    Image strip(12, 2, Color::Black);
    // Column 8 is the first of face 4, as each face is 2 wide. Image rows count upwards and face
    // rows downwards, so row 1 here is row 0 below.
    strip(8, 1) = Color::White; // the upper left texel of +Z
    const Cubemap* cube = ReadAsset<Cubemap>({"sky.png", strip.ToPng(), R"({"cubemap": true})"});
    CHECK(cube->MipCount() == 2);
    CHECK(cube->GetPixel(4, 0, 0) == Color::White);
    // The second level has one texel per face: one white and three black texels average to 0.25,
    // with full alpha.
    CHECK(cube->GetPixels(4, 1) == std::vector<Color>{{0.25f, 0.25f, 0.25f, 1}});
    CHECK(!ReadAsset<Cubemap>({"sky.png", Image(4, 4).ToPng(), R"({"cubemap": true})"}));
}
