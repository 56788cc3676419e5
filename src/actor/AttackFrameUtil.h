#pragma once

#include "actor/HitRecords.h"

namespace morvane {

class Actor;
class AProjectile;
struct AttackFrameParameter;
enum class EVolumeType : uint8_t;

// The steps between a hit test and its damage, and the rules of who may hit whom. One attack goes through them like
// this:
//
//     attacker->CheckOnHitActors(neighbours, hits, EVolumeType::Attack, EVolumeType::Target);
//     AttackFrameUtil::CU_BuildAttackDataArray(attacker, hits, attacks, 1);
//     attacker->DoAttackActors(EVolumeType::Attack, attacks, false);      // hit-stop and hurt reactions
class AttackFrameUtil {
public:
    AttackFrameUtil() = delete;

    // Adds one hit for each current frame of `pState` that the projectile touches; without a state it tests the
    // target's bounds. `bPenetrableHit` is set when such a frame does NOT let projectiles through, and never cleared.
    static void CU_ProjectileAttackFrameInsector(AProjectile* pProjectile, Actor* pTarget, ActionState* pState,
        EVolumeType volumeType, HitSet& vHitFrames, bool& bPenetrableHit);

    // Appends one record for each hit.
    static void CU_BuildAttackDataArray(AWorldNode* pAttacker, const HitSet& on_hit_actors,
        std::vector<ActorAttackData>& attack_data_array, int mul_hit_cnt);

    // Rolls each target's hurt reaction, plays it and completes the record. The rate is in thousandths; motion
    // properties come from the attacker's main state. The skill level, the appended rate and the last flag are not
    // used.
    static void CU_PlayOnHitActorActions(Actor* pAttacker, uint32_t dwSkillLevel,
        const AttackFrameParameter* pAttackFrame, EVolumeType eAttackVolume, FFloat fBaseAttackOnHitActionRate,
        FFloat fAppendAttackOnHitActionRate, const FVector3& vAttackPosition, const FVector3& vAttackDirection,
        std::vector<ActorAttackData>& attack_data_array, bool bUseAttackData);

    // A charmed node has no friend but itself. It attacks its own side, and of its enemies only the charmed ones.
    static bool CU_IsFriend(const AWorldNode* pAttacker, const AWorldNode* pActor);
    static bool CU_IsAttack(const AWorldNode* pAttacker, const AWorldNode* pActor);

    static void DrawDebugActionFrame(Actor* pActor, const ActionState* pState);
};

}
