/*
 * Fires shots at dummies and crates and reads from their health how the projectile code limits,
 * aims, stops and chains its hits. ShootingRange supplies one projectile row; a test changes that
 * row, places its targets, lets two frames pass, fires and runs on. A direct hit costs 10 and an
 * explosion 3, so of 1000 points 990 means one direct hit and 997 one explosion. Where the number
 * or order of hits matters, a DamageSpy records them as they land.
 */
#include "Crate.h"
#include "engine/scene/Random.h"
#include "skill/projectile/ProjectileManager.h"

using namespace morvane;

namespace {

// One row of shots that fly 10 units a second, hit for 10 and explode for 3.
struct ShootingRange : CrateField {
    ProjectileManager& manager = *game.GetProjectileManager();
    ProjectileData* row = nullptr;
    // Stands far behind the origin, out of the way of shots that start there. A Restart removes
    // it, so a test has to place a new one before firing from it again.
    Actor* archer = &Dummy(0, {0, 0, -30});

    ShootingRange() {
        Tables(R"({"damages": {"1": {"amount": 10}, "2": {"amount": 3}},
            "projectiles": {"1": {"life_time": 2, "speedLows": [[0, 0, 10]], "accelerations": [[0, 0, 0]],
                "launch_flag": 8, "hit_count": 1, "aabb_min": [-0.2, -0.2, -0.2], "aabb_max": [0.2, 0.2, 0.2],
                "attack_type_filer": 2, "damage": 1, "explode_damage_id": 2}}})");
        row = &game.tables.projectiles.at(1);
    }

    Ref<AProjectile> Fire(Actor& owner, const FVector3& from, const FVector3& direction, AWorldNode* target = nullptr) {
        ProjectileManager::Projectiles shots;
        manager.LaunchProjectile(1, &owner, nullptr, nullptr, 0, from, direction, target, 0, 0, nullptr, &shots);
        shots.at(0)->delta = 0; // or it would wait on its owner, and start there
        return shots[0];
    }
    Ref<AProjectile> Fire(AWorldNode* target = nullptr) { return Fire(*archer, {0, 1, 0}, FVector3::forward, target); }

    // The box reaches 3 units to each side, wide enough to touch a whole group of targets at the
    // same time.
    void MakeTrap() {
        row->type = EProjectileType::Trap;
        row->aabb_min = {-3, -1, -3};
        row->aabb_max = {3, 1, 3};
    }
};

}

TEST_CASE("shots: the targets of a frame are limited by max_oneframe_hit and by the hits that are left") {
    struct Case {
        uint8_t perFrame, hitCount;
        bool bodiesBlock;
        std::vector<size_t> hitsByFrame; // a frame uses up one hit, however many it strikes
    };
    // A frame strikes at most perFrame targets, with 0 counting as 1, and no more than the hits
    // left. So {3, 3} strikes 3, 2 and 1, six of the seven, while {3, 9} runs out of targets after
    // 3, 3 and 1. Bodies that block end the shot after its first striking frame.
    const Case cases[] = {
        {1, 2, false, {1, 1}},
        {0, 2, false, {1, 1}},
        {3, 1, false, {1}},
        {3, 3, false, {3, 2, 1}},
        {3, 9, false, {3, 3, 1}},
        {2, 9, true, {2}},
        {3, 0, false, {}},
    };

    for (const Case& each : cases) {
        CAPTURE(&each - cases);
        ShootingRange range;
        // Whether a body blocks is read from its action graph. The graph comes from a singleton,
        // so each case sets the value anew instead of relying on the last one.
        ActionStateManager::getInstance().FindActionGraph("Fighter")->frames[0].penetrable = !each.bodiesBlock;
        range.MakeTrap();
        range.row->penetrable = true;
        range.row->max_oneframe_hit = each.perFrame;
        range.row->hit_count = each.hitCount;

        std::vector<Actor*> targets;
        for (int i = 0; i < 7; ++i) targets.push_back(&range.Dummy(1, {i % 3 * 2 - 2, 0, i / 3 * 2 - 2}));
        range.Run(2);
        range.Fire();

        DamageSpy spy(range.damager);
        std::vector<size_t> hitsByFrame;
        for (int frame = 0; frame < 20; ++frame) {
            range.Run(1);
            if (!spy.hits.empty()) hitsByFrame.push_back(spy.hits.size());
            spy.hits.clear();
        }
        CHECK(hitsByFrame == each.hitsByFrame);
        for (Actor* target : targets) CHECK(Pools(*target).hp >= 990);
    }
}

