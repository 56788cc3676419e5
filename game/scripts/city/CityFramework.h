#pragma once

#include "services/ServiceGame.h"
#include "ui/GameUI.h"

namespace morvane {

// The sample's services, UI and camera without its story: all that a HomeCity needs, for examples and tests.
class CityFramework : public ServiceGame {
    TYPE(CityFramework, ServiceGame)
public:
    GameUI ui;

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
    void OnStart(IFrameworkCore* plusSetting) override;
};

}
