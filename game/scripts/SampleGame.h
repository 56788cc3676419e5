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

// The sample game's framework: a scripted player taps the title, follows the tutorial, and then plays the level and
// the duel.
class SampleGame : public ServiceGame {
    TYPE(SampleGame, ServiceGame)
public:
    std::string version; // The script module's version, set by its entry point.

    bool OnUIWidgetTrigger(EventTriggerListener&, EventData&, EUIEventType event, int guid, int listIndex,
        std::span<const UserData> argvs) override {
        ui.tutor->OnWidgetEvent(event, guid, listIndex, argvs);
        return false;
    }

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
    void OnStart(IFrameworkCore* plusSetting) override;

private:
    Routine Play();

    GameUI ui;
    bool isFightChosen = false;
};

}