TEST_CASE("shots: they hit nothing in a pause") {
    ShootingRange range;
    range.MakeTrap();
    // Nine hits leave some for after the pause. With the row's single hit the trap would be done
    // in the first frame, and the count would stand still with or without a pause.
    range.row->hit_count = 9;
    range.Dummy(1);
    range.Run(2);
    range.Fire();

    DamageSpy spy(range.damager);
    range.Run(1);
    range.game.Pause();
    range.Run(3);
    CHECK(spy.hits.size() == 1);
    range.game.Resume();
    range.Run(1);
    CHECK(spy.hits.size() == 2);
}

TEST_CASE("shots: an explosion hits exactly the enemies in its range that the shot has not hit") {
    ShootingRange range;
    engine::Random random;
    range.row->type = EProjectileType::Trap;

    for (int round = 0; round < 12; ++round) {
        range.row->explode_range = random.Range(2.0f, 9.0f);
        // Stands on the trap and must lose 10 only: the explosion's 3 on top would mean that the
        // shot struck its own victim again.
        Actor& direct = range.Dummy(1);
        std::vector<Actor*> others;
        for (int i = 0; i < 20; ++i) {
            const FVector3 place(i % 5 * 4 - 9 + random.Range(-0.3f, 0.3f), 0, i / 5 * 4 - 6);
            // A grid with gaps of four units, shifted so that nobody but direct stands on the
            // trap. Every third one is on the archer's side, and the explosion must spare it.
            others.push_back(&range.Dummy(i % 3 != 0, place));
        }
        range.Run(2);
        range.Fire();
        range.Run(6);

        CHECK(Pools(direct).hp == 990);
        for (Actor* other : others) {
            constexpr float HalfWidth = 0.4f; // of a body
            const Vector3 place(other->GetPosition());
            // Measured to the nearest edge of the body, not its middle: for a body at (3, 2) it is
            // hypot(2.6, 1.6), about 3.05, so a range of 3.1 reaches it although the middle is 3.6
            // away.
            const float distance = std::hypot(
                std::max(std::abs(place.x) - HalfWidth, 0.0f), std::max(std::abs(place.z) - HalfWidth, 0.0f));
            const bool isHit = other->GetAttackGroup() == 1 && distance <= range.row->explode_range;
            CHECK(Pools(*other).hp == (isHit ? 997 : 1000));
        }

        range.Restart();
        range.archer = &range.Dummy(0, {0, 0, -30});
    }
}

TEST_CASE("shots: a fast one hits what it passes in a long frame") {
    for (int distance : {9, 14, 21}) {
        ShootingRange range;
        range.row->speedLows = {{0, 0, 80}};
        Actor& enemy = range.Dummy(1, {0, 0, distance});
        range.Run(2);
        range.Fire();
        // At 80 units a second a frame of 0.2 seconds is a step of 16, so 9 and 14 lie within the
        // first step and 21 within the second. Testing only where the shot stands after a step
        // would miss them all.
        range.Run(8, 0.2f);
        CHECK(Pools(enemy).hp == 990);
    }
}

TEST_CASE("shots: an arc that ends at its target hits it") {
    for (int distance : {5, 8, 11}) {
        ShootingRange range;
        range.row->type = EProjectileType::TrackPath;
        range.row->speedLerp = {20, 20};
        range.row->speedLows = {{0, 0, 0}, {0, 2, -3}};
        range.row->speedUppers = {{0, 2, 3}, {0, 0, 0}};
        range.row->speedMaxs = {{0, 0, 0}, {0, 1, 0}};
        range.row->accelerations = {{1, 0, 0}, {1, 0, 0}};
        // Only the distance changes between the rounds, so one and the same row has to fit its arc
        // to 5, 8 and 11 units.
        Actor& enemy = range.Dummy(1, {0, 0, distance});
        range.Run(2);
        range.Fire(&enemy);
        range.Run(60);
        CHECK(Pools(enemy).hp == 990);
    }
}

TEST_CASE("shots: one for friends passes its shooter, unless that is its target") {
    for (bool aimsAtShooter : {false, true}) {
        ShootingRange range;
        range.row->attack_type_filer = 1;
        range.row->speedLows = {{0, 0, 5}};
        Actor &healer = range.Dummy(0), &patient = range.Dummy(0, {0, 0, 6});
        range.Run(2);
        // The shot starts at healer's own place, so a plain contact test would hit the shooter
        // first. Its one hit has to go to the target and leave the other at 1000.
        range.Fire(healer, {0, 1, 0}, FVector3::forward, aimsAtShooter ? &healer : &patient);
        range.Run(60);
        CHECK(Pools(aimsAtShooter ? healer : patient).hp == 990);
        CHECK(Pools(aimsAtShooter ? patient : healer).hp == 1000);
    }
}

