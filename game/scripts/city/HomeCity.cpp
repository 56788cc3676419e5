/*
 * Runs the home town: its scenery, camera, cottages, and a forge with a marker above it. Open
 * checks for the services, loads the assets and requests the instances, which arrive through
 * callbacks; Close withdraws the requests and destroys what has come. The list of cottages is
 * saved in the settings, so they return when the town next opens. The forge follows the feature
 * locks: both its arrival and each unlock lead to RefreshForge. A click on its marker records that
 * it was entered and raises forgeEntered.
 */
#include "city/HomeCity.h"

#include "city/RoofSign.h"
#include "config/city/ABuildingInstance.h"
#include "config/city/BuildingStateMarker.h"
#include "config/city/DIYBlockDatas.h"
#include "config/city/SimCityConfig.h"
#include "config/city/unlock/ARedDotManager.h"
#include "config/city/unlock/UnLockListener.h"
#include "engine/assets/Settings.h"
#include "engine/base/Json.h"
#include "engine/ui/core/UIRect.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"
#include "render/camera/CameraKit.h"
#include "scene/Presentation.h"
#include "services/ServiceGame.h"
#include "ui/FeatureLocks.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/panel/UISerialized.h"
#include "ui/PanelIds.h"
#include "ui/UIKits.h"

#include <algorithm>
#include <utility>

