/*
 * Plays the level and the duel replay with their scenes shown, and writes up to nine frames of
 * each as one picture of three by three tiles. It checks only that the campaign loads; the
 * pictures are for looking at, and the printed hash and time for comparing runs.
 */
#include "battle/Stage.h"
#include "config/settings/GlobalDefaultResources.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Random.h"
#include "render/Stage.h"
#include "services/ServiceGame.h"
#include "SmallGame.h"
#include "startup/host/FpsStat.h"
#include "TempFolder.h"

using namespace morvane;

namespace {

class StagedGame : public ServiceGame {
    TYPE(StagedGame, ServiceGame)
protected:
    bool OnAwake(IFrameworkCore* plusSetting) override {
        if (!ServiceGame::OnAwake(plusSetting)) return false;
        m_pCameraController = &stage::SpawnCamera();
        return true;
    }
};
REGISTER(StagedGame)

}

TEST_CASE("look") {
    TempFolder folder;
    SmallGame game{folder / "game", "game/content", StagedGame::type};
    auto& framework = game.Framework<StagedGame>();
    Campaign& campaign = *framework.RegisterModule<Campaign>();
    REQUIRE(campaign.Load());
    game.Run(2);
    FpsStat::getInstance().fFps = 30;
    for (const Replay& replay : {campaign.plan.level.replay, campaign.plan.duel.replay}) {
        framework.StartCoroutine(ShowBattle(&campaign, replay));
        Image sheet(1920, 1080);
        int n = 0;
        // The first two frames run whatever the status, which gives the battle time to begin.
        for (int f = 1; f < 3000 && (f < 3 || framework.Battle().GetStatus() != EBattleResultStatus::None); ++f) {
            const int every = replay.isDuel ? 37 : 97;
            // Frame 4 comes first, then multiples of 97 from 194 on, or of 37 from 74 on in a
            // duel.
            const bool shot = n < 9 && (f == 4 || (f % every == 0 && (replay.isDuel ? f > 70 : f > 100)));
            theFrameLog.isOn = shot;
            game.Run(1);
            if (!shot) continue;
            Image one(640, 360);
            FramePainter().Paint(one);
            // Rows count from the bottom, so shot 0 goes to the top left, and shot 4 starts at
            // (640, 360).
            for (int y = 0; y < 360; ++y)
                for (int x = 0; x < 640; ++x) sheet(n % 3 * 640 + x, (2 - n / 3) * 360 + y) = one(x, y);
            ++n;
        }
        WriteFileOrThrow(replay.isDuel ? ".run/duel.png" : ".run/level.png", sheet.ToPng());
        std::printf("%lx %f\n", campaign.Hash(), theClock.time);
    }
}
