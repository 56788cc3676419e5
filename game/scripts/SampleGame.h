#pragma once

#include "config/localization/ALocalizationManager.h"
#include "framework/instance/InstanceOperiaon.h"
#include "startup/host/GameFramework.h"

namespace morvane {

class SampleTexts : public ALocalizationManager {
    TYPE(SampleTexts, ALocalizationManager)
protected:
    void OnLanguageChanged() override {}
};

// The sample game's framework: shows the title screen for a second, then quits.
class SampleGame : public GameFramework {
    TYPE(SampleGame, GameFramework)
public:
    std::string version; // The script module's version, set by its entry point.

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
    void OnStart(IFrameworkCore* plusSetting) override;
    void InnerUpdate(float fFrame) override;

private:
    void OnTitle(InstanceOperiaon& request);
    Routine EndSoon();
};

}
