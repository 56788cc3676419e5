#pragma once

#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/pipeline/Volume.h"
#include "framework/instance/AInstanceAble.h"
#include "render/camera/ShadowDistanceOverride.h"
#include "world/WorldTriggers.h"

namespace morvane {

// The root of a level's prefab, with the authored layout that the game's scripts read.
class LevelScene : public AInstanceAble {
    TYPE(LevelScene, AInstanceAble)
public:
    struct LinePoint {
        Vector3 position, rotate;
        FIELDS(position, rotate)
    };
    struct CameraPoint {
        Vector3 position, inTan, outTan;
        FIELDS(position, inTan, outTan)
    };

    std::vector<WorldTriggerParamter> worldTriggers;
    std::vector<LinePoint> LinePoints;     // the line of the lanes
    std::vector<CameraPoint> CameraPoints; // the camera's path
    bool Mirror = false;                   // mirrors the level along z while the camera does not look along +z
    int RoadCnt = 3;                       // lanes
    float RoadWidth = 2.5f, SizeDepth = 200;
    Vector3 BoxSize{7.5f, 10, 200};
    FIELDS(worldTriggers, LinePoints, CameraPoints, Mirror, RoadCnt, RoadWidth, SizeDepth, BoxSize)

    void Update() override;
    void OnPoolReady() override;

private:
    int m_nDir = 1;
};

// A part of a scene with its own post-processing profile and pipeline asset.
class SubScene : public Component {
    TYPE(SubScene, Component)
public:
    float shadowDistance = 0;            // 0 or less keeps the asset's own
    bool ToggleEnableAndDisable = false; // uses the profile while it is enabled
    Ref<PipelineAsset> urpAsset;
    Ref<VolumeProfile> volumeProfile;
    FIELDS(shadowDistance, ToggleEnableAndDisable, urpAsset, volumeProfile)

    void UseProfile();               // does nothing without a volumeProfile or a camera controller
    void RestoreProfile();           // see CameraLook
    float GetShadowDistance() const; // -1 if it has none

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPooled() override { RestoreProfile(); }
    void OnDestroy() override;

private:
    ShadowDistanceOverride m_Shadows;
};

// Authored trigger boxes, for the game's scripts to read.
class SceneEventTrigger : public Component {
    TYPE(SceneEventTrigger, Component)
public:
    struct EventTrigger {
        std::string name;
        uint8_t triggetCnt = 0;
        Vector3 position, eulerAngle, aabb_min, aabb_max;
        std::vector<std::string> events;
        FIELDS(name, triggetCnt, position, eulerAngle, aabb_min, aabb_max, events)
    };

    std::vector<EventTrigger> events;
    FIELDS(events)
};

}
