/*
 * Tests how terrain foliage gets from brush data to instanced draws, and how foot shadows are
 * drawn beside it. Brushes hand portals full of plants to TerrainManager, a culling pass fills
 * stacks of matrices and extra values, and a custom render pass draws them; the tests read both
 * the stacks and the frame log. Culling comes either from the job while frames run, or at once
 * through calls such as UpdateDirtyBrush, so the longer runs of frames below are waiting times for
 * the job. The instance count of a draw often tells which plants it shows.
 */
#include "../passes/PassGame.h"
#include "actor/Actor.h"
#include "actor/ConfigUtil.h"
#include "battle/BattleFramework.h"
#include "config/settings/GlobalDefaultResources.h"
#include "engine/scene/Random.h"
#include "framework/instance/InstancePools.h"
#include "render/lighting/CurvedWorldIds.h"
#include "render/passes/CustomPassFeature.h"
#include "render/terrain/TerrainBrush.h"
#include "render/terrain/TerrainFoliageDatas.h"
#include "render/terrain/TerrainManager.h"
#include "world/World.h"

using namespace morvane;

namespace {
constexpr int Fern = 1, Oak = 2, Rock = 3, Meshless = 4; // brushes

// A game whose camera looks along +z from (0, 5, -10), with the passes that draw foliage and foot shadows.
struct Meadow {
    SmallGame game{BattleFramework::type};
    BattleFramework& battle = game.Framework<BattleFramework>();
    TerrainManager& terrain = battle.AddGround();
    Camera& camera = stage::Place<Camera>({0, 5, -10});
    Mesh &nearMesh = Keep(Mesh::Make("near", {}, {})), &farMesh = Keep(Mesh::Make("far", {}, {}));

    Meadow() {
        // The hooks capture this, so the Meadow must stay where it is and outlive the calls made
        // through them.
        CameraKit::getMainCamera = [this] { return &camera; };
        CameraKit::getMainCameraPosition = [this] { return camera.GetTransform().Position(); };
        CameraKit::getMainCameraIsActived = [] { return true; };

        battle.RegisterModule<URPPostWorker>();
        auto* feature = Create<CustomPassFeature>();
        feature->customSetting.cameraType = ECameraType::Force;
        stage::PassGame::NewPipeline().AddFeature(*feature);
        theFrameLog.isOn = true;

        Ref<Material> material = &stage::Lit();
        material->enableInstancing = true;
        GlobalDefaultResources::DefaultMaterials({material, material, {}, {}, {}, material});

        auto& datas = Keep(*Create<TerrainFoliageDatas>());
        datas.shareMeshs = {{{{20, false, &nearMesh}, {50, true, &farMesh}}}};
        // Rock gets a resource entry but no buffer, so plants of it must appear in no stack.
        datas.brushRes.emplace_back().guid = Rock;
        for (int guid : {Fern, Oak, Meshless}) {
            BrushBuffer& brush = datas.brushBuffers.emplace_back();
            brush.guid = guid;
            brush.type = guid == Oak ? EBrushType::Tree : EBrushType::Grass;
            // Index 7 lies beyond the single shared mesh, which makes this brush meshless.
            brush.shareMesh = guid == Meshless ? 7 : 0;
            brush.usOffset = {0.25f * guid, 0};
        }
        datas.OnEnable();
        game.Run(1);
    }

    void CullAndDraw() {
        TerrainManager::UpdateDirtyBrush();
        game.Run(1);
    }
    const std::vector<BrushCmdStack>& Stacks(EBrushType type = EBrushType::Grass) {
        return *terrain.GetBrushCmdStack(type);
    }
};

// A single portal that spans -50 to 50 in x and z and is seen up to a distance of 100, so that a
// case can add plants without sorting them into cells.
BrushDummy Patch(int id, std::vector<Foliage> plants) {
    return {
        id, {}, {}, 100, {-50, -10, -50}, 100, 100, 1, {}, std::make_shared<std::vector<Portal>>(1, Portal{plants})};
}
std::vector<Foliage> Ferns(size_t count) { return std::vector<Foliage>(count, {Fern, {1, 0, 10}, {}}); }

// True if all corners lie beyond one side of clip space.
bool IsBoxOutside(const Matrix4x4& toClip, const Vector3& min, const Vector3& size) {
    // One bit for each of the six sides. A corner keeps only the sides it lies beyond, so a bit is
    // left if all eight corners share that side. A box that lies outside across two sides may
    // still count as inside.
    int beyondAll = 63;
    for (int i = 0; i < 8; ++i) {
        const Vector4 c =
            toClip * Vector4{min.x + size.x * (i & 1), min.y + size.y * (i >> 1 & 1), min.z + size.z * (i >> 2), 1};
        beyondAll &= (c.x < -c.w) | (c.x > c.w) << 1 | (c.y < -c.w) << 2 | (c.y > c.w) << 3 | (c.z < -c.w) << 4 |
            (c.z > c.w) << 5;
    }
    return beyondAll != 0;
}

// The instance count of each draw in the last frame.
std::vector<size_t> Draws() {
    std::vector<size_t> counts;
    for (const RenderCommand& command : theFrameLog.Commands())
        if (command.kind == RenderCommand::DrawMesh) counts.push_back(command.matrices.count);
    return counts;
}
}

