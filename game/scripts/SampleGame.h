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

// The framework of the sample game: shows a title for a second, and ends.
class SampleGame : public GameFramework {
    TYPE(SampleGame, GameFramework)
public:
    std::string version; // of the script module; set by its entry point

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
    void OnStart(IFrameworkCore* plusSetting) override;
    void InnerUpdate(float fFrame) override;

private:
    void OnTitle(InstanceOperiaon& request);
    Routine EndSoon();
};

}
