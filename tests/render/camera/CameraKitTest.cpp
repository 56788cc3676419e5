/*
 * Drives the static calls of CameraKit and the game camera behind them, then checks the resulting
 * pose, or the order and text of the cameras in the frame log. A camera spawned from the sample's
 * prefab serves as the controller, and without one the calls must answer neutrally. Frames last
 * 0.02 s, so the frame counts stand for times: 25 frames are half a second.
 */
#include "Allocations.h"
#include "framework/module/ModuleManager.h"
#include "render/Stage.h"
#include "scene/CameraModes.h"
#include "startup/host/GameFramework.h"

using namespace morvane;

namespace {
// A component that exists for this test alone. Registering it lets the profile's JSON below name
// it by type and set its density.
class TestHaze : public VolumeComponent {
    TYPE(TestHaze, VolumeComponent)
public:
    float density = 0;
    FIELDS(density)
};
REGISTER(TestHaze)

void CheckNeutral() {
    CHECK(!CameraKit::MainCamera());
    CHECK(CameraKit::MainCameraPosition() == Vector3::Zero);
    CHECK(CameraKit::MainCameraEulerAngle() == Vector3::Zero);
    CHECK(CameraKit::MainCameraLookAt() == Vector3::Zero);
    CHECK(CameraKit::MainCameraDirection() == Vector3::Forward);
    CHECK(CameraKit::MainCameraCulling() == Matrix4x4());
    CHECK(!CameraKit::MainCameraIsActived());
    CHECK(!CameraKit::GetTransform());
    CHECK(!CameraKit::IsInView({}, 1));
    CHECK(!CameraKit::SwitchMode<CameraMode>("follow", true));
    CHECK(!CameraKit::GetEffect<ShakeEffect>());
    CHECK(!CameraKit::IsActiveVolume());
    CHECK(!CameraKit::GetURPCamera());
    CHECK(CameraKit::ScreenRayWorldPos({1, 2, 3}) == Vector3::Zero);

    // Starts with values other than zero, so that the checks show that a failed call clears the
    // ray.
    Ray ray({1, 1, 1}, Vector3::Up);
    CHECK(!CameraKit::ScreenPointToRay({}, ray));
    CHECK(ray.origin == Vector3::Zero);
    CHECK(ray.direction == Vector3::Zero);

    // These return nothing to check; they must simply do no harm without a controller.
    CameraKit::ForceUpdate();
    CameraKit::SwapCamera(nullptr, ECameraType::Force);
    CameraKit::RePushCamera("tag", ECameraType::Force, true);
}

// The tag goes on the owner, where RePushCamera finds the cameras it has to move.
Camera& ExtraCamera(const std::string& name, const std::string& tag = "") {
    auto& camera = stage::Place<Camera>();
    camera.SetName(name);
    camera.Owner().tag = tag;
    return camera;
}

// The cameras of the next frame, in the order they draw.
std::string DrawingOrder() {
    // Runs a whole frame as a side effect, which some tests call it for. Each name is followed by
    // a space, and a frame without cameras gives an empty string.
    theFrameLog.isOn = true;
    stage::Run(1);
    std::string names;
    for (const RenderCommand& command : theFrameLog.Commands())
        if (command.kind == RenderCommand::BeginCamera) names += command.camera->Name() + " ";
    return names;
}
}

TEST_CASE("camera kit: every query is neutral before a controller is registered and after it is destroyed") {
    CheckNeutral();

    GameCamera& camera = stage::SpawnCamera();
    CameraKit::GetCurrentMode()->SetCurrentEulerAngle({30, 0, 0});
    CameraKit::ForceUpdate();
    // The camera is 12 away from the origin, and 12 * sin 30 degrees is 6.
    CHECK(CameraKit::MainCameraPosition().y == doctest::Approx(6));
    CHECK(CameraKit::IsInView({}, 0));
    // The point lies on the line of sight, about 24 from the origin, and so about 12 behind the
    // camera. A test of the angle alone, without the side, would accept it.
    CHECK(!CameraKit::IsInView({0, 12, -21}, 0.1f)); // behind the camera
    const Vector2 middle = theScreen.Size() / 2;
    // The ray through the middle of the screen meets the ground at the point the camera looks at.
    CHECK(Distance(CameraKit::ScreenRayWorldPos({middle.x, middle.y, 0}), Vector3::Zero) < 1e-3f);

    // A mode of another type gives null, while the orbit mode is also accepted as a FollowMode.
    CHECK(!CameraKit::SwitchMode<OrbitMode>("follow", true));
    CHECK(CameraKit::SwitchMode<FollowMode>("orbit", true) == camera.GetMode("orbit"));

    DestroyNow(&camera.Owner());
    CheckNeutral();
}

