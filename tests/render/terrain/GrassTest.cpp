/*
 * Bakes small fields of grass and checks the blades both as baked data and as drawn corners.
 * MakeField sets up a baker, a test bakes it, BladesOf reads the result and DrawnCorners runs one
 * frame and gathers what the frame log recorded. The log, the shader globals and the frame draws
 * are global, so a test's settings reach the renderer without being passed along. As DrawnCorners
 * advances the game by a frame, the number and order of its calls matter wherever frames are
 * counted.
 */
#include "../Stage.h"
#include "engine/physics/BoxCollider.h"
#include "render/lighting/CurvedWorldIds.h"
#include "render/terrain/grass/GrassBaker.h"

using namespace morvane;

// A field of 16 x 16 in one cell, all of which the camera sees.
static GrassBaker& MakeField(float density) {
    auto& baker = stage::Place<GrassBaker>();
    baker.camera = &stage::LookFlat(16, 40);
    baker.matrial = baker.matrial_instance = &stage::Lit();
    // A step as long as the field gives 16 / 16 = 1 cell each way.
    baker.sizeX = baker.sizeZ = baker.step = 16;
    baker.density = density;
    return baker;
}

static std::vector<GrassBladeData> BladesOf(const EditGrass& grass) {
    std::vector<GrassBladeData> blades;
    grass.GetDatas(blades);
    return blades;
}

// The drawn vertices of the next frame, in world space.
static std::vector<Vector3> DrawnCorners() {
    // The log stays on after the call, so a test that wants it off has to switch it off itself.
    theFrameLog.isOn = true;
    stage::Run(1);
    std::vector<Vector3> corners;
    // Each matrix places the whole mesh once, so an instanced mesh gives its corners once for each
    // instance, and both ways of drawing can be compared in world space.
    for (const RenderCommand& command : theFrameLog.Commands())
        if (command.mesh)
            for (const Matrix4x4& place : theFrameLog.MatricesOf(command))
                for (const Vector3& vertex : command.mesh->vertices) corners.push_back(place.MultiplyPoint3x4(vertex));
    return corners;
}

TEST_CASE("grass: blades stand on the ground, where the mask allows, within the budget") {
    GrassBaker& baker = MakeField(1);
    // The top is at 2.5 + 0.5 = 3 and the box ends at z = 6 + 6 = 12, so the last quarter of the
    // field has no ground and must stay bare.
    auto& ground = stage::Place<BoxCollider>({8, 2.5f, 6});
    ground.SetSize({16, 1, 12});
    baker.BakeZoom = &ground.Owner();

    // One texel for each half of the field: red covers x below 8 and gives texCol 0, green gives
    // 1.
    Image mask(2, 1, Color::Green);
    mask(0, 0) = Color::Red;
    baker.maskImage = &Keep(Texture2D::Make("mask", mask));
    baker.maskImage->format = TextureFormat::RG16;
    baker.Bake();

    const auto blades = BladesOf(baker.GetGrass());
    CHECK(blades.size() > 60);
    CHECK(blades.size() <= 256); // half the area, for each of two layers
    for (const GrassBladeData& blade : blades) {
        REQUIRE(blade.position.y == doctest::Approx(3).epsilon(1e-3));
        REQUIRE(blade.position.z <= 12);
        REQUIRE(blade.texCol == (blade.position.x < 8 ? 0 : 1));
    }
}

TEST_CASE("grass: budgets, radius and unusable parameters") {
    struct Case {
        float size, density, radius, heightSpread;
        size_t cells, blades;
    };
    // Without a mask there are four sets of blades, so size 1 and density 100 give 4 * 100 = 400,
    // and a huge density stops at 4096 a set. Size 0 or NaN gives no cells, while density 0 keeps
    // the cell but leaves it empty. Both rows of size 8 come to four blades a cell, so even an
    // infinite radius has a bounded result.
    const Case cases[] = {{1, 100, 1, 0, 1, 400}, {1, 0, 1, 0, 1, 0}, {0, 100, 1, 0, 0, 0},
        {1, 1e9f, 1, 0, 1, 4 * 4096}, {8, 1 / 64.0f, 1, 0, 4, 16}, {8, 1 / 64.0f, INFINITY, 0, 64, 256},
        {1, 1, 1, NAN, 1, 4}, {NAN, 1, 1, 0, 0, 0}};
    for (const Case& one : cases) {
        EditGrass grass(nullptr);
        grass.sizeX = grass.sizeY = one.size;
        grass.setDensity(one.density);
        grass.setMaxVisibleDistance(one.radius);
        grass.heightSpread.x = one.heightSpread;
        grass.Bake({});
        CHECK(grass.GetCells().size() == one.cells);
        CHECK(BladesOf(grass).size() == one.blades);
    }
    // Each grass was destroyed at the end of its turn of the loop, so this frame has to do without
    // them.
    stage::Run(1);
}

