/*
 * Fires a projectile event from an actor's state and checks how many projectiles come out, at
 * whom, from where and with what data. The Firing fixture owns the event and a state parameter
 * with a hand-made target list, and the tests change these and the projectile row between shots.
 * Fire then starts the state with that parameter, triggers the event and returns what is running.
 * No update runs inside Fire, so the results show the projectiles as they were launched.
 */
#include "actionevent/ProjectileEvents.h"
#include "Range.h"

using namespace morvane;
using Born = ProjectileEventParameter::EBornType;

namespace {

// Lock targets that no search ever changes.
class FixedTargets : public StateParam {
    TYPE(FixedTargets, StateParam)
public:
    LockTargets targets;

    // The base to which the event's extern value is added: with 7 the projectile reports 107.
    uint32_t GetDamageID() const override { return 100; }
    // Hands out the same list whatever the arguments, so the event sees just what the test put in.
    LockTargets* GetLockTargets(AWorldNode*, bool) override { return &targets; }
    void AddLockTarget(AWorldNode* node, bool) override { targets.push_back(node); }
    void ClearLockTargets() override { targets.clear(); }
};
REGISTER(FixedTargets)

struct Firing : Range {
    std::unique_ptr<FixedTargets> skill{Create<FixedTargets>()};
    std::unique_ptr<ProjectileEventParameter> event{Create<ProjectileEventParameter>()};

    Firing() {
        event->projectileID = 1;
        skill->targets = {target};
    }

    std::vector<AProjectile*> Fire() {
        // Clears the earlier shots first, so the list returned below holds new ones alone.
        // Pointers from an earlier call must not be used after this.
        manager.StopAllProjectiles();
        shooter->StartActionByType(Type::Idle, 0, 1, true);
        // The event takes its targets and damage id from the parameter of the running state, so
        // the state must be started with the skill before the event is triggered.
        shooter->StartActionByName("run", 0, 1, true, skill.get());
        battle.OnTriggerEvent(event.get(), shooter.Get(), true);

        std::vector<AProjectile*> shots;
        // The tests match results to targets by index, so they count on the map giving the
        // projectiles in launch order.
        for (const auto& [id, launched] : manager.GetRunningProjectile()) shots.push_back(launched.Get());
        return shots;
    }
};

}

TEST_CASE("projectile event: buffs add volleys, which are spread over a second") {
    Firing firing;
    firing.shot.type = EProjectileType::Track;
    firing.skill->targets.push_back(&firing.Join({0, 0, 9}, 1));
    // A reference into the actor's cache, so a new value counts from the next Fire on.
    FFloat& added = firing.shooter->GetActorParameter()->GetBufferValueCache()[74];

    // The fraction is dropped: 0.9 adds no volley, and one volley at two targets makes 2. An added
    // 2 gives three volleys, so 6.
    added = 0.9f;
    CHECK(firing.Fire().size() == 2);
    added = 2;
    const auto shots = firing.Fire();
    REQUIRE(shots.size() == 6);
    for (int i = 0; i < 6; ++i) {
        CHECK(shots[i]->pTargetNode == firing.skill->targets[i % 2]);
        // The integer division i / 2 gives the volley, as both shots of a volley leave together.
        // The volleys are a third of a second apart: shot 5 belongs to volley 2 and has 0.0666 + 2
        // / 3 = 0.733.
        CHECK(shots[i]->delta.ToFloat() == doctest::Approx(0.0666 + i / 2 / 3.0).epsilon(0.001));
    }

    firing.shot.launch_flag |= static_cast<uint32_t>(ELaunchFlag::IngoreBuffProjCnt);
    CHECK(firing.Fire().size() == 2);
    // A tracking projectile is not launched without a target, but a plain one is.
    firing.skill->targets.clear();
    CHECK(firing.Fire().empty());
    firing.shot.type = EProjectileType::Projectile;
    CHECK(firing.Fire().size() == 1);
}

