/*
 * Plays the same recorded battle twice, first without and then with a game camera, and compares
 * the sequence of campaign states. The counters and the knight's string are shared by both runs:
 * the first run must leave them as if there were no cut scene, and the second adds to them.
 */
#include "actor/Actor.h"
#include "battle/CombatGame.h"
#include "battle/stage/Stage.h"
#include "engine/scene/Scene.h"
#include "render/Stage.h"
#include "render/terrain/grass/GrassBaker.h"
#include "SmallGame.h"
#include "TempFolder.h"

using namespace morvane;

TEST_CASE("sample: the boss's entrance plays before a camera, and changes no frame of the battle") {
    TempFolder folder;
    SmallGame game(folder / "game", "game/content", CombatGame::type);
    auto& framework = game.Framework<CombatGame>();
    Campaign& campaign = *framework.RegisterModule<Campaign>();
    REQUIRE(campaign.Load());

    int slowFrames = 0, grassFrames = 0; // in the cut scene's view
    std::string knightShown;             // a digit for each change
    auto watchKnight = [&] {
        const Actor* knight = framework.Battle().GetTeamIndexActor(0, 0);
        if (!knight || !knight->GetObjectAble()) return;
        const char isShown = knight->GetObjectAble()->GetRenders().at(0)->IsShown() ? '1' : '0';
        // Only changes are added, so the string stays short however many frames pass.
        if (!knightShown.ends_with(isShown)) knightShown += isShown;
    };
    auto play = [&] {
        std::vector<uint64_t> hashes;
        const RoutineRef show = framework.StartCoroutine(ShowBattle(&campaign, campaign.plan.levels[0].replay));
        for (int frame = 0; show && frame < 90 * 30; ++frame) {
            game.Run(1);
            watchKnight();
            // The published camera is set only while a cut scene shows, so nothing is counted
            // outside of one.
            if (const Ref<Camera> cutScene = CatchMainCameraUtil::MainCamera) {
                slowFrames += theClock.timeScale < 0.5f;
                grassFrames += Scenes::FindAll<GrassBaker>().at(0)->camera == cutScene;
            }
            // Repeated hashes are dropped. A cut scene may therefore hold the battle for some
            // frames, but may not alter, skip or reorder a state.
            if (hashes.empty() || hashes.back() != campaign.Hash()) hashes.push_back(campaign.Hash());
        }
        return hashes;
    };

    const std::vector<uint64_t> unseen = play();
    CHECK(slowFrames == 0);
    CHECK(knightShown == "1");

    const GameCamera& camera = stage::SpawnCamera();
    CHECK(play() == unseen);
    CHECK(slowFrames > 30);
    CHECK(grassFrames > 100);
    // The first 1 is from the run without a camera; the second run adds the 0 and the last 1.
    CHECK(knightShown == "101"); // he would stand before the camera
    CHECK(CameraKit::MainCameraIsActived());
    CHECK(camera.GetFov() == CameraMode::DefaultFov);
}
