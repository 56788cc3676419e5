/*
 * Checks which targets a projectile may hit, when it touches them, what a hit record holds, and
 * how a hit leads to a bounce. The first cases call the projectile's own tests directly, after
 * setting its position or filter by hand. The record test goes through AttackFrameUtil with a
 * target whose frames are built in place. The bounce tests need more: one lets the battle's rules
 * find the hits while the game runs, and the other asks the manager for single links.
 */
#include "battle/rules/BattleWorld.h"
#include "core/Variables.h"
#include "Range.h"
#include "skill/Skill.h"

using namespace morvane;

TEST_CASE("projectile hits: the filter tells friends from others, and a charmed owner has no friends") {
    Range range;
    Actor& ally = range.Join({3, 0, 0}, 0);
    const Ref<AProjectile> shot = range.Launch();
    // Bit 1 of the filter admits friends and bit 2 admits others, so 0 admits nobody and 3 both.
    auto admitted = [&](uint16_t filter) {
        shot->target_attack_type_filer = filter;
        return std::string(shot->CanHit(&ally) ? "ally " : "") + (shot->CanHit(range.target.Get()) ? "foe" : "");
    };

    CHECK(admitted(0) == "");
    CHECK(admitted(1) == "ally ");
    CHECK(admitted(2) == "foe");
    // The effect lies on the owner, not on the projectile, and turns the ally into a valid target
    // for a filter that admits only others.
    As<SpyActor>(range.shooter)->Spy().effects = EffectMask(EBuffEffectBit::Charm);
    CHECK(admitted(2) == "ally foe");

    // Without an owner there is no charm to ask about, and the projectile still knows its own
    // side.
    shot->owner_actor = nullptr;
    CHECK(admitted(1) == "ally ");
    // Invincible and killed targets are refused even when the filter admits both sides.
    ally.SetInvincibleByDuration(1, true);
    range.target->SetKilled(true);
    CHECK(admitted(3) == "");
}

TEST_CASE("projectile hits: a box sweeps its last move, and a capsule must reach the centre") {
    Range range({0, 0, 5});
    const Ref<AProjectile> shot = range.Launch();
    // Places the projectile at the end of a move. The last position has to be set too, because a
    // sweep covers the way from there to the present one.
    auto touches = [&](const FVector3& from, const FVector3& to) {
        shot->last_position = from;
        shot->position = to;
        shot->SetPosition(to);
        return shot->IsIntersecition(range.target->GetMatrix(), {0, 1, 0}, {0.5f, 1, 0.5f});
    };

    // The target's half width is 0.5, so 0.55 still touches thanks to the projectile's own width,
    // and 0.65 does not.
    CHECK(touches({0.55f, 1, 5}, {0.55f, 1, 5}));
    CHECK_FALSE(touches({0.65f, 1, 5}, {0.65f, 1, 5}));
    // Neither end of this move touches the target at z = 5; only the sweep between them finds it.
    // Without speed, the same move is tested at its end alone and misses.
    CHECK(touches({0, 1, 2}, {0, 1, 8}));
    shot->has_speed = false;
    CHECK_FALSE(touches({0, 1, 2}, {0, 1, 8}));
    CHECK(shot->IsIntersecition(range.target.Get())); // this form always sweeps

    // The projectile reads the changed row although it is already flying. Its radius is now 1, so
    // a centre 0.9 away is hit. At 1.2 it is missed, though the target's side is only 0.7 away.
    range.shot.collisionType = EActorCollisionType::CAPSULE;
    range.shot.aabb_min.x = 1;
    CHECK(touches({}, {0.9f, 1, 5}));
    CHECK_FALSE(touches({}, {1.2f, 1, 5}));
}