TEST_CASE("foliage: stacks hold what a plain loop over all plants finds, in order, bent by the winds") {
    Meadow meadow;
    Vector3 origin{3, 0, 2};
    std::vector<Portal> portals(16);
    for (int i = 0; i < 9000; ++i) {
        const Vector3 place{theRandom.Range(-39.0f, 39.0f), 0, theRandom.Range(-39.0f, 39.0f)};
        // The cast comes before the division, so both steps are whole-numbered: x = 5 and z = -15
        // give 25 / 20 * 4 + 45 / 20 = 6. Places stay within 39 of the middle, which keeps the
        // index below 16.
        portals[int(place.z + 40) / 20 * 4 + int(place.x + 40) / 20].foliages.push_back({i % 7 == 0 ? Oak
                : i % 11 == 0                                                                       ? Rock
                                                                                                    : Fern,
            place, {0, i * 7.0f, 0}, {1, 2, 1}, 0.5f});
    }
    TerrainManager::SetTerrainBrushRootPos({1, 0, 0});
    TerrainManager::OnAddBrushDummy(
        {1, {2, 0, 2}, {}, 45, {-40, -10, -40}, 20, 20, 4, {}, std::make_shared<std::vector<Portal>>(portals)});
    const Vector3 sources[] = {{0, 0, 10}, {8, 0, 20}};
    for (const Vector3& source : sources)
        TerrainManager::AddForceWind(&stage::Place<SceneHeightMap>(source).GetTransform(), 2, 12, 0, false);
    meadow.CullAndDraw();

    size_t found[2] = {};
    float worst = 0;
    for (const Portal& portal : portals)
        for (const Foliage& plant : portal.foliages) {
            const Vector3 place = plant.position + origin, clip = meadow.camera.CullingMatrix().MultiplyPoint(place);
            if (plant.useIndex == Rock || Distance(place, {0, 5, -10}) >= 45) continue;
            if (std::abs(clip.x) >= 1.2f || std::abs(clip.y) >= 1.2f || clip.z > 1.2f) continue;

            const Vector3 cell{std::floor(plant.position.x / 20) * 20, -10, std::floor(plant.position.z / 20) * 20};
            // A cell that is wholly out of view takes its plants with it, even those that the
            // wider limit of 1.2 would let through.
            if (IsBoxOutside(meadow.camera.CullingMatrix(), cell + origin, {20, 100, 20})) continue;

            const auto& stacks = meadow.Stacks(plant.useIndex == Oak ? EBrushType::Tree : EBrushType::Grass);
            // Stacks hold 1023 plants each: number 1500 is slot 477 of the second stack. The
            // counter moves on only for plants that should be found, so a surplus, missing or
            // misplaced plant breaks the match from there on.
            size_t& index = found[plant.useIndex == Oak];
            const bool isNext = index / 1023 < stacks.size() &&
                Distance(Xyz(stacks[index / 1023].vMatrixs[index % 1023].Column(3)), place) < 1e-4f;
            REQUIRE(isNext);

            float force = 0;
            // At 6 from a source the force is 1 - 36 / 144 = 0.75, and it reaches zero at 12. The
            // forces of both winds add up.
            for (const Vector3& source : sources) force += std::max(1 - SquaredLength(place - source) / 144, 0.0f);
            const Vector3 forward = Quaternion::Euler(plant.eulerAngle) * Vector3::Forward;
            const Vector3 lean = Vector3::Up + Normalize(place - (sources[0] + sources[1]) / 2) * force;
            // The plant leans away from the middle between the winds but keeps its forward axis,
            // so the part of the lean along that axis is taken out. The height scale of 2 is
            // applied in the comparison below.
            const Vector3 up = Normalize(lean - forward * Dot(lean, forward));

            const BrushCmdStack& stack = stacks[index / 1023];
            const size_t slot = index++ % 1023;
            worst = std::max({worst, Distance(Xyz(stack.vMatrixs[slot].Column(1)), up * 2),
                Distance(Xyz(stack.vMatrixs[slot].Column(2)), forward),
                Distance(stack.vExterns[slot], {0.5f, 0.5f, 0.5f, force}),
                Distance(stack.vParams[slot], {0.25f * plant.useIndex})});
        }
    CHECK(worst < 1e-3f);
    // This needs more than 1023 and at most 2046 ferns, and at most 1023 oaks, to be in view;
    // another number of plants may need another list.
    CHECK(Draws() == std::vector<size_t>{1023, found[0] - 1023, found[1]});
}

