#pragma once

#include "engine/render/Camera.h"
#include "engine/render/pipeline/Volume.h"
#include "engine/scene/Transform.h"
#include "framework/module/IBaseCameraController.h"

namespace morvane {

// Lists the parts of a camera rig, for the controller to find.
class CameraSetting : public Component {
    TYPE(CameraSetting, Component)
public:
    Ref<Volume> postProcessVolume;
    Ref<Camera> URPCamera; // the base camera

    const std::vector<Ref<Camera>>& arrCameras() const { return m_arCamera; }
    Camera* GetCamera(ECameraType type) const;
    void SetCamera(ECameraType type, Camera* camera);

private:
    std::vector<Ref<Camera>> m_arCamera{static_cast<size_t>(ECameraType::Count)}; // by ECameraType

    FIELDS(postProcessVolume, URPCamera, m_arCamera)
};

// The class under which scenes author camera slots.
class CameraSlots : public ACameraSlots {
    TYPE(CameraSlots, ACameraSlots)
};

// The main camera of a scene or of a timeline, for the game's scripts. The last writer wins. The queries of CameraKit
// should return this camera's values while it shows the world in place of the game camera.
struct CatchMainCameraUtil {
    static inline Ref<Camera> MainCamera;
    static inline Ref<Transform> MainTransform;
};

// Publishes a camera in CatchMainCameraUtil. Disabling any of these clears it, even if another one wrote it last.
class CatchMainCamera : public Component {
    TYPE(CatchMainCamera, Component)
public:
    Ref<Camera> mainCamera;

    void Awake() override { OnEnable(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { OnDisable(); }

    FIELDS(mainCamera)
};

}
