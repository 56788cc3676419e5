#pragma once

#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/Ring.h"
#include "skill/projectile/ProjectileManager.h"

namespace morvane {

// Lanes -1, 0 and 1 are 3 apart. It counts launches and stops, and passes the callbacks on to the test.
class RangeFramework : public ArenaFramework {
    TYPE(RangeFramework, ArenaFramework)
public:
    int launched = 0, stopped = 0;
    std::function<void(AProjectile&)> onLaunch, onStep, onStop;
    std::function<void(AProjectile&, const ActorAttackData&)> onHit;
    std::function<void(int)> onEvent;

    bool RodeToPosX(int rode, FFloat& posX) override {
        posX = std::abs(rode) <= 1 ? rode * 3 : 0;
        return std::abs(rode) <= 1;
    }
    using Base::OnTriggerEvent;
    void OnTriggerEvent(int nEventID, bool) override { Pass(onEvent, nEventID); }

    void OnLaunchProjectile(AProjectile* shot) override {
        ++launched;
        Pass(onLaunch, *shot);
    }
    void OnProjectileUpdate(AProjectile* shot) override { Pass(onStep, *shot); }
    void OnProjectileHit(AProjectile* shot, const ActorAttackData& hit, bool, bool) override {
        Pass(onHit, *shot, hit);
    }
    void OnStopProjectile(AProjectile* shot) override {
        CHECK(shot->GetInstanceID() != 0);
        ++stopped;
        Pass(onStop, *shot);
        Base::OnStopProjectile(shot);
    }

private:
    template<class Hook, class... Args> static void Pass(const Hook& hook, Args&... args) {
        if (hook) hook(args...);
    }
};
inline REGISTER(RangeFramework)

// A shooter at the origin, a target, and one row to fill in: a small box that flies straight ahead at 10 for 10
// seconds.
class Range : public Ring {
public:
    RangeFramework& hooks = game.Framework<RangeFramework>();
    ProjectileManager& manager = *battle.GetProjectileManager();
    ProjectileTable& table = battle.tables.projectiles;
    ProjectileData& shot = table[1];
    Ref<Actor> shooter, target;

    explicit Range(const FVector3& targetPosition = {4, 0, 20}) : Ring(RangeFramework::type) {
        shot.id = 1;
        shot.launch_flag = static_cast<uint32_t>(ELaunchFlag::DirectionLuanch);
        shot.speedLows = {{0, 0, 10}};
        shot.accelerations = {{}};
        shot.life_time = 10;
        shot.hit_count = 1;
        shot.attack_type_filer = 2;
        shot.aabb_min = {-0.1f, -0.1f, -0.1f};
        shot.aabb_max = {0.1f, 0.1f, 0.1f};

        data->collision_type = EActorCollisionType::BOX;
        data->collison_box_extrude = {1, 2, 1};
        shooter = &Join({}, 0);
        target = &Join(targetPosition, 1);
    }
    ~Range() { hooks.onStop = nullptr; } // the framework stops the last shots after the test has ended

    ProjectileManager::Projectiles LaunchAll(const FVector3& direction = FVector3::forward) {
        ProjectileManager::Projectiles shots;
        manager.LaunchProjectile(1, shooter.Get(), nullptr, nullptr, 0, shooter->GetPosition(), direction, target.Get(),
            0, 0, nullptr, &shots);
        return shots;
    }
    // Without the start delay: the next frame is its first step.
    Ref<AProjectile> Launch(const FVector3& direction = FVector3::forward) {
        const Ref<AProjectile> launched = LaunchAll(direction).at(0);
        launched->delta = 0;
        return launched;
    }

    int RunningCount() const { return static_cast<int>(manager.GetRunningProjectile().Count()); }
};

}
