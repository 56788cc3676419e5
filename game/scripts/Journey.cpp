#include "Journey.h"

#include "battle/stage/Stage.h"
#include "city/HomeCity.h"
#include "engine/assets/Folders.h"
#include "engine/assets/Settings.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "engine/scene/Engine.h"
#include "SampleGame.h"
#include "scene/Presentation.h"
#include "services/SoundService.h"
#include "startup/host/FrameworkStartUp.h"
#include "ui/battle/ResultPanel.h"
#include "ui/home/HomePanel.h"
#include "ui/PanelIds.h"
#include "ui/TipPanel.h"

namespace morvane {

REGISTER(Journey)

static constexpr const char* WonLevelsKey = "won levels";

void Journey::Awake() {
    SampleGame& game = *GetFramework<SampleGame>();
    screens = game.ui.screens;
    city = game.RegisterModule<HomeCity>();
    campaign = game.RegisterModule<Campaign>();
    wonLevels = std::max(theSettings.GetInt(WonLevelsKey), 0);
}

void Journey::OnDestroy() { place = Place::Nowhere; }

Routine Journey::Run() {
    if (!campaign->Load()) {
        Engine::Quit(1);
        co_return;
    }
    if (wonLevels > 0) GetFramework<SampleGame>()->ui.locks->Unlock(FeatureId::Forge, false);
    co_await ShowTitle();

    while (home && city->IsOpen()) {
        place = Place::Home;
        chosenDuel.reset();
        while (!chosenDuel) co_await NextFrame();

        const CampaignPlan& plan = campaign->plan;
        Replay replay =
            *chosenDuel ? plan.duel.replay : plan.levels[static_cast<size_t>(wonLevels) % plan.levels.size()].replay;
        co_await Fight(std::move(replay));
        OpenHome();
        screens->ShowUI(PanelId::Home);
        if (wonLevels > 0) GetFramework<SampleGame>()->ui.locks->Unlock(FeatureId::Forge);
    }
    Engine::Quit(1);
}

// ---- At home

// The city is set up behind the title, and the loading screen stays until the title can be seen.
Routine Journey::ShowTitle() {
    const Ref<Panel> title = screens->ShowUI(PanelId::Title);
    home = screens->CastGetUI<HomePanel>();
    while ((title && title->IsLoading()) || (home && home->IsLoading())) co_await NextFrame();
    if (!home) co_return;

    home->battleChosen.Add(this, [this](bool isDuel) { chosenDuel = isDuel; });
    home->walkChosen.Add(city.Get(), &HomeCity::ShowNextZone);
    city->forgeEntered.Add(this, [this] {
        if (auto* tip = screens->CastShowUI<TipPanel>()) tip->Say("The smith nods, and hammers on.");
    });
    OpenHome();
    co_await NextFrame(); // the title's background gets its size in the first frame
    FrameworkStartUp::getInstance().GetStartUpLoading().Hide();
}

void Journey::OpenHome() {
    if (city->Open(home->Widget("camp"))) SoundService::Play(ESound::TownMusic);
}

// ---- Battles

// Returns when the screen is covered. It clears again by itself.
Routine Journey::FadeOut() {
    constexpr float FadeTime = 0.8f;

    place = Place::Nowhere;
    Presentation::Fade(FadeTime);
    co_await RealSeconds(FadeTime / 2);
}

// The plan's replay supplies the seed and the opponent's commands. Player 1's come from the battle screen.
Routine Journey::Fight(Replay replay) {
    std::erase_if(replay.commands, [](const PlayerCommand& command) { return command.player == 1; });

    screens->CreateUI(PanelId::Battle); // loads it during the fade
    screens->HideAll();                 // the home screen has faded out by the time that the battle shows
    co_await FadeOut();
    city->Close();
    screens->ShowUI(PanelId::Battle);

    place = Place::Battle;
    Routine result = ShowResult(replay.isDuel);
    Routine battle = ShowBattle(campaign, replay, std::move(result));
    co_await battle;
}

Routine Journey::ShowResult(bool isDuel) {
    SaveRecording(isDuel);
    screens->HideUI(PanelId::Battle);
    const Ref<ResultPanel> panel = As<ResultPanel>(screens->ShowUI(PanelId::Result));
    if (!panel) co_return;

    place = Place::Result;
    if (!isDuel && panel->GetResult().status == EBattleResultStatus::Victory) RecordVictory();
    while (panel && panel->IsVisible()) co_await NextFrame();

    co_await FadeOut();
}

void Journey::RecordVictory() { theSettings.Set(WonLevelsKey, ++wonLevels); }

void Journey::SaveRecording(bool isDuel) const {
    const std::string file = theFolders.persistent + (isDuel ? "/duel.replay" : "/level.replay");
    if (!WriteFile(file, ToJson(campaign->Record()))) Logger::Error("cannot write " + file);
}

}
