// Foliage, grass and baked crowds: three heroes lead 500 villagers over a bridge into a foggy meadow, where a gust
// bends the flowers and dies. The last picture shows a device without instancing.
#include "actor/Actor.h"
#include "actor/ConfigUtil.h"
#include "battle/BattleFramework.h"
#include "Common.h"
#include "config/settings/GlobalDefaultResources.h"
#include "CrowdBaker.h"
#include "engine/device/Device.h"
#include "engine/physics/MeshCollider.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/Screen.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Random.h"
#include "engine/scene/Scene.h"
#include "FrameSheet.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"
#include "render/passes/URPPostWorker.h"
#include "render/skinning/ASkinner.h"
#include "render/skinning/CGpuSkinAgent.h"
#include "render/terrain/grass/GrassBaker.h"
#include "render/terrain/TerrainBrush.h"
#include "render/terrain/TerrainFoliageDatas.h"
#include "render/terrain/TerrainManager.h"
#include "scene/GameCamera.h"
#include "SmallGame.h"

#include <cstdio>

using namespace morvane;

// Runs a scripted scene and prints a line of counts for each picture. main sets up the camera, fog
// and draw log, and then builds the ground, the people, the grass and the flowers. IsWater and
// IsMeadow hold the layout that the ground, the grass mask and the planting share. After that,
// March::Run moves the crowd and advances the game frame by frame, and March::Photograph reads the
// terrain's brush stacks and the draw log. SetUpRendering has to come first: the grass takes the
// main camera, and the log must be on before draws are counted.
static const std::string folder = ".run/terrain";
constexpr int Width = 640, Height = 360, FrameRate = 30;
constexpr float Side = 120, Road = 60, River = 50, Pace = 3.5f; // the road runs along z, the river along x

class MeadowGame : public BattleFramework {
    TYPE(MeadowGame, BattleFramework)
protected:
    bool OnAwake(IFrameworkCore* plusSetting) override {
        // The base class wakes first; if it fails, the worker is not registered and the failure is
        // passed on.
        if (!BattleFramework::OnAwake(plusSetting)) return false;
        m_URPWorker = RegisterModule<URPPostWorker>();
        return true;
    }
};
REGISTER(MeadowGame)

// ---- The place

static bool IsWater(float z) { return std::abs(z - River) < 5; }
// The meadow starts beyond z 57, two units behind the water's edge at 55, and leaves out the road
// from x 55 to 65. Flowers and grass both ask here, so a change moves both.
static bool IsMeadow(float x, float z) { return z > River + 7 && std::abs(x - Road) > 5; }

static SceneObject& AddGround() {
    // A row has 61 vertices: 120 / 2 steps, and one more because both edges need a vertex.
    constexpr int Step = 2, Columns = Side / Step + 1;
    Mesh& mesh = Mesh::Make("ground", {}, {});
    for (float z = 0; z <= Side; z += Step)
        for (float x = 0; x <= Side; x += Step) {
            // Vertices lie in rows along x, so the neighbour one step back in z is 61 places
            // earlier: vertex 62, at x 2 and z 2, has 1 as `before`. In the first row the unsigned
            // subtraction wraps round, but that row is skipped below before the value is used.
            const auto here = static_cast<uint32_t>(mesh.vertices.size()), before = here - Columns;
            const Color land = std::abs(x - Road) < 5 ? Color{0.76f, 0.7f, 0.58f} : Color{0.33f, 0.5f, 0.24f};
            mesh.vertices.push_back({x, IsWater(z) ? -2.0f : 0.0f, z});
            mesh.colors.push_back(IsWater(z) ? Color{0.25f, 0.45f, 0.7f} : land);
            // A cell's two triangles are made from its last corner, so the first row and column,
            // with no cell behind them, only add vertices.
            if (x == 0 || z == 0) continue;
            for (uint32_t index : {here, before, before - 1, before - 1, here - 1, here})
                mesh.subMeshes[0].indices.push_back(index);
        }
    mesh.RecalculateBounds();

    SceneObject& ground = Scenes::Active().Add("ground");
    ground.layer = Layers::Index("PhysicLayer");
    const auto& indices = mesh.subMeshes[0].indices;
    ground.Add<MeshCollider>().SetMesh(mesh.vertices, {indices.begin(), indices.end()});

    // The drawn mesh sits on a child, so that the collider can be on PhysicLayer while the
    // renderer stays on layer 0.
    SceneObject& look = ground.AddChild("look");
    look.layer = 0;
    look.Add<MeshFilter>().sharedMesh = &mesh;
    look.Add<MeshRenderer>().SetSharedMaterial(&Load<Material>("Meadow/Ground.mat"));
    return ground;
}

