/*
 * Owns the panels and finds, creates, orders and closes them by their type in the UIConfig table.
 * StartUp must have loaded that table before GetUI can create a panel; the new panel then loads
 * itself and calls back into SortPanels and HideOtherFullScreens. Closed panels move to a second
 * list and are freed by the next Update, which also drives the tweens, animators and coins. The
 * last part converts between screen, UI and world positions, using the UI canvas's event camera
 * and a world camera.
 */
#include "ui/Screens.h"

#include "config/settings/GlobalDefaultResources.h"
#include "render/camera/CameraKit.h"
#include "ui/animation/UIAnimatorFactory.h"
#include "ui/tween/VeskTweenerManager.h"

namespace morvane {

REGISTER(Screens)

void Screens::StartUp() {
    // A loaded table marks a finished start, so further calls do nothing. After a failure or Clear
    // the next call tries again, and reuses a root that is still there.
    if (config) return;

    if (const auto* prefab = system ? nullptr : held.Load<SceneObject>("Assets/UI/UISystem.prefab")) {
        SceneObject& root = prefab->Clone();
        root.MakePersistent();
        system = root.Get<UISystem>();
    }
    if (system) config = held.Load<UIConfig>(system->uiConfig);
    if (!config) return;

    UIAnimatorFactory::getInstance().Init(config->uiAnimators.Get(), true);
    GlobalDefaultResources::UIGrayMat(held.Load<Material>("Assets/UI/Gray.mat"));
}

void Screens::Clear() {
    // The list is emptied before the first Destroy, so code that runs during the teardown finds no
    // open panels. Permanent panels go as well.
    for (auto& panel : std::exchange(panels, {})) closed.emplace_back(std::move(panel))->Destroy();
    held.Release();
    config = nullptr;
}

// The UI runs on the engine's unscaled clock, so that it keeps moving while the game is paused or slowed down.
void Screens::Update(float) {
    // One very long frame is cut to the tweener's largest step.
    const float seconds = std::min(theClock.unscaledDeltaTime, VeskTweenerManager::GetMaxFrameTimeStep());
    // The tweener takes whole milliseconds, so the fraction is carried over. Two frames of 16.6 ms
    // pass on 16 and then 17, and keep 0.2.
    spareMilliseconds += seconds * 1000.0;
    const auto milliseconds = static_cast<int64_t>(spareMilliseconds);
    spareMilliseconds -= static_cast<double>(milliseconds);

    closed.clear();
    VeskTweenerManager::getInstance().update(milliseconds);
    UIAnimatorFactory::getInstance().Update(seconds);
    coins.Update(seconds);
    EachPanel([seconds](Panel& panel) {
        if (panel.View() && panel.IsVisible()) panel.Update(seconds);
    });
}

// ---- Panels

// The visit may open and close panels.
template<class Visit> void Screens::EachPanel(Visit visit) {
    // Walking by index from the end keeps the rest in place when the visited panel is erased:
    // without panel 2, panels 1 and 0 don't move. The bounds check below covers a visit that
    // closes several.
    for (size_t i = panels.size(); i-- > 0;)
        if (i < panels.size()) visit(*panels[i]);
}

Panel* Screens::GetUI(uint16_t type, bool bAuto) {
    for (const auto& panel : panels)
        if (panel->Record().type == type) return panel.get();

    const UIConfig::UI* record = bAuto && config ? config->GetUI(type) : nullptr;
    if (!record) return nullptr;

    const auto defined = classes.find(type);
    // Define accepts classes derived from Panel alone, which makes this cast valid.
    auto* panel = static_cast<Panel*>((defined == classes.end() ? Panel::type : *defined->second).create());
    // The panel joins the list before it loads, because OnPrefab sorts that list to place the new
    // view.
    panels.emplace_back(panel);
    panel->Load(*this, *record);
    return panel;
}

// Without bShow the panel loads but stays hidden until someone calls Show.
Panel* Screens::CreateUI(uint16_t type, bool bShow) {
    Panel* panel = GetUI(type, true);
    if (!panel) Logger::Error("the panel table has no type " + std::to_string(type));
    else if (bShow) panel->Show();
    return panel;
}

void Screens::ShowAll() {
    EachPanel([](Panel& panel) { panel.Show(); });
}

void Screens::HideUI(uint16_t type) {
    if (Panel* panel = GetUI(type, false)) panel->Hide();
}

void Screens::HideAllIngores(const std::set<int>& vIngores) {
    EachPanel([&](Panel& panel) {
        if (!panel.Record().alwayShow && !vIngores.contains(panel.Record().type)) panel.Hide();
    });
}

// Hiding a panel doesn't lead back here, so the calls can't recurse.
void Screens::HideOtherFullScreens(const Panel& shown) {
    EachPanel([&](Panel& panel) {
        if (&panel != &shown && panel.Record().fullUI && !panel.Record().alwayShow) panel.Hide();
    });
}

void Screens::CloseUI(uint16_t type) {
    const auto found = std::ranges::find(panels, type, [](const auto& panel) { return panel->Record().type; });
    if (found == panels.end()) return;
    if ((*found)->Record().permanent) return (*found)->Hide();

    // Ownership moves to the closed list before Destroy runs. A panel that closes itself therefore
    // still exists when control returns to its own Close, which reads isClosed.
    Panel& panel = *closed.emplace_back(std::move(*found));
    panels.erase(found);
    panel.Destroy();
}

void Screens::CloseAll() {
    EachPanel([this](Panel& panel) { CloseUI(panel.Record().type); });
}

bool Screens::IsShow(uint16_t type) {
    Panel* panel = GetUI(type, false);
    return panel && panel->IsVisible();
}

// Returns 0 for a class that was not defined. If one class handles several types, the lowest type
// is returned, as the map is ordered.
uint16_t Screens::TypeOf(const TypeInfo& handleClass) const {
    for (const auto& [panelType, defined] : classes)
        if (defined->hash == handleClass.hash) return panelType;
    return 0;
}

void Screens::SortPanels() {
    // A stable sort keeps panels of equal Order in their present sequence.
    std::ranges::stable_sort(panels, {}, [](const auto& panel) { return panel->Record().Order; });

    // Panels that are still loading get no index. With orders 10, 20 and 30, and 20 still loading,
    // the others take 0 and 1; once it arrives, the three take 0, 1 and 2.
    int index = 0;
    for (const auto& panel : panels)
        if (panel->View()) panel->View()->Owner().SetSiblingIndex(index++);
}

// ---- Roots and coordinates

UIRect* Screens::GetDynamicUIRoot(int order) {
    return system && order >= 0 && order < std::ssize(system->DynamicRoot) ? system->DynamicRoot[order].Get() : nullptr;
}

void Screens::SetScreenOrientation(ScreenOrientation orientation) {
    const bool wasPortrait = theScreen.IsPortrait();
    theScreen.orientation = orientation;
    // Going from portrait to landscape turns 1080 by 1920 into 1920 by 1080. Setting the same
    // orientation again leaves the size alone.
    if (wasPortrait != theScreen.IsPortrait()) std::swap(theScreen.width, theScreen.height);
}

// Tests the transform's position, not its extent, so an object that is partly on screen can still
// count as outside.
bool Screens::IsInView(const Transform* trans) {
    return trans &&
        Rect{0, 0, theScreen.Size().x, theScreen.Size().y}.Contains(WorldToScreen(trans->Position(), EventCamera()));
}

// On failure point keeps its old value. On success it is local to the static root if bLocal is
// set, and otherwise in world space.
bool Screens::ConvertScreenToUIPos(const Vector3& screenPos, bool bLocal, Vector3& point) {
    const UIRect* root = GetStaticUIRoot();
    const auto local = root ? root->ScreenToLocal({screenPos.x, screenPos.y}, EventCamera()) : std::nullopt;
    if (!local) return false;

    point = {local->x, local->y, 0};
    if (!bLocal) point = root->TransformPoint(point);
    return true;
}

Vector3 Screens::ConvertUIPosToScreen(const Vector3& uiWorldPos) {
    const Vector2 screen = WorldToScreen(uiWorldPos, EventCamera());
    return {screen.x, screen.y, 0};
}

bool Screens::ConvertWorldPosToUIPos(const Vector3& worldPos, bool bLocal, Vector3& point, const Camera* cam) {
    if (!cam) cam = CameraKit::MainCamera();
    if (!cam) return false;

    const Vector3 screen = cam->WorldToScreen(worldPos);
    // A point behind the camera would also project to some screen position, so its depth has to be
    // positive.
    return screen.z > 0 && ConvertScreenToUIPos(screen, bLocal, point);
}

// With no camera at all, the position comes back unchanged. The distance is the depth at which the
// screen point is placed in the world.
Vector3 Screens::UGUIPosToWorldPos(const Camera* cam, const Vector3& uiguiPos, float distance) {
    if (!cam) cam = CameraKit::MainCamera();
    if (!cam) return uiguiPos;

    const Vector3 screen = ConvertUIPosToScreen(uiguiPos);
    return cam->ScreenToWorld({screen.x, screen.y, distance});
}

}
