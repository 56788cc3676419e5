#include "engine/audio/Mixer.h"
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
        game.Run(60);
        CHECK(theMixer.VoiceCount() == 1);
    }
}