TEST_CASE("foliage: distance picks the level, a meshless brush hides nothing, and no instancing thins") {
    Meadow meadow;
    std::vector<Foliage> plants = Ferns(11);
    plants[0].useIndex = Meshless;
    for (size_t i = 0; i < plants.size(); ++i) plants[i].color.x = i / 10.0f;
    TerrainManager::OnAddBrushDummy(Patch(1, plants));
    meadow.CullAndDraw();
    CHECK(Draws() == std::vector<size_t>{10});
    CHECK(meadow.Stacks()[0].getMesh(-1)->mesh.Get() == &meadow.nearMesh);

    // The camera itself still looks along +z; only the reported direction changes, and the
    // billboard turns to that.
    CameraKit::getMainCameraDirection = [] { return Vector3::Right; };
    meadow.camera.GetTransform().SetPosition({0, 5, -70});
    meadow.game.Run(1);
    meadow.CullAndDraw();
    CHECK(meadow.Stacks()[0].getMesh(-1)->mesh.Get() == &meadow.farMesh);
    CHECK(meadow.Stacks()[0].vMatrixs[0].Column(2).x == doctest::Approx(1)); // a billboard

    ConfigUtil::EnableSupportInstancing(false);
    TerrainManager::DirtyBrush();
    meadow.CullAndDraw();
    CHECK(Draws() == std::vector<size_t>{1, 1, 1}); // of eleven, now that the stack is open
    std::vector<float> reds;
    for (const RenderCommand& command : theFrameLog.Commands())
        for (const PropertySet::Entry& value : theFrameLog.ValuesOf(command))
            if (value.id == ShaderId("_ExternFactor")) reds.push_back(std::get<std::vector<Vector4>>(value.value)[0].x);
    // Red is the plant number over ten, so plants 0, 5 and 10 are drawn, one in five.
    CHECK(reds == std::vector<float>{0, 0.5f, 1});
}

TEST_CASE("foliage: the job shows a brush, bends it in a gust, straightens it, and removes it") {
    Meadow meadow;
    auto& brush = stage::Place<TerrainBrush>();
    brush.portalStart = {-25, -10, 0};
    brush.Portals = Patch(0, Ferns(3)).Portals;
    meadow.game.Run(12);
    CHECK(Draws().empty());
    meadow.game.Run(25);
    REQUIRE(Draws() == std::vector<size_t>{3});

    auto& wind = stage::Place<ForceWind>({0, 0, 10}, false);
    wind.Distance = 5;
    wind.DampingFactor = 0;
    wind.Owner().SetActive(true);
    meadow.game.Run(20);
    // A distance of 1 in a reach of 5 leaves 1 - 1 / 25 of the force of 10.
    CHECK(meadow.Stacks()[0].vExterns[0].w == doctest::Approx(9.6));

    DestroyNow(&wind.Owner());
    TerrainManager::AddForceWind(&brush.GetTransform(), 10, 50, 5, false);
    meadow.game.Run(90);
    CHECK(meadow.Stacks()[0].vExterns[0].w == 0);

    // A wind that was left on a pooled model does not blow at the model's next user.
    const auto pools = std::make_shared<InstancePools>(&meadow.battle, false, 1);
    auto& model = stage::Place<AInstanceAble>({0, 0, 10});
    model.SetBindPrefab(&brush.Owner());
    model.OnPoolReady();
    TerrainManager::AddForceWind(model.GetTransorm(), 10, 50, 0, false);
    meadow.game.Run(20);
    CHECK(meadow.Stacks()[0].vExterns[0].w > 0);
    model.OnRecyle();
    model.OnPoolReady();
    // Back at the same place, so the calm comes from the reuse and not from the distance.
    model.SetPosition({0, 0, 10});
    meadow.game.Run(20);
    CHECK(meadow.Stacks()[0].vExterns[0].w == 0);

    DestroyNow(&brush.Owner());
    meadow.game.Run(20);
    CHECK(Draws().empty());
}

