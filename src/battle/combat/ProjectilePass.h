#pragma once

#include "actor/HitRecords.h"

namespace morvane {

class Actor;
class AFrameworkModule;
class AObsElement;
class AProjectile;
class BattleDamager;
class ProjectileManager;

// The part of BattleDamager that finds what the running projectiles touch in this frame, and deals their damage. After
// the direct hits come the counteractions, and then the explosions.
//
// Any hit may stop a projectile or clear the world; a freed node stays readable until the world's next update.
class ProjectilePass {
public:
    explicit ProjectilePass(BattleDamager& damager) : m_Damager(damager) {}
    void Run(AFrameworkModule& game, ProjectileManager& manager);

private:
    using Shots = std::vector<Ref<AProjectile>>;

    template<class Visit> static void ForEachShot(const Shots& shots, Visit visit);
    void EmptyHits();
    void Test(AProjectile& shot);
    void FindCandidates(AProjectile& shot);
    bool HitTrackedTarget(AProjectile& shot, AWorldNode& target);
    void TestCandidate(AProjectile& shot, AWorldNode& node);
    void TestObstacle(AProjectile& shot, AObsElement& obstacle);
    void AddHit(AProjectile& shot, AWorldNode& node, StateParam* targetParam, uint32_t frameID, bool isTracked);
    bool HitsScene(AProjectile& shot) const;

    void Counteract(AProjectile& shot);
    void Explode(AProjectile& shot);
    void TestExplosion(AProjectile& shot, Actor& actor);

    void FindNeighbours(const AProjectile& shot, FFloat range);
    void DealHits(AProjectile& shot);

    BattleDamager& m_Damager;
    AFrameworkModule* m_pGame = nullptr; // these two only during Run
    ProjectileManager* m_pManager = nullptr;
    Shots m_vShots, m_vCounteractProjectiles, m_vRangeExplodeProjectiles; // to be tested in this pass

    // Of the projectile being tested.
    std::vector<AWorldNode*> m_vCandidates;
    HitSet m_vHits;
    std::vector<ActorAttackData> m_vAttacks;
    bool m_bIsBlocked = false; // it has hit a frame that lets nothing through
};

}