TEST_CASE("shots: one that meets the ground explodes there") {
    ShootingRange range;
    range.game.AddGround();
    range.row->speedLows = {{0, -2, 10}};
    range.row->explode_range = 3;
    Actor &beside = range.Dummy(1, {2, 0, 5}), &beyond = range.Dummy(1, {0, 0, 12});
    range.Run(2);

    // Falling 2 a second from a height of 1, it lands after half a second, at z 5. beside is 2
    // away, within the range of 3, and beyond is 7 away. The 997 also shows that beside was not
    // hit directly.
    range.Fire();
    range.Run(40);
    CHECK(Pools(beside).hp == 997);
    CHECK(Pools(beyond).hp == 1000);
    CHECK(range.manager.GetRunningProjectile().IsEmpty());
}

TEST_CASE("shots: a homing shot hits its target once, and what is in its way only without the flag") {
    for (bool ignoresOthers : {false, true}) {
        CAPTURE(ignoresOthers);
        ShootingRange range;
        range.row->type = EProjectileType::Track;
        range.row->speedLerp = {6, 0};
        range.row->track_target_offset = {0, 1, 0};
        // Added to the flags that the row already has. Without it, between uses up the shot's
        // single hit and target stays at 1000.
        if (ignoresOthers) range.row->launch_flag |= static_cast<uint32_t>(ELaunchFlag::TrackIngoreOtherCollision);
        Actor &between = range.Dummy(1, {0, 0, 4}), &target = range.Dummy(1, {0, 0, 9});
        range.Run(2);

        range.Fire(&target);
        range.Run(50);
        CHECK(Pools(between).hp == (ignoresOthers ? 1000 : 990));
        CHECK(Pools(target).hp == (ignoresOthers ? 990 : 1000));
    }
}

TEST_CASE("shots: a homing shot that has arrived hits without touching") {
    ShootingRange range;
    range.row->type = EProjectileType::Track;
    range.row->speedLerp = {6, 0};
    // The aim is 5 above the target and the shot flies at that height, so the arrival itself has
    // to count as the hit. Although hit_count allows three, it deals one and ends the shot.
    range.row->track_target_offset = {0, 5, 0};
    range.row->hit_count = 3;
    Actor& target = range.Dummy(1, {0, 0, 9});
    range.Run(2);

    range.Fire(*range.archer, {0, 5, 0}, FVector3::forward, &target);
    range.Run(40);
    CHECK(Pools(target).hp == 990);
    CHECK(range.manager.GetRunningProjectile().IsEmpty());
}

TEST_CASE("shots: one whose logic is off counteracts one hostile shot a frame") {
    ShootingRange range;
    range.MakeTrap();
    range.row->counteract = true;
    Actor& enemy = range.Dummy(1, {0, 0, 30});
    // All five are traps with one hit each. Both shooters stand 30 away, so no trap strikes them
    // and a lost hit can only come from a counteraction. first and second overlap the guard;
    // distant is 15 off, beyond the 3 + 3 that two boxes span.
    const Ref<AProjectile> guard = range.Fire(), friendly = range.Fire();
    const Ref<AProjectile> first = range.Fire(enemy, {1, 1, 0}, FVector3::back),
                           second = range.Fire(enemy, {-1, 1, 0}, FVector3::back),
                           distant = range.Fire(enemy, {0, 1, 15}, FVector3::back);
    range.Run(6);
    REQUIRE(range.manager.GetRunningProjectile().Count() == 5);

    // Six frames with the guard's logic on have ended none of the shots. With it off, one pass
    // takes first but leaves second for a later frame, and the guard does not pay with its own
    // hit.
    guard->EnableLogic(false);
    range.damager.CheckProjectileIntersection();
    CHECK(first->remain_hit_count == 0);
    CHECK(second->remain_hit_count == 1);

    range.Run(4);
    REQUIRE(range.manager.GetRunningProjectile().Count() == 3);
    for (const Ref<AProjectile>& shot : {guard, friendly, distant}) CHECK(shot->remain_hit_count == 1);
}

