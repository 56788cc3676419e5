#pragma once

#include "core/Engine.h"
#include "engine/audio/SoundEmitter.h"
#include "engine/base/Event.h"
#include "engine/math/Vector.h"

namespace engine {
class Animator;
}

namespace morvane {

class BuildingCrowdInstance;
class CityWayPoints;
class CityZoom;
class ISound;

// Base class of the city's buildings. A building reports to the scripts when it wakes and when it is destroyed, and
// plays its ambience while it is enabled: one that is only parked out of sight can still be heard.
class ABuildingInstance : public Component {
    TYPE(ABuildingInstance, Component)
public:
    struct StateEffect {
        int state = 0;
        std::string effect;
        FIELDS(state, effect)
    };

    static inline Event<ABuildingInstance*> OnAddBuilding, OnDelBuilding;

    EventReference fmodEvent; // the ambience

    // Only the game's scripts read these.
    Ref<CityZoom> ownerZoom;
    int MarkerFlags = -1;
    std::vector<StateEffect> stateEffects;
    int SortOrder = 0, nBuildingID = -1;
    float cameraLerp = 0;
    Vector3 cameraPosition, cameraLookAt;
    Ref<Animator> actionAnimator;
    std::string viewInAction = "ViewIn", viewOutAction = "ViewOut";
    Ref<CityWayPoints> wayPoints;

    virtual BuildingCrowdInstance* GetOwnerCrowd() const { return nullptr; }
    void Clear() {}

    // The default layer is the first one other than 0 that the building had when it was enabled or given another.
    int GetDefaultLayer() const { return m_nDefaultLayerFlag; }
    int GetLayer() const;
    void SetRenderLayer(int layer); // with its children; ignores -1
    virtual void ResetLayer();

    void Awake() override { OnAddBuilding.Raise(this); }
    void OnEnable() override;
    void OnDisable() override { StopAmbience(); }
    void OnDestroy() override;

private:
    void RememberLayer();
    void StopAmbience();

    int m_nDefaultLayerFlag = 0;
    Ref<ISound> m_pSound;

    FIELDS(ownerZoom, MarkerFlags, stateEffects, SortOrder, nBuildingID, cameraLerp, cameraPosition, cameraLookAt,
        actionAnimator, viewInAction, viewOutAction, fmodEvent, wayPoints)
};

// A group of buildings.
class BuildingCrowdInstance : public ABuildingInstance {
    TYPE(BuildingCrowdInstance, ABuildingInstance)
public:
    std::vector<Vector3> polygonRegion;

    std::vector<Ref<ABuildingInstance>>& buildingNodes() { return m_buildingNodes; }
    void buildingNodes(std::vector<Ref<ABuildingInstance>> nodes) { m_buildingNodes = std::move(nodes); }

private:
    std::vector<Ref<ABuildingInstance>> m_buildingNodes;

    FIELDS(polygonRegion, m_buildingNodes)
};

enum class TipCondition : int { DB, ItemCount };

// When a building shows a tip, and its icon. The scripts evaluate it.
struct TipParam {
    TipCondition condition = TipCondition::DB;
    int arg1 = 0, arg2 = 0;
    std::string iconStr;
    FIELDS(condition, arg1, arg2, iconStr)
};

// A building that opens one of the game's screens.
class BuildingSystemInstance : public ABuildingInstance {
    TYPE(BuildingSystemInstance, ABuildingInstance)
public:
    int bindUI = 0; // the panel type
    Ref<BuildingCrowdInstance> ownerCrowd;
    std::vector<TipParam> tipParam;

    BuildingCrowdInstance* GetOwnerCrowd() const override { return ownerCrowd.Get(); }

    FIELDS(bindUI, ownerCrowd, tipParam)
};

// A building that can be upgraded.
class BuildingTransform : public ABuildingInstance {
    TYPE(BuildingTransform, ABuildingInstance)
public:
    Ref<BuildingCrowdInstance> ownerCrowd;
    float upgrageScaler = 1;
    std::string upgrageModel;
    std::vector<Ref<SceneObject>> vHideGoWithUpgrade;

    BuildingCrowdInstance* GetOwnerCrowd() const override { return ownerCrowd.Get(); }

    FIELDS(ownerCrowd, upgrageScaler, upgrageModel, vHideGoWithUpgrade)
};

}