TEST_CASE("projectile hits: a target counts as hit for the delay and one hit step") {
    Range range;
    const Ref<AProjectile> shot = range.Launch();
    const int64_t start = range.battle.GetRunTime();
    shot->RecodeHit(7, 0.1f);
    CHECK_FALSE(shot->IsHited(8, false));

    while (shot->IsHited(7, true)) range.Run(1, 0.05f);
    // The run time is in milliseconds: 100 for the delay and 500 for the hit step, which takes 12
    // updates of 0.05 s.
    CHECK(range.battle.GetRunTime() - start == 600);
    // With false, the time is ignored and the old hit still counts.
    CHECK(shot->IsHited(7, false));
}

TEST_CASE("projectile hits: one record for each touched frame, up to the limit of a frame") {
    Range range({0, 0, 0.3f});
    StateFrame& shield = range.Frame({EVolumeType::Target}, {-1, 0, -1}, {1, 1, 1});
    // A second, equal volume in the same frame. The frame must still give one record, not two.
    shield.total_volume.push_back(shield.total_volume[0]);
    shield.penetrable = false;
    // The priority puts the body before the shield, so a limit of one record takes the body and
    // never gets to the frame that blocks.
    range.data->frames[Ring::Body].bodyPartPriority = 1;
    ActionState* state = range.target->GetCurrentActionState();
    Ring::Use(state->EditCore(), shield.id);
    state->RefreshVolume(range.target->GetActionStateGraph());
    range.Run(1);

    const std::unique_ptr<Skill> skill(Create<Skill>());
    skill->skillDamageID = 40;
    range.shot.penetrable = true;
    range.shot.hit_count = 5;
    range.shot.target_effect_hit_offset = {0, 1, 0};
    const Ref<AProjectile> shot = range.Launch();
    shot->state_param = skill.get();
    shot->damage_id_offset = 2;
    shot->damage_power = 0.5f;
    shot->remain_hit_count = 3;

    bool isBlocked = false;
    auto test = [&](ActionState* against) {
        // The results are reset before each call, so that one call's records and block do not
        // count for the next.
        range.hits.Clear();
        isBlocked = false;
        AttackFrameUtil::CU_ProjectileAttackFrameInsector(
            shot.Get(), range.target.Get(), against, EVolumeType::Target, range.hits, isBlocked);
        return range.hits.Count();
    };

    CHECK(test(state) == 1);
    CHECK_FALSE(isBlocked);
    const HitFrameActor hit = *range.hits.begin();
    // The skill's 40 plus the projectile's offset of 2. The power is likewise an addition to 1, so
    // 0.5 becomes 1.5.
    CHECK(hit.damage_id == 42);
    CHECK(hit.damage_power == 1.5f);
    // The target's place, (0, 0, 0.3), plus the effect offset from the row.
    CHECK(hit.hit_position == FVector3(0, 1, 0.3f));
    CHECK(hit.hitType == EHitType::MutiHit);
    // The number of hits used up before this one: 5 in the row less 3 remaining.
    CHECK(VariableUtil::ToInt(hit.hit_type_user_data) == 2);
    CHECK(shot->IsHited(range.target->GetInstanceID(), true));

    shot->max_oneframe_hit = 9;
    // With room for more records, the shield frame is reached as well. It cannot be penetrated, so
    // it sets the block flag.
    CHECK(test(state) == 2);
    CHECK(isBlocked);

    // Without a state there are no frames to test, and the target as a whole gives one record with
    // no frame id.
    CHECK(test(nullptr) == 1);
    CHECK(range.hits.begin()->hit_frame_id == NoHitId);
    CHECK_FALSE(isBlocked);
}

