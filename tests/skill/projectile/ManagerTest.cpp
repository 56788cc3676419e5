/*
 * Exercises a projectile manager from launch through hits, events and stops to the removal of
 * projectiles. The cases set fields of a row in the Range fixture, launch from it, advance the
 * game with Run, and then read the manager's running map and the fixture's counters. Hooks on the
 * fixture let a test listen to launches, steps, hits, stops and events, or call back into the
 * manager from inside them. Stopping and removing are separate steps, so a test that stops
 * something runs at least one update before it counts what is left. The last case combines all of
 * this at random and checks one balance after each frame.
 */
#include "actionevent/EffectEvents.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "Range.h"

#include <random>

using namespace morvane;

TEST_CASE("projectile manager: the row decides how many projectiles are launched") {
    Range range;
    // The count of lower speeds sets the count of projectiles. The single upper speed pairs with
    // the first one, whose speed is drawn between 1 and 1.5. The third has no upper speed, so it
    // flies at exactly its lower speed, 3.
    range.shot.speedLows = {{0, 0, 1}, {0, 0, 2}, {0, 0, 3}};
    range.shot.speedUppers = {{0, 0, 1.5f}};
    range.battle.BeginBattle(5);
    const auto three = range.LaunchAll();
    REQUIRE(three.size() == 3);
    CHECK(three[0]->speed.z > 1);
    CHECK(three[0]->speed.z < 1.5f);
    CHECK(three[2]->speed.z == 3);

    // The row has three lower speeds but too few accelerations. SetDatas reports such a mismatch
    // in the log, while the launch above worked all the same.
    range.manager.SetDatas(&range.table);
    CHECK(range.log.Has("projectile 1 has fewer accelerations"));

    // An empty speed list still means one projectile. A life time of zero or a killed target means
    // none, which callers see as an empty result.
    range.shot.speedLows.clear();
    CHECK(range.LaunchAll().size() == 1);
    range.shot.life_time = 0;
    CHECK(range.LaunchAll().empty());

    range.shot.life_time = 1;
    range.target->SetKilled(true);
    CHECK(range.LaunchAll().empty());
}

TEST_CASE("projectile manager: events run in the next update, each with its own context") {
    Range range;
    range.shot.StepEventID = 1;
    range.shot.HitEventID = 2;
    range.shot.AttackEventID = 3;
    range.shot.OverEventID = 4;
    // Updates of 0.2 s pass the gap of 0.5 s at 0.6 s, so the first step event is due in frame 3,
    // and the next three frames later, in frame 6.
    range.shot.fEventStepGap = 0.5f;

    std::string heard;
    int frame = 0;
    // Writes one line for each event, with the frame and the whole context. A dash stands for a
    // null node, so a context that leaks from one event into another shows up in the text.
    range.hooks.onEvent = [&](int id) {
        AEventSystemTrigger& trigger = *range.battle.eventSystem();
        auto idOf = [](const AWorldNode* node) { return node ? std::to_string(node->GetInstanceID()) : "-"; };
        heard += std::to_string(frame) + ": event " + std::to_string(id) + " for " + idOf(trigger.GetTriggerNode()) +
            " at " + idOf(trigger.pTargetNode()) + " by " + idOf(trigger.pParentNode()) + " z " +
            std::to_string(trigger.TriggerEventPos.z.ToInt()) + "\n";

        // Its particles belong to no actor.
        uint32_t used = EventContext::UseAll;
        // The mask goes in with UseAll and comes back with all bits set but the lowest two.
        trigger.OnEventCallback(*std::unique_ptr<ParticleEventParameter>(Create<ParticleEventParameter>()), used);
        CHECK(used == ~3u);
    };

    // Two hits let the projectile outlive the one of frame 4, so that the step event of frame 6
    // can still come.
    range.shot.hit_count = 2;
    range.shot.speedLows = {{0, 0, 10.1f}};
    const Ref<AProjectile> shot = range.Launch();
    std::vector<ActorAttackData> attacks(1);
    attacks[0].target_ptr = range.target;
    attacks[0].hit_position = {0, 0, 77};
    for (frame = 1; frame <= 10; ++frame) {
        range.Run(1, 0.2f);
        // Both calls come after the frame's update, so their events can be heard in frame 5 at the
        // earliest. The hit event carries the hit position, z 77, and the attack event the
        // projectile's own, 4 * 0.2 * 10.1 = 8.08, printed as 8.
        if (frame == 4) range.manager.DoProjectileHit(shot->GetInstanceID(), nullptr, 0, attacks, false, false);
        if (frame == 7) range.manager.DoProjectileCounteract(shot.Get());
    }

    // The over event comes last and has no parent node, unlike the others. Its z of 16 is the
    // place reached in frame 8, 8 * 0.2 * 10.1 = 16.16, though the counteraction came after frame
    // 7 and the event is heard in frame 9.
    CHECK(heard ==
        "3: event 1 for 1 at - by 1 z 6\n"
        "5: event 2 for 2 at - by 1 z 77\n"
        "5: event 3 for 1 at 2 by 1 z 8\n"
        "6: event 1 for 1 at - by 1 z 12\n"
        "9: event 4 for 1 at - by - z 16\n");
}

