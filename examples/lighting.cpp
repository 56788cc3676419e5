// Camera and light: the camera glides along a spline through a village lit by a baked sky, passes lanterns and a
// coloured zone, and shakes; then the road bends away.
#include "Common.h"
#include "config/settings/GlobalSetting.h"
#include "engine/base/Assign.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneText.h"
#include "FrameSheet.h"
#include "render/lighting/CustomLight.h"
#include "render/lighting/GlobalShaderController.h"
#include "render/scene/LODNode.h"
#include "render/scene/LODNodeManager.h"
#include "scene/GameCamera.h"
#include "SmallGame.h"

#include <cstdio>

using namespace morvane;

static const std::string folder = ".run/lighting";
static constexpr int Width = 640, Height = 360, RoadLength = 170;

static SceneObject& Place(const std::string& prefab, const Vector3& position) {
    SceneObject& object = Load<SceneObject>("Village/" + prefab + ".prefab").Clone();
    object.GetTransform().SetPosition(position);
    return object;
}

// Light and bend are computed for each vertex, so the ground is a grid of small squares, coloured as grass and road.
static void AddGround() {
    constexpr int HalfWidth = 70, Columns = 2 * HalfWidth + 1;
    Mesh& mesh = Mesh::Make("ground", {}, {});
    for (int z = 0; z <= RoadLength; ++z)
        for (int x = -HalfWidth; x <= HalfWidth; ++x) {
            const auto here = static_cast<uint32_t>(mesh.vertices.size()), before = here - Columns;
            mesh.vertices.push_back({static_cast<float>(x), 0, static_cast<float>(z)});
            mesh.colors.push_back(std::abs(x) <= 2 ? Color{0.72f, 0.66f, 0.58f} : Color{0.36f, 0.52f, 0.28f});
            if (z == 0 || x == -HalfWidth) continue;
            for (uint32_t index : {here, before, before - 1, before - 1, here - 1, here})
                mesh.subMeshes[0].indices.push_back(index);
        }
    mesh.RecalculateBounds();

    SceneObject& ground = Scenes::Active().Add("ground");
    ground.Add<MeshFilter>().sharedMesh = &mesh;
    ground.Add<MeshRenderer>().SetSharedMaterial(&Load<Material>("Colors/White.mat"));
}

static void BuildVillage() {
    AddGround();
    for (float z = 14; z < RoadLength; z += 12)
        for (float side : {-1.0f, 1.0f}) {
            Place("House", {side * 8, 0, z + side * 2});
            Place("Tree", {side * 12.5f, 0, z + 6});
            Place("Tree", {side * (z < 80 ? 19 : 5), 0, z + 5});
        }

    // Each lantern needs an index of its own: it names the global shader values that the light writes.
    for (int i = 0; i < 4; ++i)
        Place("Lantern", {i % 2 ? 3.0f : -3.0f, 0, 34.0f + 6 * i}).GetInChildren<CustomLight>()->LightIndex = i;

    // White statues; those inside the zone take its colours.
    Place("Zone", {0, 0, 70});
    for (float z : {64.0f, 68.0f, 72.0f, 78.0f})
        for (float x : {-3.2f, 3.2f}) Place("Statue", {x, 0, z});
}

// Paints an evening sky, and bakes it into the seven vectors that light every surface by its direction.
static GlobalShaderConfig& BakeSky() {
    Cubemap& sky = Cubemap::Make("evening", 32);
    sky.Paint([](const Vector3& direction) {
        const Color dome = Lerp(Color{0.2f, 0.17f, 0.17f}, Color{0.36f, 0.42f, 0.62f}, 0.5f + 0.5f * direction.y);
        const float sunset = std::max(-direction.x, 0.0f);
        return dome + Color{0.7f, 0.33f, 0.05f, 0} * (sunset * sunset);
    });

    auto& config = *Create<GlobalShaderConfig>();
    LightSHConfig& bake = config.pbrConfig.SHConfig;
    bake.mCubeMap = &sky;
    bake.Blur = 0;
    {
        log::Capture quiet; // the bake logs its mip level and size
        bake.BuildSH9Data();
    }
    config.pbrConfig.environment_exposure = 1.3f;
    config.OnEnable(); // publishes the result, as loading it from content would

    const Vector4 red = bake.SH9Value.SHParams[0];
    std::printf("Baked the sky; the red channel is %.2f, and %.2f towards the sunset.\n\n", red.w, red.w - red.x);
    return config;
}

