#pragma once

#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"
#include "Loading.h"
#include "ui/Coins.h"
#include "ui/Panel.h"
#include "ui/UIBaseFramework.h"
#include "ui/UISystem.h"

namespace morvane {

// The sample game's UI framework: opens the panels of the UIConfig table, and drives the UI clocks.
//
//     screens.Define<TitlePanel>(PanelId::Title);
//     screens.StartUp();
//     UIKits::ShowUI(PanelId::Title);
//
// Panels are drawn in the table's `Order`. Showing a `fullUI` panel hides the other ones of that kind.
class Screens : public AModule, public UIBaseFramework, public IUpdate {
    TYPE(Screens, AModule)
public:
    Event<uint16_t> panelShown; // Raised with its type when a panel has loaded and appears.
    Coins coins;                // The framework's manager of item flights.

    // Names the class that handles a panel type. Other types get a plain Panel.
    template<std::derived_from<Panel> T> void Define(uint16_t type) { classes[type] = &T::type; }

    void Use(UISystem* root) { system = root; } // without one, StartUp loads Assets/UI/UISystem.prefab
    void StartUp() override;
    void Clear() override;

    Panel* GetUI(uint16_t type, bool bAuto) override;
    Panel* CreateUI(uint16_t type, bool bShow = false) override;
    Panel* ShowUI(uint16_t type) override { return CreateUI(type, true); }
    void ShowAll() override;
    void HideUI(uint16_t type) override;
    void HideAll() override { HideAllIngores(); }
    void HideAllIngores(const std::set<int>& vIngores = {}) override; // `alwayShow` panels stay too
    void HideAllIngore(uint16_t uiType) override { HideAllIngores({uiType}); }
    void CloseUI(uint16_t type) override; // a `permanent` panel is only hidden
    void CloseAll() override;
    bool IsShow(uint16_t type) override;
    uint16_t TypeOf(const TypeInfo& handleClass) const override;

    Component* GetUICanvasScaler() override { return system ? system->contentScaler.Get() : nullptr; }
    Canvas* GetUICanvasRoot() override { return system ? system->rootCanvas.Get() : nullptr; }
    UIRect* GetDynamicUIRoot(int order = 0) override;
    UIRect* GetStaticUIRoot() override { return system ? system->Root.Get() : nullptr; }
    Camera* GetUICamera() override { return system ? system->uiCamera.Get() : nullptr; }
    void SetScreenOrientation(ScreenOrientation orientation) override;

    bool IsInView(const Transform* trans) override;
    bool ConvertScreenToUIPos(const Vector3& screenPos, bool bLocal, Vector3& point) override;
    Vector3 ConvertUIPosToScreen(const Vector3& uiWorldPos) override;
    bool ConvertWorldPosToUIPos(
        const Vector3& worldPos, bool bLocal, Vector3& point, const Camera* cam = nullptr) override;
    Vector3 UGUIPosToWorldPos(const Camera* cam, const Vector3& uiguiPos, float distance = 0) override;

    // Called by Panel.
    void SortPanels();
    void HideOtherFullScreens(const Panel& shown);

    void Awake() override {}
    void OnDestroy() override { Clear(); }
    void Update(float fFrame) override;

private:
    template<class Visit> void EachPanel(Visit visit);
    const Camera* EventCamera() { return GetUICanvasRoot() ? GetUICanvasRoot()->EventCamera() : nullptr; }

    Ref<UISystem> system;
    Ref<UIConfig> config;
    HeldAssets held;
    std::map<uint16_t, const TypeInfo*> classes;
    std::vector<std::unique_ptr<Panel>> panels;
    std::vector<std::unique_ptr<Panel>> closed; // freed in the next update, since a panel may close itself
    double spareMilliseconds = 0;
};

}