TEST_CASE("projectile event: targets behind the actor are taken only if there is no other") {
    Firing firing;
    firing.shot.type = EProjectileType::Track;
    Actor& behind = firing.Join({0, 0, -9}, 1);
    firing.skill->targets.push_back(&behind);
    CHECK(firing.Fire().size() == 2);

    // With round locking off, the one behind is dropped as long as a living target is in front.
    firing.shooter->SetLockHitRound(false);
    CHECK(firing.Fire().size() == 1);
    CHECK(firing.Fire().at(0)->pTargetNode.Get() == firing.target.Get());

    // A killed target does not count as another choice, so the one behind is taken after all.
    firing.target->SetKilled(true);
    CHECK(firing.Fire().size() == 1);
    CHECK(firing.Fire().at(0)->pTargetNode.Get() == &behind);
}

TEST_CASE("projectile event: where each born type leaves the projectile") {
    // The offset is (1, 2, 3), the shooter at (10, 0, 30), the target at (4, 0, 20), the team and the event at
    // (50, 0, 60). The event draws lane -1, at x = -3, and would assign lane 1.
    const std::pair<Born, FVector3> cases[] = {{Born::None, {-3, 2, 63}}, {Born::FollowTeam, {51, 2, 63}},
        {Born::FollowTeamX, {51, 2, 63}}, {Born::RandomRode, {-3, 2, 63}}, {Born::AssignRode, {4, 2, 63}},
        {Born::SpawnTeamX, {-3, 2, 63}}, {Born::FollowTrigger, {-2, 2, 33}}, {Born::FollowTarget, {-2, 2, 23}},
        {Born::StartTargetPos, {-2, 2, 23}}, {Born::StartTriggerPos, {-2, 2, 33}},
        {Born::FollowTargetPosZ, {-2, 2, 23}}, {Born::FollowTriggerPosZ, {-2, 2, 33}},
        {Born::StartTargetPosZ, {1, 2, 23}}, {Born::StartTriggerPosZ, {1, 2, 33}},
        {Born::FollowThenTargetPos, {-5, 2, 23}}};

    Firing firing;
    firing.shooter->SetFinalPosition({10, 0, 30});
    firing.battle.SetPlayerPosition({50, 0, 60}, nullptr);
    firing.shot.type = EProjectileType::TrackPath; // it has a target, and keeps its lane while it waits
    firing.shot.speedUppers = firing.shot.speedMaxs = {{}};
    firing.event->offset = {1, 2, 3};
    firing.event->targetPosRandomRode = 1;
    firing.event->nRode = 1;

    for (const auto& [born, place] : cases) {
        CAPTURE(static_cast<int>(born));
        firing.event->eBornType = born;
        // Using at makes a launch that failed throw here, where an index would read past the end
        // of an empty list.
        const AProjectile* shot = firing.Fire().at(0);
        firing.Run(1);
        CHECK(shot->position == place);
    }
}

TEST_CASE("projectile event: it starts at the slot, hidden, with the state's skill and the event's extras") {
    Firing firing;
    firing.shooter = &firing.SpawnWithModel({5, 0, 0});
    firing.event->bindSlot = "hand"; // at (0.5, 1, 0), turned to +x
    firing.event->offset = {1, 2, 3};
    firing.event->externValue = 7;
    firing.event->actionWithBit = static_cast<uint8_t>(EActionWithBit::DieKeep);

    // A launch that fires the event again must not disturb the outer one.
    firing.hooks.onLaunch = [&](AProjectile&) {
        // The count lets only the first launch fire again. Without it, each nested launch would
        // start another without end.
        if (firing.hooks.launched == 1) firing.battle.OnTriggerEvent(firing.event.get(), firing.shooter.Get(), true);
    };
    const auto shots = firing.Fire();
    REQUIRE(shots.size() == 2);
    for (const AProjectile* shot : shots) {
        // The slot is at (5.5, 1, 0) in the world. As it is turned to +x, the offset's z of 3
        // points along x and its x of 1 along -z, so (1, 2, 3) becomes (3, 2, -1) and the sum is
        // (8.5, 3, -1). The tolerance allows for rounding in the rotation.
        CHECK(Gap(shot->init_position, {8.5f, 3, -1}) < 0.01);
        CHECK(shot->GetDamageID() == 107);
        CHECK(shot->IsLaunchFlaged(ELaunchFlag::DieKeep));
        CHECK_FALSE(shot->IsVisible());
    }
}
