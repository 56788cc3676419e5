#pragma once

#include "ui/Panel.h"

namespace morvane {

// The home screen: the pages "camp" and "heroes" behind their tabs, and the way to the battle.
class HomePanel : public Panel {
    TYPE(HomePanel, Panel)
public:
    Event<> fightChosen;

    UIRect* Widget(const std::string& name) const; // "campTab", "heroesTab" or "fight"; null until it has loaded.

protected:
    void OnLoaded() override;
};

}
