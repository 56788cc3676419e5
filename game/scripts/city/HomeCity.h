#pragma once

#include "engine/base/Event.h"
#include "framework/module/AModule.h"
#include "Loading.h"
#include "scene/CameraModes.h"

#include <memory>

namespace engine {
class SceneObject;
class UIRect;
}

namespace morvane {

class ABuildingInstance;
class AInstanceAble;
class BuildingStateMarker;
class FeatureLocks;
class InstanceOperiaon;

// The sample game's home town: a market square, a forge that is locked at first, and a meadow to build on. It needs a
// ServiceGame with the modules of GameUI and a camera.
//
//     HomeCity* city = framework.RegisterModule<HomeCity>();
//     if (city->Open()) city->ShowZone(HomeCity::Forge);
//     locks->Unlock(FeatureId::Forge);     // the fire is lit, and the marker gets a red dot
//     city->Close();
class HomeCity : public AModule {
    TYPE(HomeCity, AModule)
public:
    enum Zone : int { Square, Forge, Meadow }; // the order of the prefab's cityZooms

    Event<> forgeEntered; // raised when the marker of the unlocked forge is clicked

    // Shows the town by day, and takes the camera to its first zone. The forge's marker appears a few frames later,
    // below `markerRoot` or else over all panels. Returns false if the content is missing.
    [[nodiscard]] bool Open(UIRect* markerRoot = nullptr);
    void Close(); // gives the camera back to its previous mode; the theme stays
    bool IsOpen() const { return static_cast<bool>(town); }

    void ShowZone(int index); // the camera glides there; an unknown index is ignored
    void ShowNextZone();

    // Builds a cottage on the nearest grid point. Returns false if that lies outside the meadow or is too near another
    // cottage. The cottages are saved, and there again at the next Open.
    [[nodiscard]] bool BuildCottage(const Vector3& position);
    const std::vector<Vector3>& Cottages() const { return cottages; }

    SceneObject* Town() const { return town.Get(); }
    UIRect* ForgeButton() const; // null until the marker has appeared

    void Awake() override;
    void OnDestroy() override { Close(); }

private:
    template<class Place> void Spawn(const std::string& file, Place place);
    void SpawnCottage(const Vector3& position);
    void TakeCamera();
    void RefreshForge();
    void OnBuildingAdded(ABuildingInstance* building);
    void OnMarkerSpawned(AInstanceAble& instance);
    void OnMarkerClicked(BuildingStateMarker* clicked);

    Ref<FeatureLocks> locks;
    HeldAssets held;
    std::vector<Ref<InstanceOperiaon>> requests;
    std::vector<Ref<AInstanceAble>> instances;

    Ref<SceneObject> town;
    Ref<ABuildingInstance> forge;
    Ref<BuildingStateMarker> marker;
    Ref<UIRect> markerParent;
    std::vector<Vector3> cottages;

    std::unique_ptr<FollowMode> view{Create<FollowMode>()};
    Ref<CameraMode> previousMode;
    int zone = Square;
};

}