TEST_CASE("shots: what an obstacle's counts and the filters make of a hit") {
    struct Case {
        CrateField::PropID prop;
        int count, elementCount;
        uint16_t filter;
        bool breaks, stopsShot;
    };
    // The first count decides whether one hit breaks the obstacle, the second whether the shot
    // ends there: 1 and 5 break the barrel but let the shot go on to behind, 50 and 5 leave it
    // whole and still let the shot through. The chest is passed untouched, even with filter 6.
    const Case cases[] = {
        {CrateField::Barrel, 1, 0, 2, true, true},
        {CrateField::Barrel, 1, 5, 2, true, false},
        {CrateField::Barrel, 50, 5, 2, false, false},
        {CrateField::Barrel, 1, 0, 6, true, true},
        {CrateField::Chest, 1, 0, 6, false, false},
    };

    for (const Case& each : cases) {
        CAPTURE(&each - cases);
        ShootingRange range;
        range.row->attack_type_filer = each.filter;
        Crate& crate = range.Put(each.prop, {0, 0.5f, 3});
        crate.nCollisionCnt = each.count;
        crate.nElementCollisionCnt = each.elementCount;
        Actor& behind = range.Dummy(1, {0, 0, 6});
        range.Run(2);

        range.Fire();
        range.Run(25);
        CHECK(crate.IsKilled() == each.breaks);
        CHECK(Pools(behind).hp == (each.stopsShot ? 1000 : 990));
    }
}

TEST_CASE("shots: each wears an obstacle once, however slow it is, also if it homes on it") {
    for (bool isHoming : {false, true})
        for (int speed : {3, 20}) {
            CAPTURE(isHoming);
            CAPTURE(speed);
            ShootingRange range;
            // The 130 frames below outlast these 4 seconds, so only one shot is under way at a
            // time. The slow one moves 0.1 a frame and overlaps the barrel for several frames, yet
            // may wear it only once.
            range.row->life_time = 4;
            range.row->speedLows = {{0, 0, static_cast<float>(speed)}};
            if (isHoming) {
                range.row->type = EProjectileType::Track;
                range.row->speedLerp = {6, 0};
            }
            const Ref<Crate> crate = &range.Put(CrateField::Barrel, {0, 0.5f, 5});
            crate->nCollisionCnt = 3;
            range.Run(2);
            for (int shots = 1; shots <= 3; ++shots) {
                range.Fire(isHoming ? crate.Get() : nullptr);
                range.Run(130);
                // Broken by the third shot and not before. The crate may have left the world by
                // then, so the Ref is tested before it is used.
                CHECK((!crate || crate->IsKilled()) == (shots == 3));
            }
        }
}

TEST_CASE("shots: a hit that launches another shot delays none of the others") {
    ShootingRange range;
    range.row->speedLows = {{0, 0, 60}};
    std::vector<Actor*> targets;
    for (int i = 0; i < 8; ++i) targets.push_back(&range.Dummy(1, {3 * i, 0, 9}));
    range.Run(2);

    DamageSpy spy(range.damager);
    // Flies backwards from z -20, away from the targets, so it strikes none of them itself. What
    // matters is that it is launched in the middle of a frame, while other shots still have to be
    // handled.
    spy.onHit = [&](const BattleDamage&) { range.Fire(*range.archer, {0, 1, -20}, FVector3::back); };
    for (int i = 0; i < 8; ++i) range.Fire(*range.archer, {3 * i, 1, 0}, FVector3::forward);
    range.Run(10);
    for (Actor* target : targets) CHECK(Pools(*target).hp == 990);
}

TEST_CASE("shots: each link of a bounce chain hits the next enemy") {
    // Turns each hit into the next link: it launches a shot from the one that struck towards the
    // front of next and drops that entry, until the list is empty.
    struct Chain : Tracked, ProjectileManagerCB {
        ShootingRange& range;
        std::vector<Actor*> next;

        explicit Chain(ShootingRange& range) : range(range) { range.manager.RegisterCallBack(this); }
        virtual ~Chain() = default;
        void OnProjectileHit(AProjectile* shot, const ActorAttackData& hit, bool, bool) override {
            if (next.empty()) return;
            range.manager.BoundLaunchProjectile(shot, next.front(), hit.target_ptr.Get(), 0, 255, false);
            next.erase(next.begin());
        }
        void OnLaunchProjectile(AProjectile*) override {}
        void OnStopProjectile(AProjectile*) override {}
        void OnProjectileUpdate(AProjectile*) override {}
        void OnDelayStopProjectile(AProjectile*) override {}
    };

    for (EProjectileType type : {EProjectileType::Projectile, EProjectileType::Track}) {
        ShootingRange range;
        range.row->type = type;
        // Two bounces after the first hit make three targets. Exactly 990 for each shows that a
        // link does not strike again the enemy it sets out from.
        range.row->bound_count = 2;
        range.row->bound_speed = {0, 0, 10};
        Actor &first = range.Dummy(1, {0, 0, 5}), &second = range.Dummy(1, {4, 0, 5}),
              &third = range.Dummy(1, {4, 0, 9});
        range.Run(2);
        Chain chain(range);
        chain.next = {&second, &third};

        range.Fire(&first);
        range.Run(60);
        for (Actor* target : {&first, &second, &third}) CHECK(Pools(*target).hp == 990);
    }
}

