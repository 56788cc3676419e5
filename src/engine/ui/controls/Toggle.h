#pragma once

#include "engine/ui/controls/Selectable.h"

namespace engine {

class ToggleGroup;

// A check box.
class Toggle : public Selectable {
    TYPE(Toggle, Selectable)
public:
    Ref<Graphic> graphic; // the check mark
    Event<bool> valueChanged;

    bool IsOn() const { return isOn; }
    void SetOn(bool on) { Change(on, true); }
    void SetOnSilently(bool on) { Change(on, false); }
    ToggleGroup* Group() const { return group.Get(); }
    void SetGroup(ToggleGroup* newGroup);

    void OnPointerClick(PointerData& pointer) override;
    void OnSubmit(EventData&) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class ToggleGroup;
    void Change(bool on, bool notifies);
    void ShowTick();

    bool isOn = false;
    Ref<ToggleGroup> group;

    FIELDS(isOn, graphic, group)
};

// Makes its toggles mutually exclusive, like radio buttons.
class ToggleGroup : public Component {
    TYPE(ToggleGroup, Component)
public:
    bool allowSwitchOff = false; // allows all toggles to be off

    Toggle* Active() const; // the toggle that is on, or null
    const std::vector<Ref<Toggle>>& Members() const { return members; }

    void Start() override;

private:
    friend class Toggle;
    void Join(Toggle& toggle);
    void Leave(Toggle& toggle);
    void TurnOffOthers(const Toggle& toggle, bool notifies);

    std::vector<Ref<Toggle>> members; // the enabled toggles, in the order they joined

    FIELDS(allowSwitchOff)
};

}
