/*
 * Carries one panel from its table row to the screen and away again. Load starts an asynchronous
 * read of the prefab, OnPrefab clones it under the static UI root, and Present plays the change to
 * the requested visibility. A call to Show or Hide before that just records the wish, which
 * OnPrefab then carries out. Closing goes through Screens, which calls Destroy.
 */
#include "ui/Panel.h"

#include "config/sound/AudioUtil.h"
#include "engine/base/Assign.h"
#include "engine/base/FindIn.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "ui/Screens.h"

namespace morvane {

REGISTER(Panel)

void Panel::Load(Screens& owner, const UIConfig::UI& row) {
    screens = &owner;
    record = row;
    loading = FileSystemUtil::AsyncReadFile(record.prefab, {this, &Panel::OnPrefab});
}

void Panel::OnPrefab(AssetOperiaon& request) {
    // The panel may have been closed while its prefab was still being read.
    if (isClosed || !screens->GetStaticUIRoot()) return;

    const auto* original = request.GetOrigin<SceneObject>();
    if (!original) return Logger::Error("the panel " + record.prefab + " can't be loaded");
    if (!original->Get<UserInterface>()) return Logger::Error(record.prefab + " has no UserInterface at its root");

    prefab = request.pAsset;
    // This hold on the asset is given back by the Release in Destroy.
    prefab->Grab();
    SceneObject& object = original->Clone(&screens->GetStaticUIRoot()->Owner());
    object.SetActive(false);
    view = object.Get<UserInterface>();
    view->SetEventLogic(this);
    // Sorting skips panels without a view, so it has to come after the view is set.
    screens->SortPanels();

    OnLoaded();
    if (isVisible) Present();
}

void Panel::SetVisible(bool visible) {
    if (isClosed || !Assign(isVisible, visible)) return;

    if (visible && record.fullUI) screens->HideOtherFullScreens(*this);
    Present();
}

// The view passes its authored effect to ExcudeEvent. Without one, it appears or disappears at once.
void Panel::Present() {
    if (!view) return;

    const bool hasEffect = isVisible ? view->OnShow() : view->OnHide();
    // The view is tested again, since its own show or hide event may have closed the panel.
    if (!hasEffect && view) view->PlayEffect(nullptr, isVisible);

    if (isVisible) OnShown();
    else OnHidden();
    // Read again, because OnShown may already have hidden the panel.
    if (isVisible) screens->panelShown.Raise(record.type);
}

bool Panel::ExcudeEvent(Transform&, UIEventType eventType, const UIEventData& uiEvent) {
    if (!uiEvent.fmodEvent.empty()) AudioUtil::PlayEffect(uiEvent.fmodEvent);
    view->PlayEffect(&uiEvent, eventType == UIEventType::Show || eventType == UIEventType::MoveIn);
    return true;
}

bool Panel::Close() {
    screens->CloseUI(record.type);
    // False for a permanent panel, which CloseUI merely hides.
    return isClosed;
}

void Panel::Destroy() {
    isClosed = true;
    isVisible = false;
    if (view) view->Owner().SetActive(false); // another finger may be lifted from it in this frame
    // The member is emptied first, so callbacks during the destruction find View() null.
    if (view) DestroyLater(&std::exchange(view, nullptr)->Owner());
    if (prefab) std::exchange(prefab, nullptr)->Release(0);
}

UserData Panel::GetUserParam(std::string_view key) {
    const UserData* found = FindIn(parameters, key);
    return found ? *found : UserData();
}

}
