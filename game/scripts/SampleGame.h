#pragma once

#include "config/localization/ALocalizationManager.h"
#include "services/ServiceGame.h"
#include "ui/GameUI.h"

namespace morvane {

class SampleTexts : public ALocalizationManager {
    TYPE(SampleTexts, ALocalizationManager)
protected:
    void OnLanguageChanged() override {}
};

// The sample game's framework: the services and battles, with the UI, the camera and the light. Its Journey leads
// from screen to screen.
class SampleGame : public WithGameUI<ServiceGame> {
    TYPE(SampleGame, ServiceGame)
public:
    std::string version; // The script module's version, set by its entry point.

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
    void OnStart(IFrameworkCore* plusSetting) override;
};

}
