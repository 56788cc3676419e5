#pragma once

#include "config/localization/ALocalizationManager.h"
#include "services/ServiceGame.h"
#include "ui/Screens.h"

namespace morvane {

class SampleTexts : public ALocalizationManager {
    TYPE(SampleTexts, ALocalizationManager)
protected:
    void OnLanguageChanged() override {}
};

// The sample game's framework: shows the title and the home screen, then quits.
class SampleGame : public ServiceGame {
    TYPE(SampleGame, ServiceGame)
public:
    std::string version; // The script module's version, set by its entry point.

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
    void OnStart(IFrameworkCore* plusSetting) override;

private:
    Routine Play();

    Ref<Screens> screens;
};

}