static GameCamera& SpawnCamera() {
    std::string text;
    SceneObject* prefab = nullptr;
    if (!ReadFile("game/content/data/Resources/CameraSystem.prefab", text) || !ReadPrefab(text, prefab).empty()) {
        std::puts("Run this example from the top folder of the project.");
        std::exit(1);
    }

    GameCamera& camera = *GameCamera::Spawn(*prefab);
    DestroyNow(prefab);
    CameraKit::SetCameraClearFlag(CameraClear::Color, {0.33f, 0.34f, 0.52f});
    return camera;
}

// Steps the game, and reports each second in which trees changed their level of detail.
class Tour {
public:
    explicit Tour(SmallGame& game) : game(game) {}

    void Run(int seconds) {
        for (; seconds > 0; --seconds) {
            game.Run(30);
            ++time;
            ReportDetail();
        }
    }

    void Tell(const char* event) const { std::printf("%2d s  %s\n", time, event); }

    void Photograph(const char* caption) {
        const Texture* shot = CameraKit::cameraController->CaptureScreenTexture(Width, Height, TextureFormat::RGB24);
        sheet.Add(shot->GetImage(), caption);
    }

    FrameSheet sheet{2, 2, Width, Height};

private:
    void ReportDetail() {
        int counts[3] = {}, changed = 0;
        for (LODNode* tree = LODNode::Header(); tree; tree = tree->Next()) {
            ++counts[tree->LodIndex()];
            changed += Assign(levels[tree->InstanceId()], tree->LodIndex());
        }
        if (changed == 0) return;
        std::printf("%2d s  camera at z = %2.0f: %2d trees changed detail; now %2d fine, %2d simple, %2d far\n", time,
            CameraKit::MainCameraPosition().z, changed, counts[0], counts[1], counts[2]);
    }

    SmallGame& game;
    int time = 0;
    std::map<int, int> levels; // by instance id
};

int main() {
    SmallGame game(folder, "examples/lighting");
    theScreen.width = Width;
    theScreen.height = Height;

    // The framework woke before the settings were loaded, so it is given the distances of the levels now.
    Load<GlobalSetting>("Settings/Tuning.asset");
    ModuleManager::GetMainFramework<GameFramework>()->lodMgr()->SetLODS(GlobalSetting::LODS());

    BuildVillage();
    auto& world = Scenes::Active().Add("world").Add<GlobalShaderController>();
    world.globalShaderConfig = &BakeSky();

    // The path ends near the mode's pose, into which the camera then blends.
    GameCamera& camera = SpawnCamera();
    CameraMode& mode = *CameraKit::GetCurrentMode();
    mode.SetCurrentEulerAngle({14, 0, 0});
    mode.SetFollowLookAtPosition({0, 1.5f, 68}, true);
    const Vector3 ahead{0, 0, 6};
    camera.paths[1] = {.keys = {{{6, 16, -4}, Quaternion::Euler(24, -10, 0), ahead, -ahead},
                           {{1, 3.5f, 24}, Quaternion::Euler(8, -3, 0), ahead, -ahead},
                           {{-1, 3, 42}, Quaternion::Euler(6, 5, 0), ahead, -ahead},
                           {{0, 4, 55}, Quaternion::Euler(12, 0, 0), ahead, -ahead}},
        .speed = 8};
    camera.PlayAniPath(1, nullptr, true, 0, 0, 0);

    Tour tour(game);
    tour.Tell("the camera starts along its spline");
    tour.Run(1);
    tour.Photograph("1  Lit by the baked sky: warm from the left, blue from above");
    tour.Run(3);
    tour.Photograph("2  Four lanterns: sphere lights");
    tour.Run(5);

    tour.Tell("it has reached the coloured zone, and shakes");
    const Vector3 rest = CameraKit::MainCameraPosition();
    camera.Shake(2, {0.8f, 0.4f, 0}, {3.25f, 4.25f, 0}, nullptr);
    tour.Run(1);
    std::printf("      the shake has thrown it %.2f off its place\n", Distance(CameraKit::MainCameraPosition(), rest));
    tour.Photograph("3  Statues tinted by a projector light, in mid-shake");
    tour.Run(1);

    tour.Tell("the road bends away, and the camera rises");
    world.SetCurvePivotPointX(72);
    GlobalShaderController::SetBlend({7, -2.5f, 0}, {});
    mode.SetCurrentTransOffset({0, 6, 0}, false, 1);
    tour.Run(6);
    tour.Photograph("4  The curved world");

    tour.sheet.Save(folder + "/village.png");
    std::printf("\n%s/village.png\n", folder.c_str());
}