TEST_CASE("projectile hits: a bounce chain visits each enemy once, with the damage ids of its flags") {
    using Ids = std::vector<uint32_t>;
    // The first hit uses the row's damage, 10, and the links start from the bounce id, 20. Adding
    // flag 2 makes the two ids alternate, and adding flag 4 raises the bounce id by one for each
    // further link.
    const std::pair<uint16_t, Ids> cases[] = {
        {1, {10, 20, 20, 20}}, {1 | 2, {10, 20, 10, 20}}, {1 | 4, {10, 20, 21, 22}}};

    for (const auto& [flags, expected] : cases) {
        CAPTURE(flags);
        Range range({0, 0, 4});
        // The enemies stand 3 apart in a line, so from the one at x = 3 those at 0 and 6 are
        // equally near. The chain must go on to 6, as the first was already hit.
        for (int i = 1; i <= 4; ++i) range.Join({i * 3, 0, 4}, 1);
        range.Join({1, 0, 6}, 0); // the nearest of all is a friend

        range.shot.damage = 10;
        range.shot.bound_damage_id = 20;
        range.shot.bound_flag = flags;
        range.shot.bound_count = 3;
        range.shot.penetrable = true;
        range.shot.bound_range = 8;
        range.shot.bound_speed = {0, 0, 12};
        range.shot.unSceneTest = true;
        range.shot.bound_lock_type = ELockHitType::Enemy;
        range.shot.bound_lock_conditions = {ELockHitCondition::NearDistance};
        BattleWorld& rules = *range.battle.RegisterModule<BattleWorld>(); // its damager finds the hits
        rules.Init();
        rules.Prepare();

        Ids damages, targets, bounces;
        range.hooks.onHit = [&](AProjectile& shot, const ActorAttackData& hit) {
            damages.push_back(shot.GetDamageID());
            targets.push_back(hit.target_id);
            if (hit.hitType == EHitType::Bound) bounces.push_back(VariableUtil::ToInt(hit.hit_type_user_data));
        };
        range.Launch();
        range.Run(60);

        CHECK(damages == expected);
        // Three bounces after the first hit reach four enemies, so the fifth one in the line is
        // left alone.
        CHECK(targets == Ids{2, 3, 4, 5});
        CHECK(bounces == Ids{1, 2, 3});
        // Each link is a projectile of its own: the launched one and three links are stopped.
        CHECK(range.hooks.stopped == 4);
    }
}

TEST_CASE("projectile hits: a link starts where its parent is, and needs a living target more than 1 away") {
    Range range;
    range.shot.bound_count = 1;
    range.shot.bound_hit_effect = "chain";
    range.shot.bound_effectSpeed = 0;
    range.shot.effectSpeed = 2;
    const Ref<AProjectile> parent = range.Launch();
    // Moves the parent away from its start, so that the position check below can tell the two
    // places apart.
    range.Run(30);

    Ref<AProjectile> link;
    range.hooks.onLaunch = [&](AProjectile& launched) { link = &launched; };
    // Exactly 1 away is still too near, so no link is launched.
    Actor& near = range.Join(parent->position + FVector3(0, 0, 1), 1);
    range.manager.BoundLaunchProjectile(parent.Get(), &near, nullptr, 0, 255, true);
    CHECK(!link);

    range.manager.BoundLaunchProjectile(parent.Get(), range.target.Get(), &near, 0, 1, true);
    REQUIRE(link);
    CHECK(link->GetPosition() == parent->position);
    CHECK(link->GetAttackGroup() == 1);
    CHECK(link->hit_target_effect == "chain");
    // The bounce effect speed is zero, so the link falls back on the row's ordinary effect speed,
    // 2.
    CHECK(link->launch_effect_speed == 2);
    // The node that the link comes from is marked as hit at once, or the link could hit it again
    // as it leaves.
    CHECK(link->IsHited(near.GetInstanceID(), true));
    CHECK(link->IsBounded(range.target.Get()));

    // With false, the link waits for the next update. Its target is dead by then, so it is dropped
    // and the count stays at the parent and the first link.
    range.manager.BoundLaunchProjectile(parent.Get(), range.target.Get(), &near, 0, 1, false);
    range.target->SetKilled(true);
    range.Run(1);
    CHECK(range.hooks.launched == 2);
}
