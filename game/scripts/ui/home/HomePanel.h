#pragma once

#include "ui/Panel.h"

namespace morvane {

// The home screen: the pages "camp" and "heroes" behind their tabs, the player's gold, and the ways to the battles.
// The camp page leaves the view of the city free.
class HomePanel : public Panel {
    TYPE(HomePanel, Panel)
public:
    Event<bool> battleChosen; // true for the duel, false for the level
    Event<> walkChosen;       // the player wants to see the next part of the city

    UIRect* Widget(const std::string& name) const; // one of the prefab's Elements, by name; null until it has loaded

protected:
    void OnLoaded() override;
    void OnShown() override { StartCountdown(); }

private:
    void ShowGold(int gold);
    void StartCountdown();
};

}