// Calls paint once per pixel with the pixel's centre, so u and v never reach 0 or 1: with 32
// pixels a side they run from 0.016 to 0.984.
template<class Paint> static Ref<Texture2D> PaintTexture(int side, Paint paint) {
    Image image(side, side);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) image(x, y) = paint((x + 0.5f) / side, (y + 0.5f) / side);
    return &Texture2D::Make("painted", std::move(image));
}

// The catalogue has one brush: the sample's flower.
static void DefineFlowers() {
    Load<Material>("Meadow/Plants.mat").Set("_MainTex", Ref<Texture>(BuiltIn<Texture>("plants")));

    auto& foliage = *Create<TerrainFoliageDatas>();
    // Both lists are filled before OnEnable, which is called by hand below.
    foliage.shareMeshs = {{{{100, false, &Load<Mesh>("Scenery/Plant.mesh")}}}};
    foliage.brushBuffers.emplace_back();
    foliage.OnEnable(); // as loading it from content would
}

// Returns the number of flowers.
static int PlantFlowers() {
    constexpr int Cells = 8, CellSize = Side / Cells;
    constexpr Vector3 Colors[] = {{1, 0.9f, 0.2f}, {1, 0.35f, 0.35f}, {1, 1, 1}, {0.7f, 0.5f, 1}};
    std::vector<Portal> portals(Cells * Cells);
    int planted = 0;
    for (int i = 0; i < 9000; ++i) {
        // Ending at 119 keeps each flower inside the grid: 119 / 15 is 7, the last cell, while 120
        // would give 8.
        const Vector3 place{
            thePresentationRandom.Range(0.0f, Side - 1), 0, thePresentationRandom.Range(0.0f, Side - 1)};
        if (!IsMeadow(place.x, place.z)) continue;
        // Cells are numbered along x first, then z. A flower at x 70, z 80 goes to 80 / 15 * 8 +
        // 70 / 15 = 5 * 8 + 4 = 44. The integer division has to come before the multiplication.
        portals[int(place.z) / CellSize * Cells + int(place.x) / CellSize].foliages.push_back({.position = place,
            .eulerAngle = {0, thePresentationRandom.Range(0.0f, 360.0f), 0},
            .scale = Vector3::One * thePresentationRandom.Range(0.45f, 0.7f),
            .color = Colors[++planted % 4]});
    }

    auto& brush = Scenes::Active().Add("flowers").Add<TerrainBrush>();
    brush.portalStart = {0, -10, 0};
    // The brush gets the same cell count and size that sorted the flowers into portals above; they
    // have to change together.
    brush.portalChunk = Cells;
    brush.portalSizeH = brush.portalSizeV = CellSize;
    brush.Portals = std::make_shared<std::vector<Portal>>(std::move(portals));
    return planted;
}

static GrassBaker& GrowGrass(SceneObject& ground) {
    Material& material = Load<Material>("Meadow/Grass.mat");
    // Opaque only where the distance from the middle is below (1 - v) / 2, which cuts out a
    // pointed blade: at v 0.5 the middle half is left, and towards v 1 it narrows to nothing.
    material.Set("_MainTex", Ref<Texture>(PaintTexture(32, [](float u, float v) {
        return Color{0.25f + 0.35f * v, 0.45f + 0.3f * v, 0.18f, std::abs(u - 0.5f) < (1 - v) / 2 ? 1.0f : 0.0f};
    })));

    auto& baker = Scenes::Active().Add("grass").Add<GrassBaker>();
    // With 120 pixels for 120 units, each pixel stands for one square unit of ground and is tested
    // at its middle.
    baker.maskImage =
        PaintTexture(120, [](float u, float v) { return IsMeadow(u * Side, v * Side) ? Color::White : Color::Black; });
    baker.maskImage->format = TextureFormat::R8;
    baker.matrial = baker.matrial_instance = &material;
    baker.BakeZoom = &ground;
    baker.camera = CameraKit::MainCamera();
    baker.sizeX = baker.sizeZ = Side;
    baker.step = 15;
    baker.density = 0.15f;
    baker.heightMean.x = 0.5f;
    baker.heightSpread.x = 0.2f;
    baker.aspectMean.x = 0.4f;
    baker.aspectSpread.x = 0.1f;
    baker.bDrawInstance = true;
    baker.Bake();
    DestroyLater(baker.maskImage.Get()); // only the bake reads it
    return baker;
}

// ---- The people

