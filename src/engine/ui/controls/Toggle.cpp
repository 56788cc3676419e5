/*
 * Switches toggles and, through an active group, turns the other members off when one goes on.
 * Toggles join their group when enabled and leave it when disabled, so the group deals only with
 * enabled ones.
 */
#include "engine/ui/controls/Toggle.h"

#include "engine/base/ForEachCopy.h"

namespace engine {

REGISTER(Toggle)
REGISTER(ToggleGroup)

void Toggle::Change(bool on, bool notifies) {
    if (on == isOn) return;
    const bool isInGroup = group && group->IsActiveAndEnabled() && IsActiveAndEnabled();
    // Clicking the toggle that is on therefore leaves it on.
    if (isInGroup && !on && !group->allowSwitchOff) return;

    // Set before the others go off, so that their listeners already find this toggle on.
    isOn = on;
    if (isInGroup && on) group->TurnOffOthers(*this, notifies);
    ShowTick();
    if (notifies) valueChanged.Raise(on);
}

void Toggle::ShowTick() {
    if (graphic) graphic->tint.a = isOn ? 1 : 0;
}

void Toggle::SetGroup(ToggleGroup* newGroup) {
    if (group) group->Leave(*this);
    group = newGroup;
    if (group && IsActiveAndEnabled()) group->Join(*this);
}

void Toggle::OnPointerClick(PointerData& pointer) {
    if (IsFor(pointer)) SetOn(!isOn);
}
void Toggle::OnSubmit(EventData&) {
    if (IsInteractable()) SetOn(!isOn);
}

void Toggle::OnEnable() {
    Base::OnEnable();
    ShowTick();
    if (group) group->Join(*this);
}
void Toggle::OnDisable() {
    Base::OnDisable();
    if (group) group->Leave(*this);
}

Toggle* ToggleGroup::Active() const {
    for (auto& member : members)
        if (member && member->isOn) return member.Get();
    return nullptr;
}

void ToggleGroup::Start() {
    // Without a choice, the member that joined first is turned on.
    if (!allowSwitchOff && !Active() && !members.empty()) members.front()->SetOn(true);
}

void ToggleGroup::Join(Toggle& toggle) {
    members.push_back(&toggle);
    // A toggle that is on when it joins wins over the previous one.
    if (toggle.isOn) TurnOffOthers(toggle, true);
}
void ToggleGroup::Leave(Toggle& toggle) { std::erase(members, &toggle); }

void ToggleGroup::TurnOffOthers(const Toggle& toggle, bool notifies) {
    ForEachCopy(members, [&](const Ref<Toggle>& other) {
        if (!other || other.Get() == &toggle || !other->isOn) return;
        // Written directly, because Change would refuse to switch a member off while
        // allowSwitchOff is false.
        other->isOn = false;
        other->ShowTick();
        if (notifies) other->valueChanged.Raise(false);
    });
}

}