TEST_CASE("foliage: a camera that zooms out shows the plants at the sides") {
    Meadow meadow;
    // At a distance of 20 a half angle of 5 degrees reaches 1.75 before the aspect ratio, so the
    // fern at x = 8 is out of view; 30 degrees reach about 11.5. The camera does not move, so the
    // changed angle alone must lead to a new pass.
    meadow.camera.fieldOfView = 10;
    TerrainManager::OnAddBrushDummy(Patch(1, {{Fern, {0, 5, 10}, {}}, {Fern, {8, 5, 10}, {}}}));
    meadow.game.Run(20);
    CHECK(Draws() == std::vector<size_t>{1});

    meadow.camera.fieldOfView = 60;
    meadow.game.Run(20);
    CHECK(Draws() == std::vector<size_t>{2});
}

TEST_CASE("foliage: a curved world shows the plants that it bends into view, and no others") {
    Meadow meadow;
    meadow.camera.fieldOfView = 20;
    TerrainManager::OnAddBrushDummy(Patch(1, {{Fern, {40, 5, 45}, {}}, {Fern, {0, 5, 45}, {}}}));
    const auto shownX = [&] {
        meadow.game.Run(20);
        REQUIRE(Draws() == std::vector<size_t>{1});
        return meadow.Stacks()[0].vMatrixs[0].Column(3).x;
    };
    CHECK(shownX() == 0);

    const CurvedWorldIds& ids = CurvedWorldIds::Get();
    theShaderGlobals.properties.Set(ids.curve, 1.0f);
    theShaderGlobals.properties.Set(ids.bendAxis, Vector4{-20, 0, 0, 0}); // 40 to the left at this distance
    // The stack keeps the place before the bend, 40, although the plant appears at 0. The other
    // fern is bent to -40 and goes out of view.
    CHECK(shownX() == 40);
}

TEST_CASE("foliage: a cut shows the plants of its view at once, also while the game is held") {
    Meadow meadow;
    TerrainManager::OnAddBrushDummy(
        Patch(1, {{Fern, {-40, 5, 10}, {}}, {Fern, {40, 5, 10}, {}}, {Fern, {40, 5, 10}, {}}}));
    meadow.camera.GetTransform().SetPosition({-40, 5, -10});
    meadow.game.Run(20);
    CHECK(Draws() == std::vector<size_t>{1});

    ModuleManager::isFrameworkHeld = true;
    meadow.camera.GetTransform().SetPosition({40, 5, -10});
    // The single frame that follows must already show the two ferns of the new view, instead of
    // the one fern of the old.
    TerrainManager::CullNow();
    meadow.game.Run(1);
    CHECK(Draws() == std::vector<size_t>{2});
    // The flag is static and would hold later tests as well.
    ModuleManager::isFrameworkHeld = false;
}

TEST_CASE("foliage: a turn has the plants culled at once, a shaking or following camera leaves them to the job") {
    Meadow meadow;
    Transform& eye = meadow.camera.GetTransform();
    CameraKit::getMainCameraDirection = [&] { return eye.Forward(); };
    TerrainManager::OnAddBrushDummy(Patch(1, Ferns(1)));
    meadow.game.Run(20);
    REQUIRE(Draws() == std::vector<size_t>{1});

    TerrainManager::OnAddBrushDummy(Patch(2, Ferns(1))); // the next pass will show it
    // The second brush is waiting, so a draw of two plants proves that a pass has run. Once it
    // has, the proof is used up, so the turn that counts must be tested last.
    const auto hasCulled = [&] {
        TerrainManager::CullAfterTurn();
        meadow.game.Run(1);
        return Draws() == std::vector<size_t>{2};
    };
    eye.SetPosition({1, 6, -10});
    CHECK(!hasCulled());
    // One degree still counts as shaking; three degrees from the last culled direction do not.
    eye.SetEulerAngles({0, 1, 0});
    CHECK(!hasCulled());
    eye.SetEulerAngles({0, 3, 0});
    CHECK(hasCulled());
}