// Bakes the Grunt's clips, and enters both forms into the cache under the paths that the villager's prefab names.
static std::vector<ASkinner*> AddVillagers() {
    // Static, so the baking happens once and the result lives until the program ends.
    static const BakedCrowd baked =
        BakeCrowd(Load<SceneObject>("Battle/Figures/Grunt.prefab"), {&Load<AnimationClip>("Battle/Clips/Run.anim")},
            {{0.8f, 0.3f, 0.2f}, {0.9f, 0.75f, 0.3f}, {0.3f, 0.5f, 0.8f}, {0.9f, 0.9f, 0.85f}});
    CGpuSkinAgent::Instance().AddSkinData("villager/gpu", baked.gpu);
    CGpuSkinAgent::Instance().AddSkinData("villager/cpu", baked.cpu);

    SceneObject& prefab = Load<SceneObject>("Meadow/Villager.prefab");
    // The shared texture is set on the prefab before the loop, so that the clones come with it.
    prefab.Get<ASkinner>()->gpuTexture = prefab.Get<ASkinner>()->cpuTexture =
        &Texture2D::Make("villagers", baked.palette);

    std::vector<ASkinner*> villagers;
    for (int i = 0; i < 500; ++i) {
        ASkinner& villager = *villagers.emplace_back(prefab.Clone().Get<ASkinner>());
        // Ten abreast, x 56.4 to 63.6, which fits on the road, in fifty rows going back from z 40.
        // Villager 37 stands at x 62 and z 37.75, give or take 0.2.
        villager.GetTransform().SetPosition(
            {Road - 3.6f + i % 10 * 0.8f, 0, 40 - i / 10 * 0.75f + thePresentationRandom.Range(-0.2f, 0.2f)});
        villager.GetTransform().SetLocalScale(Vector3::One * 0.6f);
        villager.SetSkin(static_cast<uint8_t>(thePresentationRandom.Range(0, 4)));
        // Random starting points in the clip keep the crowd from running in step.
        villager.SetPlayNormalTime(thePresentationRandom.Value());
    }
    return villagers;
}

// Holds what the walk needs between pictures. main fills it with a braced list, whose items are
// evaluated in order, so the battle's terrain exists before the villagers are made.
struct March {
    SmallGame& game;
    MeadowGame& battle;
    TerrainManager& terrain;
    std::vector<ASkinner*> villagers;
    std::vector<Actor*> heroes = {};
    // Two columns and three rows: one cell for each of the six photographs that main takes.
    FrameSheet sheet{2, 3, Width, Height};

    // The villagers ask the terrain for their height, as actors do by themselves.
    void Run(float seconds, float pace) {
        // Time is counted in frames, not measured: 1.5 seconds are 45 frames.
        for (int frame = 0; frame < seconds * FrameRate; ++frame) {
            for (Actor* hero : heroes) {
                hero->SetIdleType(pace > 0 ? EActionStateType::Run : EActionStateType::Idle);
                hero->StartActionByType(hero->GetIdleType());
                hero->SetSpeedXZ(0, FFloat(pace));
            }
            for (ASkinner* villager : villagers) {
                // At pace 3.5 a villager moves 0.117 units a frame. The query below replaces only
                // the height; x and z come from this sum.
                const Vector3 next = villager->GetTransform().Position() + Vector3::Forward * (pace / FrameRate);
                FVector3 ground, normal;
                ATerrainManager::GetHeight(&battle, next, FVector3::up, ground, normal, 100);
                villager->GetTransform().SetPosition({next.x, ground.y.ToFloat(), next.z});
            }
            game.Run(1);
        }
    }

    void Photograph(const char* caption) {
        int visible = 0;
        float wind = 0;
        // Adds up the flowers in all the stacks and keeps the largest w among their extern values
        // as the wind. Only the first stackCount entries of a stack are read.
        for (const BrushCmdStack& stack : *terrain.GetBrushCmdStack(EBrushType::Grass)) {
            visible += stack.stackCount;
            for (int i = 0; i < stack.stackCount; ++i) wind = std::max(wind, stack.vExterns[i].w);
        }

        auto draws = [](std::string_view mesh) {
            // Counts the logged commands whose mesh name begins with the given text. A command can
            // have no mesh, so that is tested before the name is read.
            return static_cast<int>(std::ranges::count_if(theFrameLog.Commands(),
                [&](const RenderCommand& command) { return command.mesh && command.mesh->Name().starts_with(mesh); }));
        };
        std::printf("%-52s %7d %5.2f %8d %6d %8d %6d\n", caption, visible, wind, draws("Plant"), draws("grass"),
            draws("foot shadow"), draws("baked"));
        sheet.Add(PaintFrame(), caption);
    }
};

static void Look(const Vector3& from, const Vector3& eulerAngle) {
    CameraKit::SetCameraSlot({.position = from, .eulerAngle = eulerAngle, .fov = 45}, 0);
}

