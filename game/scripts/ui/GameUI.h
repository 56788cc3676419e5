#pragma once

#include "ui/FeatureLocks.h"
#include "ui/RedDots.h"
#include "ui/Screens.h"
#include "ui/tutorial/Tutor.h"

namespace morvane {

// The modules of the sample game's UI. A framework registers them when it wakes, makes `screens` its UI framework,
// `locks` its unlock manager, `dots` its red-dot manager and `screens->coins` its manager of item flights, and passes
// its widget triggers to the tutor.
struct GameUI {
    Ref<Screens> screens;
    Ref<Tutor> tutor;
    Ref<FeatureLocks> locks;
    Ref<RedDots> dots;

    void Register(AFrameworkBase& framework);
    void DefinePanels() const; // Names the classes of the panels in the sample's own table.
};

}