TEST_CASE("camera kit: extra cameras draw in their place in the stack") {
    stage::SpawnCamera();
    auto& manager = ModuleManager::getInstance();
    ModuleManager::mainFramework(manager.RegisterModule<GameFramework>());

    Camera &a = ExtraCamera("a", "hud"), &b = ExtraCamera("b", "hud"), &c = ExtraCamera("c");
    // With true a camera goes behind the named one and those already put there, so b follows a.
    // With false, c goes just before Effect.
    CameraKit::AddCameraStack(&a, ECameraType::Background, true);
    CameraKit::AddCameraStack(&b, ECameraType::Background, true);
    CameraKit::AddCameraStack(&c, ECameraType::Effect, false);
    CHECK(DrawingOrder() == "Rig a b Force c Effect ");

    // The empty tag moves nothing: c has no tag and stays in its place. The next call moves both
    // "hud" cameras and keeps their order.
    CameraKit::RePushCamera("", ECameraType::Effect, true);
    CameraKit::RePushCamera("hud", ECameraType::Effect, true);
    CHECK(DrawingOrder() == "Rig Force c Effect a b ");

    // a and Force exchange places, and the swap with null changes nothing.
    CameraKit::SwapCamera(&a, ECameraType::Force);
    CameraKit::SwapCamera(&b, nullptr);
    CameraKit::RemoveCameraStack(&c);
    CHECK(DrawingOrder() == "Rig a Effect Force b ");

    DestroyNow(&a.Owner());
    b.SetEnabled(false);
    CHECK(DrawingOrder() == "Rig Effect Force ");

    // Closings are counted, so after two of them one opening isn't enough to draw again.
    CameraKit::CloseCameraRef(true);
    CameraKit::CloseCameraRef(true);
    CameraKit::CloseCameraRef(false);
    CHECK(DrawingOrder() == "");
    CameraKit::CloseCameraRef(false);
    CHECK(CameraKit::MainCameraIsActived());
}

TEST_CASE("camera kit: the pipeline asset and the profile reach the frame") {
    GameCamera& camera = stage::SpawnCamera();
    DataAsset* asset = nullptr;
    REQUIRE(
        ReadDataAsset(R"({"type": "VolumeProfile", "components": [{"type": "TestHaze", "density": 2}]})", asset) == "");
    asset->SetName("dusk");
    auto* pipeline = Create<PipelineAsset>();
    pipeline->SetName("high");

    CameraKit::SetPostProcess(As<VolumeProfile>(asset));
    CameraKit::SetURPAsset(pipeline);
    CHECK(camera.GetPost<TestHaze>()->density == 2);
    // Called for its frame; the names don't matter here. Effect draws last, so its line ends the
    // log.
    DrawingOrder();
    CHECK(theFrameLog.Text().ends_with("camera 'Effect', pipeline 'high', profile 'dusk'\n"));

    CameraKit::ActiveVolume(false);
    DrawingOrder();
    CHECK(theFrameLog.Text().ends_with("camera 'Effect', pipeline 'high'\n"));
}

TEST_CASE("game camera: blends, close-ups, shakes and paths all end at the mode's pose") {
    GameCamera& camera = stage::SpawnCamera();
    const Vector3 home{0, 0, -12};
    auto distanceTo = [&](const Vector3& point) { return Distance(camera.GetTransform()->Position(), point); };

    // The blend lasts 1 s. Halfway the height has gone from 10 to 5, and the field of view from 25
    // to 35 on its way to 45.
    CameraKit::SetLerpFormToMode({0, 10, -12}, {}, 25, 1);
    stage::Run(25);
    CHECK(distanceTo({0, 5, -12}) < 1e-3f);
    CHECK(camera.GetCamera(ECameraType::Force)->fieldOfView == doctest::Approx(35));
    // One frame more than the second half needs, so that rounding can't leave the blend
    // unfinished.
    stage::Run(26);
    CHECK(!camera.IsTweenEffecting(1e-3f));

    Transform& boss = Scenes::Active().Add("boss").GetTransform();
    boss.SetPosition({5, 0, 5});
    camera.CloseUp(&boss, {0.2f, 0.2f, 0.2f}, {0, 1, 0}, {0, 1, -2}, 20);
    stage::Run(12);
    // The close-up must go on without its target. After 15 frames, or 0.3 s, it is in its second
    // part and still holds the offset from the boss's last position: (5, 0, 5) + (0, 1, -2).
    DestroyNow(&boss.Owner());
    stage::Run(3);
    CHECK(distanceTo({5, 1, 3}) < 1e-3f);
    CHECK(camera.GetFov() == 20);
    // Makes 31 frames or 0.62 s in all, just over the three parts of 0.2 s.
    stage::Run(16);
    CHECK(distanceTo(home) < 1e-3f);

    camera.Shake(1, {2, 0, 0}, {2.5f, 0, 0}, nullptr);
    stage::Run(5);
    // After 0.1 s a swing of 2.5 Hz is at its peak of 2, and a tenth of the shake's second has
    // faded it to 1.8.
    CHECK(distanceTo(home + Vector3{1.8f, 0, 0}) < 1e-3f);
    CHECK(CountAllocations([] { stage::Run(1); }) == 0);
    CameraKit::StopAllEffect();

    camera.paths[7] = {{{{0, 0, 0}, {}, {}, {}}, {{0, 0, 10}, {}, {}, {}}}, 10, 0.5f};
    CHECK(!camera.PlayAniPath(8, nullptr, true, 0, 0, 0));
    camera.PlayAniPath(7, nullptr, true, 0, 3, 0);
    stage::Run(25);
    // Half a second brings the camera halfway along the 10 units, and the offset raises it by 3.
    CHECK(distanceTo({0, 3, 5}) < 1e-3f);
    CHECK(camera.IsAnimPathPlaying(7));
    stage::Run(60);
    CHECK(distanceTo(home) < 1e-3f);

    PipelineAsset& pipeline = Keep(*Create<PipelineAsset>());
    PipelineAsset::defaultAsset = &pipeline;
    CameraKit::SetCameraSlot({{1, 2, 3}, {10, 20, 0}, 30, 12}, 0);
    stage::Run(1);
    CHECK(distanceTo({1, 2, 3}) == 0);
    CHECK(Distance(camera.GetEulerAngle(), Vector3{10, 20, 0}) < 1e-2f);
    CHECK(pipeline.shadowDistance == 12);
    // Leaving the slot restores the shadow distance at once, without a frame in between.
    camera.SwitchMode("follow", false);
    CHECK(pipeline.shadowDistance == 50);
}