TEST_CASE("shots: a bounce chain of the sample finds its way among enemies who stand close, at any frame rate") {
    for (const int rate : {60, 20}) {
        ShootingRange range;
        range.row->type = EProjectileType::Track;
        range.row->launch_flag |= static_cast<uint16_t>(ELaunchFlag::TrackIngoreOtherCollision);
        range.row->speedLows = {{0, 0, 16}};
        range.row->bound_speed = {0, 0, 16};
        range.row->bound_count = 3;
        // No callback names the next enemy here; the manager finds it by the row's lock settings.
        // The first hit and three bounces make four of the five, and an enemy struck twice would
        // have 980 and not be counted.
        range.row->bound_flag = static_cast<uint16_t>(EBoundFlag::BoundDiscardBounded);
        range.row->bound_range = 8;
        range.row->bound_lock_type = ELockHitType::Enemy;
        range.row->bound_lock_conditions = {ELockHitCondition::NearDistance};
        std::vector<Actor*> crowd;
        for (const FVector3 place : {FVector3(-1.2f, 0, 5.9f), FVector3(-0.7f, 0, 6.8f), FVector3(0.1f, 0, 7.1f),
                 FVector3(0.9f, 0, 6.8f), FVector3(1.4f, 0, 5.9f)})
            crowd.push_back(&range.Dummy(1, place));
        range.Run(2);

        range.Fire(crowd[0]);
        range.Run(2 * rate, 1.0f / rate);
        CAPTURE(rate);
        CHECK(std::ranges::count_if(crowd, [](Actor* enemy) { return Pools(*enemy).hp == 990; }) == 4);
    }
}

TEST_CASE("shots: a hit may stop the shots, remove their owner or begin the next battle") {
    const std::function<void(ShootingRange&)> deeds[] = {
        [](ShootingRange& range) { range.manager.StopAllProjectiles(); },
        [](ShootingRange& range) { range.archer->SetDestroy(); },
        [](ShootingRange& range) { range.Fire(); },
        [](ShootingRange& range) { range.Restart(); },
    };

    for (const auto& deed : deeds) {
        for (size_t atHit : {1, 5}) { // a direct hit, and one of an explosion
            CAPTURE(&deed - deeds);
            CAPTURE(atHit);
            ShootingRange range;
            range.MakeTrap();
            range.row->max_oneframe_hit = range.row->hit_count = 2;
            range.row->explode_range = 8;
            for (int i = 0; i < 6; ++i) range.Dummy(1, {2 * i - 5, 0, 0});
            range.Run(2);

            DamageSpy spy(range.damager);
            spy.onHit = [&](const BattleDamage&) {
                // Equality lets the deed happen at a single hit, so a shot that the deed fires
                // does not lead to yet another.
                if (spy.hits.size() == atHit) deed(range);
            };
            range.Fire();
            range.Fire();
            range.Run(10);
            REQUIRE(spy.hits.size() >= atHit);
            CHECK(range.manager.GetRunningProjectile().IsEmpty());

            // The reused shots and the pass carry nothing over.
            range.Restart();
            range.archer = &range.Dummy(0, {0, 0, -30});
            Actor& next = range.Dummy(1);
            range.Run(2);
            CHECK(range.Fire()->total_damage == 0);
            range.Run(10);
            CHECK(Pools(next).hp == 990);
        }
    }
}

TEST_CASE("shots: one whose owner goes during its delay flies from where it waited") {
    ShootingRange range;
    range.row->launch_delay = 0.5f;
    Actor& target = range.Dummy(1, {4, 0, 9});
    range.Run(2);
    // Called directly, because Fire clears the delta that ties a waiting shot to its owner. The
    // delay is 15 frames, and the archer moves 4 aside and goes after five of them. Only a shot
    // that was carried along to x 4 can hit the target there.
    range.manager.LaunchProjectile(
        1, range.archer, nullptr, nullptr, 0, {0, 1, 0}, FVector3::forward, nullptr, 0, 0, nullptr, nullptr);
    range.archer->SetFinalPosition({4, 0, -30});
    range.Run(5);
    range.archer->SetDestroy();
    range.Run(60);
    CHECK(Pools(target).hp == 990);
    CHECK(range.manager.GetRunningProjectile().IsEmpty());
}
