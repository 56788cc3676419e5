/*
 * Checks by the number of voices in the mixer that sounds replace each other instead of piling up.
 * Music is started both through SoundService and through a scene theme, and a looping sound effect
 * is fired repeatedly through the event trigger. After each start some frames run before the
 * voices are counted.
 */
#include "actionevent/ActionEvent.h"
#include "actionevent/EffectEvents.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "config/settings/SceneThemeData.h"
#include "engine/audio/Mixer.h"
#include "scene/Presentation.h"
#include "services/ServiceGame.h"
#include "services/SoundService.h"
#include "SmallGame.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("game: music replaces the music before it, whether each is a clip or an event") {
    TempFolder folder;
    SmallGame game(folder / "game", "game/content", ServiceGame::type);

    for (ESound music : {ESound::TownMusic, ESound::BossMusic, ESound::TownMusic, ESound::BattleMusic}) {
        SoundService::Play(music);
        // Gives the previous music 60 frames to end, so that one voice is left.
        game.Run(60);
        CHECK(theMixer.VoiceCount() == 1);
    }

    const std::unique_ptr<SceneThemeData> theme(Create<SceneThemeData>());
    // One event and one clip file, so the theme also has to switch between the two kinds.
    for (const char* music : {"event:/Music/Boss", "Assets/Sound/Town.wav"}) {
        theme->PrefabMusic = music;
        game.Framework<ServiceGame>().GetPresentation().Theme().UseTheme(theme.get(), false, true);
        game.Run(60);
        CHECK(theMixer.VoiceCount() == 1);
    }
}

TEST_CASE("game: a looping sound does not pile up when its event fires again") {
    TempFolder folder;
    SmallGame game(folder / "game", "game/content", ServiceGame::type);
    AEventSystemTrigger& trigger = *game.Framework<ServiceGame>().eventSystem();
    const std::unique_ptr<SoundEventParameter> forge(Create<SoundEventParameter>());
    forge->strFile = "event:/City/Forge";
    const std::unique_ptr<ActionEvent> event(Create<ActionEvent>());
    // The event refers to the parameter that is also handed to the trigger below, so both describe
    // the same sound.
    event->Reset(forge.get());

    for (int pass = 0; pass < 3; ++pass) {
        trigger.Begin();
        trigger.pActionEvent(event.get());
        trigger.OnTriggerEvent(forge.get());
        trigger.End();
        game.Run(30);
        // A second or third pass that started another loop would leave two or three voices here.
        CHECK(theMixer.VoiceCount() == 1);
    }
}