TEST_CASE("grass: batched and instanced blades have the same corners, in groups of at most 1,023") {
    GrassBaker& baker = MakeField(5);
    baker.GetGrass().setNumTextures(1);
    baker.Bake();
    const std::vector<Vector3> batched = DrawnCorners();
    const auto blades = BladesOf(baker.GetGrass());
    // Four corners a blade, in four sets of 16 * 16 * 5 = 1280 blades.
    REQUIRE(batched.size() == 4 * 4 * 1280);

    baker.bDrawInstance = true;
    const std::vector<Vector3> instanced = DrawnCorners();
    REQUIRE(instanced.size() == batched.size());
    // 1280 blades need a group of 1,023 and one of 257, so four sets make eight calls.
    CHECK(std::ranges::count(theFrameLog.Commands(), RenderCommand::DrawMesh, &RenderCommand::kind) == 8);

    // The groups change the order of the blades, so each is looked up by its first corner.
    std::multimap<float, size_t> byX;
    // Blades can share nearly the same x, hence the multimap and the comparison of all four
    // corners for each candidate.
    for (size_t i = 0; i < batched.size(); i += 4) byX.emplace(batched[i].x, i);
    for (size_t i = 0; i < instanced.size(); i += 4) {
        auto isSame = [&](const auto& entry) {
            return std::equal(&instanced[i], &instanced[i] + 4, &batched[entry.second],
                [](const Vector3& a, const Vector3& b) { return Distance(a, b) < 1e-3f; });
        };
        REQUIRE(std::any_of(byX.lower_bound(instanced[i].x - 1e-3f), byX.upper_bound(instanced[i].x + 1e-3f), isSame));
    }

    // The visible set lasts ten frames. A view inside the field has none of its corners, and still sees blades.
    baker.camera->orthographicSize = 2;
    baker.camera->GetTransform().SetPosition({8, 0, -10});
    // DrawnCorners runs a frame too, so its next two calls see the ninth and the tenth frame since
    // the camera moved: the old set, then the new one.
    stage::Run(8);
    CHECK(DrawnCorners().size() == instanced.size());
    const size_t inside = DrawnCorners().size();
    CHECK(inside > 0);
    CHECK(inside < instanced.size() / 3);
}

TEST_CASE("grass: another camera shows its own blades at once, also those that a curved world bends into view") {
    GrassBaker& baker = MakeField(5);
    baker.bDrawInstance = true;
    baker.Bake();
    const size_t all = DrawnCorners().size();
    REQUIRE(all > 0);

    Camera &home = *baker.camera, &other = stage::LookFlat(16, 40);
    other.SetEnabled(false);
    other.GetTransform().SetPosition({200, 0, -10});
    baker.camera = &other;
    // A set kept from the first camera would still be drawn here.
    CHECK(DrawnCorners().empty());

    const CurvedWorldIds& ids = CurvedWorldIds::Get();
    // The field lies 100 to 116 from the pivot in z, and 16 * 100 * 100 / 1000 = 160, 16 * 116 *
    // 116 / 1000 = 215. That carries the blades around x = 200, where the other camera is, and out
    // of the first one's view.
    theShaderGlobals.properties.Set(ids.curve, 1.0f);
    theShaderGlobals.properties.Set(ids.pivot, Vector4{0, 0, -100, 0});
    theShaderGlobals.properties.Set(ids.bendAxis, Vector4{16, 0, 0, 0}); // by 160 to 215
    baker.camera = &home;
    CHECK(DrawnCorners().empty());
    baker.camera = &other;
    CHECK(DrawnCorners().size() == all);
}

TEST_CASE("grass: saved grass survives another bake, and saving again replaces it") {
    GrassBaker& baker = MakeField(0.1f);
    baker.SetEnabled(false);
    baker.Bake();
    baker.SaveToGameMesh();
    const std::vector<Vector3> saved = DrawnCorners();
    // 256 * 0.1 = 25.6 is cut to 25 blades a set, and 4 * 4 * 25 = 400 corners.
    REQUIRE(saved.size() == 400);

    baker.density = 0.2f;
    baker.Bake();
    CHECK(DrawnCorners() == saved);
    baker.SaveToGameMesh();
    // Were the old mesh kept beside the new one, there would be 400 corners more.
    CHECK(DrawnCorners().size() == 4 * 4 * 51);
}

TEST_CASE("grass: it is in the pictures that scripts take, in and between frames") {
    GrassBaker& baker = MakeField(5);
    baker.bDrawInstance = true;
    baker.Bake();
    GameCamera& taker = stage::SpawnCamera();
    taker.SetEnabled(false);
    taker.GetCamera()->SetEnabled(false);
    const auto take = [&] { return As<Texture2D>(taker.CaptureScreenTexture(16, 16, TextureFormat::RGB24))->image; };

    const Image expected = stage::Photograph();
    // Two black pictures would be equal as well, so the grass has to show in the first.
    CHECK(expected != Image(16, 16, Color::Black));
    CHECK(take() == expected);
    theFrameLog.isOn = false;
    stage::Run(1);
    CHECK(take() == expected);
    // Draws that were queued for a picture must not be left over for a later frame.
    CHECK(theFrameDraws.IsEmpty());
}