TEST_CASE("projectile manager: a hit uses up hits, plays the hurt reaction and fills a black hole") {
    Range range;
    range.shot.type = EProjectileType::BlackHole;
    range.shot.hit_count = 4;
    range.shot.hit_step = 0.25f;
    range.shot.hit_rate_base = 1000;
    range.shot.stuck_time_hit = 0.2f;
    range.shot.target_action_hit_ground_back = Type::None;
    const Ref<AProjectile> shot = range.Launch();

    std::vector<ActorAttackData> attacks(2);
    // Both records name the same target. The black hole must hold it once, not twice.
    attacks[0].target_ptr = attacks[1].target_ptr = range.target;
    range.manager.DoProjectileHit(shot.Get(), range.shooter.Get(), 0, attacks, false, false, 2, false);
    // The call takes the remaining hits from 4 to 2 and starts the wait of one hit step, 0.25 s,
    // before the next hit.
    CHECK(shot->remain_hit_count == 2);
    CHECK(shot->hit_step_delta == 0.25f);
    CHECK(shot->vHoldHoles.size() == 1);
    CHECK(range.target->IsStuck());

    Ref<AWorldNode> told;
    range.hooks.onHit = [&](AProjectile&, const ActorAttackData& hit) { told = hit.target_ptr; };
    // This overload takes one target instead of a list of records, and still reports it through
    // the hit hook.
    range.manager.DoProjectileHit(shot.Get(), range.shooter.Get(), range.target.Get(), 1, true, false);
    CHECK(told.Get() == range.target.Get());
    range.Run(1); // the scene hit has ended its life
    CHECK(range.RunningCount() == 0);
}

TEST_CASE("projectile manager: who stops a projectile, and when") {
    Range range;
    range.shot.life_time = 1;
    // A Ref turns null when its node is gone, so the subcases can ask whether a projectile still
    // exists without touching a dead one. doctest runs the case again from the top for each
    // subcase, so each starts with two fresh projectiles, 18 and 3 frames old.
    const Ref<AProjectile> old = range.Launch();
    range.Run(15);
    const Ref<AProjectile> young = range.Launch();
    range.Run(3);

    SUBCASE("its owner's recent ones") {
        // The time is a limit on age: the young one falls within the last 0.2 s and goes, while
        // the old one stays.
        range.manager.StopProjectileByOwner(range.shooter.Get(), 0.2f);
        range.Run(2);
        CHECK(!young);
        CHECK(range.RunningCount() == 1);
    }
    SUBCASE("not the manager, without self-stopping") {
        // With self-stopping off, the life time of 1 no longer ends anything, and both projectiles
        // are still in the map after 60 updates.
        range.manager.Init(false, &range.battle);
        range.Run(60);
        CHECK(range.RunningCount() == 2);
    }
    SUBCASE("the framework, after a delayed stop") {
        range.manager.DelayStopProjectile(old.Get(), 5);
        // One update is enough despite the delay of 5, since the registered callback stops the
        // projectile as soon as it is told.
        range.Run(1);
        CHECK(range.hooks.stopped == 1);
        CHECK(range.RunningCount() == 1);
    }
    SUBCASE("not the manager, after a delayed stop that the game leaves alone") {
        // Without the callback nobody acts on the delayed stop. The delay only counts down, and
        // the projectile stays alive to be read after 60 updates.
        range.manager.UnregisterCallBack(&range.battle);
        range.manager.DelayStopProjectile(old.Get(), 5);
        range.Run(60);
        CHECK(old->delay_stop_delta < 4);
    }
    SUBCASE("a caller that walks the map") {
        for (const auto& [id, shot] : range.manager.GetRunningProjectile()) range.manager.StopProjectile(id, false);
        // Both stops are reported inside the loop, before any update has run.
        CHECK(range.hooks.stopped == 2);
        range.Run(1);
        CHECK(range.RunningCount() == 0);
    }
}

