/*
 * Keeps the set of locked features and brings the listeners into line with it. Init, Unlock, Clear
 * and OnChangeAccount change the sets and then refresh all listeners. RefreshState compares a
 * listener's state with its feature's and either locks it, reveals it or lets it wait until
 * OnPanelShown refreshes it again. PopUnlockTipPanel announces the unlock.
 */
#include "ui/FeatureLocks.h"

#include "config/city/unlock/UnLockListener.h"
#include "engine/base/FindIn.h"
#include "engine/ui/graphics/Graphic.h"
#include "Loading.h"
#include "ui/PanelIds.h"
#include "ui/TipPanel.h"
#include "ui/UIKits.h"

namespace morvane {

REGISTER(FeatureTable)
REGISTER(FeatureLocks)

// ---- Features

void FeatureLocks::Init() {
    const auto* table = LoadNow<FeatureTable>("Assets/Datas/Config/Features.asset");
    if (!table) return;

    // If an id occurs twice, the last row wins. Reading the table again overwrites the rows in
    // place, so pointers to them stay valid.
    for (const FeatureRow& row : table->rows) rows[row.id] = row;
    OnChangeAccount();
}

void FeatureLocks::Clear() {
    locked.clear();
    // With no id left here, PopUnlockTipPanel shows nothing, even if the refresh leads to a
    // reveal.
    unannounced.clear();
    RefreshAll();
}

void FeatureLocks::OnChangeAccount() {
    locked.clear();
    unannounced.clear();
    for (const auto& [id, row] : rows) locked.insert(id);
    RefreshAll();
}

void FeatureLocks::Unlock(uint32_t id, bool isNew) {
    // A feature that is not locked ends here, so a repeated call raises no second event.
    if (!locked.erase(id)) return;

    // Must precede the refresh, which opens a listener in the state None without a reveal if its
    // feature is not in this set.
    if (isNew) unannounced.insert(id);
    RefreshAll();
    unlocked.Raise(id);
}

const FeatureRow* FeatureLocks::GetUnlockData(uint32_t id) { return FindIn(rows, id); }

const FeatureRow* FeatureLocks::FindLockOf(int uiType) {
    // Panel type 0 matches no row, because it marks features without a panel. If several rows lock
    // the same panel, the lowest locked id is returned.
    for (const auto& [id, row] : rows)
        if (uiType != 0 && row.uiType == uiType && IsLocked(id)) return &row;
    return nullptr;
}

// ---- Listeners

void FeatureLocks::AddUnLockUIItem(UnLockListener* listener) { listeners.Add(listener); }
void FeatureLocks::RemoveUnlockListener(UnLockListener* listener) {
    listeners.Remove(listener);
    // The key is a bare pointer. If the entry stayed, a later listener at the same address would
    // take over its feature and colour.
    looks.erase(listener);
}
void FeatureLocks::SetUnLockState(UnLockListener* listener, EModuleLockState state) {
    listener->moduleLockState = state;
}

void FeatureLocks::RefreshAll() {
    listeners.Each([this](UnLockListener& listener) { RefreshState(&listener); });
}

void FeatureLocks::OnPanelShown(uint16_t panelType) {
    listeners.Each([&](UnLockListener& listener) {
        if (listener.info.binderUI == panelType) RefreshState(&listener);
    });
}

// A listener without a grayColor keeps its own colour. So does one that has been given another since.
void FeatureLocks::Tint(UnLockListener& listener, Look& look, bool isLocked) {
    auto* graphic = listener.Owner().Get<Graphic>();
    if (!graphic || listener.grayColor == Color::White) return;

    // While the graphic is gray its colour is not recorded. Otherwise a second refresh of a locked
    // feature would save the gray as its own colour, and unlocking could not restore it.
    if (graphic->GetColor() != listener.grayColor) look.ownColor = graphic->GetColor();
    graphic->SetColor(isLocked ? listener.grayColor : look.ownColor);
}

// OnLock and OnUnlock call this again, and it then finds nothing left to change.
void FeatureLocks::RefreshState(UnLockListener* listener) {
    using enum EModuleLockState;
    const auto [id, panelType] = listener->info;
    const bool isLocked = IsLocked(id);

    Look& look = looks[listener];
    if (look.feature && look.feature != id) listener->OnClear(); // the other one's unlock is not to be celebrated
    look.feature = id;
    Tint(*listener, look, isLocked);
    for (const Ref<SceneObject>& object : listener->controlGo)
        if (object) object->SetActive(isLocked);

    const EModuleLockState state = listener->moduleLockState;
    // Example: a feature is unlocked while its listener's panel is hidden. The state goes from
    // Lock to UnlockWaitShow, and the refresh after the panel is shown reaches OnUnlock. A waiting
    // listener without a panel is left as it is.
    if (state == (isLocked ? Lock : EModuleLockState::Unlock)) return;

    if (isLocked) listener->OnLock();
    else if (state == None && !unannounced.contains(id)) SetUnLockState(listener, EModuleLockState::Unlock);
    else if (UIKits::IsShowUI(panelType)) listener->OnUnlock();
    else if (panelType != 0) SetUnLockState(listener, UnlockWaitShow);
    else if (state != UnlockWaitShow) listener->OnUnlock(); // without a panel there is only the reveal
}

// ---- Tips

TipPanel* FeatureLocks::ShowTip(const std::string& text, bool waits) {
    const Ref<TipPanel> panel = UIKits::ShowUI<TipPanel>(PanelId::Tip);
    if (panel && waits) panel->SayNext(text);
    else if (panel) panel->Say(text);
    // Raised even if the panel could not be shown.
    tipShown.Raise(text);
    return panel.Get();
}

bool FeatureLocks::IsLockAndTip(uint32_t id, const IContextData* cfg) {
    if (!IsLocked(id)) return false;

    // The tip needs a FeatureRow. With other data, or null, the feature still counts as locked,
    // but silently.
    if (const auto* row = dynamic_cast<const FeatureRow*>(cfg)) ShowTip(row->lockTip);
    return true;
}

bool FeatureLocks::IsUILockAndTip(int uiType) {
    const FeatureRow* row = FindLockOf(uiType);
    return row && IsLockAndTip(row->id, row);
}

void FeatureLocks::PopUnlockTipPanel(UnLockListener* listener) {
    const FeatureRow* row = GetUnlockData(listener->info.id);
    // The erase succeeds once per unlock, so several listeners of one feature cause a single tip.
    if (row && unannounced.erase(row->id)) announcement = ShowTip(row->unlockTip, true);
}

bool FeatureLocks::IsPlayingUnLockTipsTween() {
    // The reference is dropped once the panel is seen hidden, so that an ordinary tip shown in it
    // later does not hold up the reveals.
    if (announcement && !announcement->IsVisible()) announcement = nullptr;
    return static_cast<bool>(announcement);
}

}
