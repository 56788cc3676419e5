/*
 * Plays a real battle between an ogre and a passive knight and compares the progress shown by the
 * ogre's warning with the moment the knight is hurt. It does so twice in the same scene, first
 * without and then with the rage buffer, so the second round also shows that the looks can watch a
 * new battle.
 */
#include "actor/Actor.h"
#include "battle/CombatGame.h"
#include "battle/stage/BattleLooks.h"
#include "engine/scene/Scene.h"
#include "Loading.h"
#include "render/effects/ParticleControllerKinds.h"
#include "SmallGame.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace morvane;

// Returns 0 without a warning.
static float ProgressOfWarning() {
    float progress = 0;
    Scenes::Each<WaringParticleController>([&](WaringParticleController& warning) {
        // Recycled effects still exist in the scene, so they are left out.
        if (!warning.IsRecyled()) progress = warning.GetFloat(warning.propertyName);
    });
    return progress;
}

TEST_CASE("battle looks: the warning of a boss is full when his blow falls, also in a rage, and ends with it") {
    // The ogre and the rage share a number but are looked up separately, one as a unit and one as
    // a buffer.
    constexpr uint32_t KnightID = 1, OgreID = 201, RageID = 201;
    constexpr int RoarTag = 2, MostFrames = 600;
    const TempFolder folder;
    SmallGame game(folder / "game", "game/content", CombatGame::type);
    game.files->SetCapability(1000, 100, 60); // loading must not depend on the machine
    auto& battle = game.Framework<CombatGame>();
    REQUIRE(battle.LoadRules());
    auto& looks = *LoadNow<SceneObject>("Assets/Scenery/Road.prefab", true)->Clone().Get<BattleLooks>();

    FileSystemUtil::PreSpawnInstance("Assets/Battle/Effects/Warning.prefab", true, false);
    game.Run(30);

    for (const bool rages : {false, true}) {
        CAPTURE(rages);
        battle.BeginBattle(1);
        looks.Watch(battle);
        Actor& ogre = *battle.Spawn(OgreID, {0, 0, 2}, 1);
        Actor& knight = *battle.Spawn(KnightID, {}, 0);
        // The knight stands still and does not fight, so the first loss of health marks the ogre's
        // blow.
        knight.EnableAI(false);
        if (rages) ogre.BeginBuffer(RageID, 1, &ogre, nullptr);

        const ActorRuntimeParameter& pools = knight.GetActorParameter()->GetRuntimeParam();
        // Stops in the very frame of the blow, or gives up after 600 frames, which are ten
        // seconds.
        for (int frame = 0; frame < MostFrames && pools.hp == pools.max_hp; ++frame) game.Run(1, 1 / 60.0f);
        CHECK(pools.hp < pools.max_hp);

        CHECK(ProgressOfWarning() > 0.9f);

        // Another action cuts the attack short, and its warning must be gone one frame later.
        ogre.StartActionByTag(EActionStateType::AttackGround, RoarTag, 0, 1, true);
        game.Run(1);
        CHECK(ProgressOfWarning() == 0);
        battle.EndBattle();
        game.Run(60);
    }
}