TEST_CASE("projectile manager: the effect goes with the node, unless it is to be kept") {
    for (bool isKept : {false, true}) {
        Range range;
        range.shot.effect = Arena::Model;
        if (isKept) range.shot.launch_flag |= static_cast<uint32_t>(ELaunchFlag::DieKeep);
        const Ref<AProjectile> shot = range.Launch();
        // The model arrives some updates after the launch, so the test waits for it before it
        // looks at layers or counts instances.
        range.RunUntil([&] { return shot->IsObjected(); });
        range.shooter->SetRenderLayer(5);
        CHECK(shot->GetRenderLayer() == 5);

        range.manager.StopAllProjectiles();
        range.Run(4, 1);
        // The count is compared with a bool: one instance must be left if the effect is kept, none
        // otherwise. A kept effect still ends, within the further 9 s below.
        CHECK(FileSystemUtil::StatsInstanceCount(Arena::Model) == isKept);
        range.Run(30, 0.3f);
        CHECK(FileSystemUtil::StatsInstanceCount(Arena::Model) == 0);
    }
}

TEST_CASE("projectile manager: launched = stopped + running, whatever the callbacks do") {
    Range range;
    range.shot.speedLows = range.shot.accelerations = {{0, 0, 10}, {1, 0, 10}};
    range.shot.life_time = 0.4f;
    range.shot.bound_count = 2;
    range.shot.OverEventID = range.shot.HitEventID = 1;
    ProjectileManager& manager = range.manager;
    // The fixed seed makes a failure repeatable, because mt19937 yields the same sequence
    // everywhere.
    std::mt19937 random(11);
    int clearings = 0, depth = 0;

    // Gives null if nothing is running, so the manager calls in meddle also get null projectiles.
    auto anyShot = [&]() -> AProjectile* {
        const auto& running = manager.GetRunningProjectile();
        return running.IsEmpty() ? nullptr : running.begin()[random() % running.Count()].second.Get();
    };
    // Does one random thing to the battle, with a chance of one in rarity. What it does can fire
    // hooks that call it again, so depth limits the nesting to three levels.
    auto meddle = [&](AProjectile* shot, uint32_t rarity) {
        if (depth > 2 || random() % rarity != 0) return;
        ++depth;
        std::vector<ActorAttackData> attacks(2);
        attacks[0].target_ptr = attacks[1].target_ptr = range.target;

        // The choice picks the action by its quotient and a variant by its remainder. For example,
        // 37 gives 37 / 4 = 9, the default branch, and 37 % 4 = 1, which clears the world with
        // Clear.
        switch (const uint32_t choice = random() % 40; choice / 4) {
        case 0: manager.StopProjectile(shot, true); break;
        case 1: manager.StopProjectile(anyShot(), true); break;
        case 2: manager.DelayStopProjectile(shot, 1); break;
        case 3: manager.DoProjectileHit(shot, range.shooter.Get(), 0, attacks, false, false, 1, false); break;
        case 4:
        case 5: manager.BoundLaunchProjectile(shot, range.target.Get(), nullptr, 0, 255, choice % 2); break;
        case 6:
            if (shot) shot->SetFlag(choice % 2 ? EWorldNodeFlag::Killed : EWorldNodeFlag::Destroy, true);
            break;
        case 7:
            if (const Ref<Actor> actor = choice % 2 ? range.shooter : range.target) actor->SetKilled(true);
            break;
        case 8:
            // Earlier meddling may have removed the shooter, and a launch needs one.
            if (range.shooter) range.LaunchAll();
            break;
        default:
            ++clearings;
            if (choice % 4 == 0) manager.StopAllProjectiles();
            else if (choice % 4 == 1) range.battle.world()->Clear();
            else range.battle.world()->ClearWorld();
        }
        --depth;
    };
    range.hooks.onLaunch = range.hooks.onStop = [&](AProjectile& shot) { meddle(&shot, 6); };
    range.hooks.onStep = [&](AProjectile& shot) { meddle(&shot, 30); };
    range.hooks.onHit = [&](AProjectile& shot, const ActorAttackData&) { meddle(&shot, 1); };
    range.hooks.onEvent = [&](int) { meddle(anyShot(), 6); };

    for (int frame = 0; frame < 1200; ++frame) {
        // Kills and clearings take the actors away, so they are replaced before the next launch.
        if (!range.shooter) range.shooter = range.battle.Spawn(range.row, {});
        if (!range.target) range.target = range.battle.Spawn(range.row, {4, 0, 20}, 1);
        range.LaunchAll();
        meddle(anyShot(), 2);
        range.Run(1);
        // The balance must hold after each frame. A projectile that is stopped twice, or dropped
        // without a stop, breaks it in the frame where it happens.
        REQUIRE(range.hooks.launched == range.hooks.stopped + range.RunningCount());
    }
    // These two limits make sure that the random run really launched and cleared a lot, as an idle
    // run would pass the balance too.
    CHECK(range.hooks.launched > 1500);
    CHECK(clearings > 50);

    // A depth of 3 turns meddle off. The remaining projectiles then run out, and the launches must
    // equal the stops with nothing left in the world.
    depth = 3;
    range.Run(30);
    CHECK(range.hooks.launched == range.hooks.stopped);
    CHECK(range.battle.world()->StatNodeCountByConfigID(1, ~0u) == 0);
}