TEST_CASE("game camera: a close-up starts from the one that it interrupts") {
    GameCamera& camera = stage::SpawnCamera();
    camera.CloseUp(nullptr, {0.5f, 1, 0.5f}, {0, 1, 0}, {0, 1, -2}, 20);
    stage::Run(40);
    const Vector3 first = camera.GetPosition();
    // One frame is 0.02 / 0.5 = 4% of the way in: 8 * 0.04 = 0.32 aside, and a field of view of 20
    // + 25 * 0.04 = 21. The 0 thus stands for the mode's own 45.
    camera.CloseUp(nullptr, {0.5f, 1, 0.5f}, {0, 1, 0}, {8, 1, -2}, 0);
    stage::Run(1);
    CHECK(Distance(camera.GetPosition(), first) < 0.5f);
    CHECK(camera.GetFov() == doctest::Approx(21));
}

TEST_CASE("game camera: a shake shows at any frame rate") {
    GameCamera& camera = stage::SpawnCamera();
    // Plain sampling of a sine at 25 or 50 Hz would hit a zero in each frame, and the shake would
    // be invisible.
    for (float hertz : {10.0f, 25.0f, 50.0f}) { // at 50 frames a second
        CAPTURE(hertz);
        const Vector3 home = camera.GetPosition();
        camera.Shake(1, {2, 0, 0}, {hertz, 0, 0}, nullptr);
        stage::Run(1);
        CHECK(Distance(camera.GetPosition(), home) > 1.5f);
        // Lasts 1.2 s, so the shake is over before the next round takes its home position.
        stage::Run(60);
    }
}

TEST_CASE("game camera: a follow mode takes over a cut scene's pose") {
    GameCamera& camera = stage::SpawnCamera();
    CameraMode& mode = *CameraKit::GetCurrentMode();
    // The point is set before Reset and must survive it: looking straight down from a distance of
    // 80 then gives (4, 80, 4).
    mode.SetFollowLookAtPosition({4, 0, 4}, true);
    mode.Reset();
    mode.SetCurrentEulerAngle({90, 0, 0});
    mode.AppendFollowDistance(80, true, false, 0, false, true);
    mode.Start();
    stage::Run(1);
    CHECK(Distance(camera.GetPosition(), Vector3{4, 80, 4}) < 1e-3f);
}

TEST_CASE("main camera catch: disabling any catcher clears the camera") {
    Camera& camera = ExtraCamera("main");
    // The second catcher starts inactive, so that its camera is set before it is enabled and
    // publishes it.
    auto &first = stage::Place<CatchMainCamera>(), &second = stage::Place<CatchMainCamera>({}, false);
    second.mainCamera = &camera;
    second.Owner().SetActive(true);
    CHECK(CatchMainCameraUtil::MainTransform.Get() == &camera.GetTransform());

    // The first catcher was given no camera, yet disabling it also clears the one that the second
    // has published.
    first.SetEnabled(false);
    CHECK(!CatchMainCameraUtil::MainCamera);
}
