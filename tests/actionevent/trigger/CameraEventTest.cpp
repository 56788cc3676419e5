/*
 * Camera events fired at an actor are followed through the framework to a camera that stores what
 * it was asked for. The same events are fired first without a camera and then with one.
 */
#include "actionevent/trigger/EventStage.h"
#include "engine/scene/Scene.h"
#include "render/camera/CameraMode.h"
#include "scene/GameCamera.h"

using namespace morvane;

namespace {

// Notes the effects that it is asked for.
class NotingCamera : public GameCamera {
    TYPE(NotingCamera, GameCamera)
public:
    std::unique_ptr<CameraMode> mode{Create<CameraMode>()};
    float shakeSeconds = 0;
    Transform* closeUpTarget = nullptr;

    // Left empty so that frames don't move this camera.
    void LateUpdate() override {}
    CameraMode* GetCurrentMode() const override { return mode.get(); }
    void Shake(float fDuration, Vector3, Vector3, const AnimationCurve*) override { shakeSeconds = fDuration; }
    void CloseUp(Transform* pTarget, Vector3, Vector3, Vector3, float) override { closeUpTarget = pTarget; }
};
REGISTER(NotingCamera)

class FilmedGame : public BattleFramework {
    TYPE(FilmedGame, BattleFramework)
public:
    // Nothing here sets a camera before this call, which lets the test fire without one first.
    void Use(GameCamera& camera) { m_pCameraController = &camera; }
};
REGISTER(FilmedGame)

}

TEST_CASE("camera events: shakes, close-ups and zoom locks reach the framework's camera") {
    EventStage stage(FilmedGame::type);
    Actor& hero = stage.Spawn();
    const std::string events = R"("CameraShakes": [{"shake_duration": 2}], "CameraCloseUps": [{}],
        "CameraZoomLocks": [{"flags": [9, 200], "values": [[50, 30], [0, 1]], "bApplay": true}, {"flags": [3], "bApplay": true}])";
    stage.Fire(&hero, events); // dropped without a camera

    auto& camera = Scenes::Persistent().Add("camera").Add<NotingCamera>();
    stage.game.Framework<FilmedGame>().Use(camera);
    stage.Fire(&hero, events);
    CHECK(camera.shakeSeconds == 2);
    CHECK(camera.closeUpTarget == hero.GetObjectAble()->GetTransorm());
    // The pair 50, 30 has its larger number first, yet 90 is clamped to 50, so the order of the
    // limits doesn't matter here.
    CHECK(camera.mode->ClampLockZoom(ECameraLockZoomFlag::Fov, 90) == 50);
    CHECK_FALSE(camera.mode->IsEnableLockZoom(ECameraLockZoomFlag::PosX)); // that record has no limits

    // Without bApplay the record lifts the lock, whatever its values: 90 comes back unchanged
    // rather than as 0.
    stage.Fire(&hero, R"("CameraZoomLocks": [{"flags": [9], "values": [[0, 0]]}])");
    CHECK(camera.mode->ClampLockZoom(ECameraLockZoomFlag::Fov, 90) == 90);
}
