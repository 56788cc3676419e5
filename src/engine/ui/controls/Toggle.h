#pragma once

#include "engine/ui/controls/Selectable.h"

namespace engine {

class ToggleGroup;

// A box that is ticked or not.
class Toggle : public Selectable {
    TYPE(Toggle, Selectable)
public:
    Ref<Graphic> graphic; // the tick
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
    void Change(bool on, bool isTold);
    void ShowTick();

    bool isOn = false;
    Ref<ToggleGroup> group;

    FIELDS(isOn, graphic, group)
};

// Of its toggles, one is on.
class ToggleGroup : public Component {
    TYPE(ToggleGroup, Component)
public:
    bool allowSwitchOff = false; // or none

    Toggle* Active() const; // the one that is on
    const std::vector<Ref<Toggle>>& Members() const { return members; }

    void Start() override;

private:
    friend class Toggle;
    void Join(Toggle& toggle);
    void Leave(Toggle& toggle);
    void TurnOffOthers(const Toggle& toggle, bool areTold);

    std::vector<Ref<Toggle>> members; // in the order they came, while they are enabled

    FIELDS(allowSwitchOff)
};

}