TEST_CASE("foliage: with free-running jobs nothing of a cleared scene is drawn") {
    Meadow meadow;
    AsyncJobSystem jobs;
    jobs.runsFree = true;
    jobs.StartUp(1);
    jobs.AddJob(&meadow.terrain, 0);

    // Each scene has a number of plants of its own, by which a stale one is recognized.
    for (size_t count = 300; count < 400; ++count) {
        TerrainManager::OnAddBrushDummy(Patch(1, Ferns(count)));
        TerrainManager::AddForceWind(&meadow.camera.GetTransform(), 3, 40, 1, false);
        // In every third scene this thread culls as well, while the worker may be at the same
        // plants.
        if (count % 3 == 0) TerrainManager::UpdateDirtyBrush();
        for (int frame = 0; frame < 3; ++frame) {
            meadow.game.Run(1);
            // A frame may draw nothing yet, but whatever it draws must have this scene's count.
            // That stays below 1023, so one stack is enough.
            for (size_t drawn : Draws()) REQUIRE(drawn == count);
        }

        TerrainManager::OffsetScene({0, 0, 1});
        ATerrainManager::DirtyClear(&meadow.battle);
        meadow.game.Run(2);
        REQUIRE(Draws().empty());
    }
    jobs.RemoveJob(&meadow.terrain);
}

TEST_CASE("foot shadows: one draw for the living that show, which grows a frame late and yields to plane shadows") {
    const ActorRow row;
    Meadow meadow;
    std::vector<Actor*> actors;
    for (int i = 0; i < 12; ++i) actors.push_back(meadow.battle.Spawn(row, {i, 0, 0}));
    meadow.game.Run(1);
    CHECK(Draws().empty());

    AURPPostWorker::EnablePass(EPostPassType::PlaneShadow, false);
    meadow.game.Run(1);
    // Only ten fit in the first frame; the two others are drawn once the space has grown.
    CHECK(Draws() == std::vector<size_t>{10});
    meadow.game.Run(1);
    CHECK(Draws() == std::vector<size_t>{12});

    actors[0]->SetDestroy();
    actors[1]->SetVisible(false);
    meadow.game.Run(1);
    // Ten again, but for another reason: 12 less the destroyed and the hidden actor.
    CHECK(Draws() == std::vector<size_t>{10});
}

TEST_CASE("foliage: plants follow their brush when it moves, and the root shifts them all") {
    Meadow meadow;
    auto& brush = stage::Place<TerrainBrush>();
    brush.portalStart = {-25, -10, 0};
    brush.Portals = Patch(0, Ferns(1)).Portals;
    const auto shownX = [&] {
        meadow.game.Run(40);
        REQUIRE(Draws() == std::vector<size_t>{1});
        return meadow.Stacks()[0].vMatrixs[0].Column(3).x;
    };
    CHECK(shownX() == 1);

    for (int step = 1; step <= 50; ++step) { // slowly
        brush.GetTransform().SetPosition({0.04f * static_cast<float>(step), 0, 0});
        meadow.game.Run(1);
    }
    // The plants may lag behind the brush: with doctest's relative tolerance, 0.04 * (1 + 3) =
    // 0.16 allows about four of these steps.
    CHECK(shownX() == doctest::Approx(3).epsilon(0.04));
    auto& root = stage::Place<TerrainBrushRoot>({-5, 0, 0});
    CHECK(shownX() == doctest::Approx(-2).epsilon(0.06));
    DestroyNow(&root.Owner());
    CHECK(shownX() == doctest::Approx(3).epsilon(0.04));
}

TEST_CASE("foliage: enabled brushes and lasting winds return after a clear, and the winds follow their sources") {
    auto& brush = stage::Place<TerrainBrush>();
    brush.portalStart = {-25, -10, 0};
    brush.Portals = Patch(0, Ferns(1)).Portals;
    stage::Run(40); // longer than a brush waits for the terrain module
    Meadow meadow;
    std::vector<ForceWind*> winds;
    for (float damping : {0.0f, 1.0f}) {
        auto& wind = *winds.emplace_back(&stage::Place<ForceWind>({}, false));
        wind.Distance = 5;
        wind.DampingFactor = damping;
        wind.Owner().SetActive(true);
    }
    meadow.game.Run(40);
    CHECK(Draws() == std::vector<size_t>{1});

    meadow.battle.world()->ClearWorld();
    for (ForceWind* wind : winds) wind->GetTransform().SetPosition({50, 0, 0});
    meadow.game.Run(40);
    CHECK(Draws() == std::vector<size_t>{1});

    auto forceAt = [&](float x) {
        float force = 0;
        meadow.terrain.CalcForceWind({}, {x, 0, 0}, force);
        return force;
    };
    // One lasting wind gives 9.6 at a distance of 1. The damped one must not return after the
    // clear, or the force would be higher, and nothing may blow at the old place.
    CHECK(forceAt(51) == doctest::Approx(9.6));
    CHECK(forceAt(1) == 0);
}