static void SetUpRendering() {
    // Foot shadows stand in for the plane shadows.
    Ref<Material> plants = &Load<Material>("Meadow/Plants.mat");
    GlobalDefaultResources::DefaultMaterials({plants, plants, {}, {}, {}, &Load<Material>("Meadow/FootShadow.mat")});
    AURPPostWorker::EnablePass(EPostPassType::PlaneShadow, false);
    PipelineAsset::defaultAsset = &Load<PipelineAsset>("Meadow/Pipeline.asset");

    theScreen = {Width, Height};
    theFrameLog.isOn = true;
    theFog = {true, {0.78f, 0.83f, 0.88f}, 15, 75};
    GameCamera::Spawn(*BuiltIn<SceneObject>("CameraSystem"));
    // The background takes the fog's colour, so that distant ground fades into it without an edge.
    CameraKit::SetCameraClearFlag(CameraClear::Color, theFog.color);
    AddSun({50, -110, 0}, 0.7f);
}

int main() {
    ActorRow knight;
    knight.graph = "Fighter";
    knight.model = "Assets/Battle/Figures/Knight.prefab";
    knight.attributes.MaxHp = 100;

    SmallGame game(folder, MergeContent(folder, {"game/content", "examples/terrain"}), MeadowGame::type);
    auto& battle = game.Framework<MeadowGame>();
    SetUpRendering();
    Look({76, 8, 38}, {20, -58, 0});

    // A bridge carries only once it has come from the instance pools.
    March march{game, battle, battle.AddGround(), AddVillagers()};
    static constexpr Vector3 BridgePlace{Road, -0.35f, River};
    // The request can be null, and then no bridge is placed. Otherwise the callback moves the
    // bridge to its place when the instance is done.
    if (InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/Meadow/Bridge.prefab", true))
        request->OnCallback = {&battle, [](InstanceOperiaon& done) { done.pPoolAble->SetPosition(BridgePlace); }};

    // This is the function above, not battle.AddGround, which supplied the TerrainManager for the
    // march.
    GrassBaker& grass = GrowGrass(AddGround());
    std::vector<GrassBladeData> blades;
    grass.GetGrass().GetDatas(blades);
    DefineFlowers();
    std::printf("Planted %d flowers and %zu blades of grass.\n\n", PlantFlowers(), blades.size());
    std::printf(
        "%-52s %s\n%-52s %s\n", "", "flowers        draws of", "", "visible  wind  flowers  grass  shadows  crowd");

    // The heroes form a wedge: the middle one at z 43, the outer two at 42, all ahead of the front
    // row at 40.
    for (int x : {-2, 0, 2}) {
        march.heroes.push_back(battle.Spawn(knight, {static_cast<int>(Road) + x, 0, 43 - std::abs(x) / 2}));
        march.heroes.back()->SetDirectionImmediately(FVector3::forward);
    }
    // Standing still for 45 frames gives the bridge request time to finish before the crowd nears
    // the river.
    march.Run(1.5f, 0);
    // Ninety frames carry the front row 10.5 units, from about z 40 to 50.5, the middle of the
    // river.
    march.Run(3, Pace);
    march.Photograph("The heroes lead the villagers onto the bridge");

    Look({68, 4, 82}, {12, -150, 0});
    march.Run(5.5f, Pace);
    march.Photograph("Into the meadow: the heroes have foot shadows");

    Look({74, 3, 84}, {16, -160, 0});
    // Added inactive, so that its position, Distance and Force are set before the wind is switched
    // on.
    SceneObject& gust = Scenes::Active().Add("gust", false);
    gust.GetTransform().SetPosition({71, 0, 76});
    auto& wind = gust.Add<ForceWind>();
    wind.Distance = 12;
    wind.Force = 4;
    gust.SetActive(true);
    march.Run(1, Pace);
    march.Photograph("A gust bends the flowers away from its centre");
    march.Run(9, Pace / 2);
    march.Photograph("The gust has died");

    // The last two pictures share this camera and a crowd that stands still, so their counts can
    // be compared directly.
    Look({76, 9, 112}, {18, -150, 0});
    march.Run(1, 0);
    march.Photograph("With instancing");

    // The settings change first; then the brushes are marked dirty and the villagers initialised
    // again, so that both meet the new settings.
    theDevice.hasInstancing = false;
    ConfigUtil::EnableSupportInstancing(false);
    TerrainManager::DirtyBrush();
    grass.bDrawInstance = false;
    for (ASkinner* villager : march.villagers) {
        // The skin is read before Init and set again afterwards, so that a villager keeps its look
        // whatever Init resets.
        const auto skin = static_cast<uint8_t>(villager->GetSkin());
        villager->Init(ESkinType::None, true);
        villager->SetSkin(skin);
    }
    march.Run(1, 0);
    march.Photograph("Without: every fifth flower, batches, CPU skinning");

    march.sheet.Save(folder + "/meadow.png");
    std::printf("\n%s/meadow.png\n", folder.c_str());
}
