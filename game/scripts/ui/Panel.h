#pragma once

#include "framework/filesystem/AssetOperiaon.h"
#include "framework/module/UIHandle.h"
#include "ui/panel/UserInterface.h"
#include "ui/UIConfig.h"

namespace morvane {

class Screens;

// One panel of the sample game. Its prefab loads in the background, and calls made meanwhile take effect when it has
// arrived. A screen with behaviour derives from it and overrides the hooks.
class Panel : public UIHandle, public IUIEventLogic {
    TYPE(Panel, UIHandle)
public:
    void Load(Screens& screens, const UIConfig::UI& record);

    const UIConfig::UI& Record() const { return record; }
    bool IsLoading() const { return static_cast<bool>(loading); }
    UserInterface* View() const { return view.Get(); } // null until the prefab has loaded

    void Show() override { SetVisible(true); }
    void Hide() override { SetVisible(false); }
    bool Close() override;
    bool IsVisible() override { return isVisible; } // the requested state; an effect may still be playing
    bool IsMoveOut() override { return false; }     // the sample never moves a panel aside
    void Clear() override { parameters.clear(); }
    void Destroy() override;

    void Update(float) override {} // called in every frame while it is loaded and visible
    void OnEventHandle(const UserData&) override {}
    void AddUserParam(std::string_view key, const UserData& param) override { parameters[std::string(key)] = param; }
    UserData GetUserParam(std::string_view key) override;

    bool ExcudeEvent(Transform& pTransform, UIEventType eventType, const UIEventData& uiEvent) override;

protected:
    Screens& GetScreens() const { return *screens; }

    virtual void OnLoaded() {} // find widgets and add listeners here
    virtual void OnShown() {}
    virtual void OnHidden() {}

private:
    void OnPrefab(AssetOperiaon& request);
    void SetVisible(bool visible);
    void Present();

    Ref<Screens> screens;
    UIConfig::UI record;
    Ref<AssetOperiaon> loading; // becomes null when the request has completed
    Ref<Asset> prefab;
    Ref<UserInterface> view;
    std::map<std::string, UserData, std::less<>> parameters;
    bool isVisible = false, isClosed = false;
};

}