namespace morvane {

REGISTER(HomeCity)

// As authored in Assets/City.
static constexpr int ForgeBuildingId = 1, ForgeDotType = 1;

static constexpr const char *CottagesKey = "cottages", *ForgeEnteredKey = "forge entered";

void HomeCity::Awake() {
    // Open clones the town later, so the city is already listening when its buildings report.
    ABuildingInstance::OnAddBuilding.Add(this, &HomeCity::OnBuildingAdded);
    BuildingStateMarker::OnClick.Add(this, &HomeCity::OnMarkerClicked);

    // Without a saved value, the default is an empty list.
    const std::string saved = theSettings.GetText(CottagesKey, "[]");
    if (const std::string problem = FromJson(saved, cottages); !problem.empty())
        Logger::Warning("the saved cottages can't be read: " + problem);
}

// ---- Opening and closing

template<class Place> void HomeCity::Spawn(const std::string& file, Place place) {
    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(file, true);
    if (!request) return;

    // The instance is noted before it is placed, so Close can destroy it even if `place` returns
    // early.
    const auto onSpawned = [this, place](InstanceOperiaon& done) {
        if (!done.pPoolAble) return;
        instances.push_back(done.pPoolAble);
        place(*done.pPoolAble);
    };
    request->OnCallback = {this, onSpawned};
    requests.push_back(request);
}

bool HomeCity::Open(UIRect* markerRoot) {
    constexpr uint32_t DayTheme = 1;
    if (IsOpen()) return true;

    auto* game = GetFramework<ServiceGame>();
    // This must be set before the town is cloned, since OnBuildingAdded ignores the forge while
    // there are no locks.
    locks = game ? As<FeatureLocks>(game->unlockMgr()) : nullptr;
    if (!locks || !game->redDotManager() || !UIKits::GetUIFramework()) {
        Logger::Error("the city needs a ServiceGame with the modules of GameUI");
        return false;
    }

    const auto* prefab = held.Load<SceneObject>("Assets/City/Town.prefab");
    // The blocks are only loaded and held here; the cottages reach them through the static
    // functions of DIYBlockDatas.
    if (!prefab || !held.Load<DIYBlockDatas>("Assets/City/Blocks.asset")) {
        Close();
        return false;
    }

    town = &prefab->Clone();
    game->GetPresentation().Theme().UseTheme(DayTheme, true, false);
    TakeCamera();
    for (const Vector3& position : cottages) SpawnCottage(position);

    // The dot is due once the forge is unlocked and until it is first entered. The check captures
    // the locks and not the city, because Close leaves it registered.
    const auto isForgeNew = [manager = locks] {
        return manager && !manager->IsLocked(FeatureId::Forge) && theSettings.GetInt(ForgeEnteredKey) == 0;
    };
    game->redDotManager()->Register(PanelId::Home, ForgeDotType, isForgeNew, false);
    locks->unlocked.Add(this, [this](uint32_t) { RefreshForge(); });

    // The parent is chosen before the marker is requested, as OnMarkerSpawned gives up without
    // one.
    markerParent = markerRoot ? markerRoot : UIKits::GetUIFramework()->GetDynamicUIRoot();
    Spawn("Assets/City/ForgeMarker.prefab", [this](AInstanceAble& instance) { OnMarkerSpawned(instance); });
    return true;
}

void HomeCity::Close() {
    constexpr float KeepSeconds = 60;

    // Requests go first, or one that finished later could add an instance after the others were
    // destroyed. The exchange empties each list before the loop, so nothing that happens in it can
    // disturb the iteration.
    for (const Ref<InstanceOperiaon>& request : std::exchange(requests, {}))
        if (request) request->Earse();
    marker = nullptr;
    for (const Ref<AInstanceAble>& instance : std::exchange(instances, {}))
        if (instance) instance->Destroy();

    if (locks) locks->unlocked.Remove(this);
    DestroyNow(std::exchange(town, nullptr).Get());
    // The assets are released last, when the town and the instances made from them are gone.
    held.Release(KeepSeconds);

    // The camera is given back only if the city still has it; a mode that someone else has chosen
    // since then stays.
    if (CameraKit::GetCurrentMode() == view.get()) CameraKit::cameraController->SwitchMode(previousMode.Get(), true);
}

// ---- The camera

void HomeCity::TakeCamera() {
    // Read this before the switch, or Close would find the city's own mode here.
    previousMode = CameraKit::GetCurrentMode();
    CameraKit::RegisterCameraMode("city", view.get());
    CameraKit::SwitchMode<FollowMode>("city", false);

    ShowZone(SimCityConfig::DefaultFixedCameraIndex());
    if (const CityZoom::FixdeCamera* first = SimCityConfig::GetFixedCamera(zone))
        view->SetCurrentEulerAngle(first->cameraEulerAngle);
    view->Blance();
}

void HomeCity::ShowZone(int index) {
    CityZoom::FixdeCamera* camera = SimCityConfig::GetFixedCamera(index);
    // An unknown index changes nothing, not even `zone`, so ShowNextZone goes on from the last
    // zone that was shown.
    if (!camera) return;

    zone = index;
    // One rate serves position, angle, field of view and distance, so that they move together.
    const float rate = SimCityConfig::LerpTweenSpeed();
    view->followRate = rate;
    view->SetFollowLookAtPosition(camera->lookAtPos, false);
    view->SetCurrentEulerAngle(camera->cameraEulerAngle, false, rate);
    view->SetCurrentFov(camera->fov, false, rate);
    view->AppendFollowDistance(camera->runtimeDistance(), true, false, rate, false, false);
}

void HomeCity::ShowNextZone() { ShowZone(SimCityConfig::NextFixedCameraIndex(zone)); }

// ---- Cottages

bool HomeCity::BuildCottage(const Vector3& position) {
    constexpr float Spacing = 4.4f; // just under three grid steps

    // The site is snapped to the grid first, so the checks, the saved list and the model all use
    // the same place.
    const Vector3 site = DIYBlockDatas::AdjustWorldPos({position.x, 0, position.z});
    if (SimCityConfig::CheckCityZoomIndex(site) != Meadow) return false;
    // A site is taken only if it is too near on both axes: 3 to the side and 3 ahead of a cottage
    // is refused, while 4.5 to the side is free at any depth.
    for (const Vector3& other : cottages)
        if (std::abs(other.x - site.x) < Spacing && std::abs(other.z - site.z) < Spacing) return false;

    cottages.push_back(site);
    theSettings.Set(CottagesKey, ToJson(cottages));
    SpawnCottage(site);
    return true;
}

// Serves both saved and new cottages, so it must not touch the list: Open is iterating over it.
void HomeCity::SpawnCottage(const Vector3& position) {
    constexpr int Skin = 0, Houses = 1, Cottage = 1;

    const DIYBlockDatas::Item item = DIYBlockDatas::FindItem(Skin, Houses, Cottage);
    // The position is captured by value, because the instance may arrive after the list has grown
    // and moved its elements.
    Spawn(item.file, [position](AInstanceAble& instance) { instance.SetPosition(position); });
}

// ---- The forge

// Called before the building is enabled, so a locked forge never starts its sound.
void HomeCity::OnBuildingAdded(ABuildingInstance* building) {
    if (!locks || building->nBuildingID != ForgeBuildingId) return;

    forge = building;
    RefreshForge();
}

// The building hums while it is enabled.
void HomeCity::RefreshForge() {
    // An unlock can come before the forge does; OnBuildingAdded then catches up by calling this
    // method.
    if (!forge) return;

    const bool isLit = !locks->IsLocked(FeatureId::Forge);
    forge->SetEnabled(isLit);
    if (SceneObject* fire = forge->Owner().Find("fire")) fire->SetActive(isLit);
    GetFramework<GameFramework>()->redDotManager()->UpdateRedDot(PanelId::Home, ForgeDotType);
}

void HomeCity::OnMarkerSpawned(AInstanceAble& instance) {
    // The instance is already in the list by now, so Close still destroys it.
    if (!markerParent) return;

    marker = As<BuildingStateMarker>(&instance);
    instance.SetParent(markerParent.Get());
    // Set after the parent, so that it replaces any scale that the change of parent has left.
    instance.SetScale(Vector3::One);
    if (auto* sign = instance.Owner().Get<RoofSign>(); sign && forge) sign->building = &forge->GetTransform();
}

UIRect* HomeCity::ForgeButton() const {
    // Null until the marker has spawned, and again after Close.
    const auto* button =
        marker && marker->uiSerializer ? marker->uiSerializer->GetWidget<EventTriggerListener>("button") : nullptr;
    return button ? button->Owner().Get<UIRect>() : nullptr;
}

void HomeCity::OnMarkerClicked(BuildingStateMarker* clicked) {
    // The click event is shared by all markers, so those of other buildings arrive here too.
    if (clicked != marker.Get()) return;

    // Stored first, so that isForgeNew already says no when the red dot manager hears of the
    // click.
    theSettings.Set(ForgeEnteredKey, 1);
    GetFramework<GameFramework>()->redDotManager()->OnRedDotClickedCB(PanelId::Home, ForgeDotType);
    forgeEntered.Raise();
}

}
