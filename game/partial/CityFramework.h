#pragma once

#include "services/ServiceGame.h"
#include "ui/GameUI.h"

namespace morvane {

// The sample's services, UI and camera without its Journey: all that a HomeCity needs.
class CityFramework : public WithGameUI<ServiceGame> {
    TYPE(CityFramework, ServiceGame)
protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
    void OnStart(IFrameworkCore* plusSetting) override;
};

}
