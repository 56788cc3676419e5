#pragma once

#include "actionstate/StateParam.h"
#include "actor/MotionKinds.h"
#include "core/FVector.h"
#include "core/IContextData.h"
#include "core/UserData.h"
#include "engine/base/OrderedMap.h"
#include "world/EActorType.h"

namespace morvane {

class ActionState;
class BufferState;

// For Bound, a record's `hit_type_user_data` is a Variable1 with the bounces so far; for MutiHit, with the hits so far.
enum class EHitType : int32_t { Unknown = 0, Explode = 1, Bound = 2, MutiHit = 3 };

// No frame, body part, action or damage.
inline constexpr uint32_t NoHitId = 0xFFFFFFFF;

// What is known of a hit once a test has found it.
struct HitDetails {
    Ref<ActionState> attack_action_state, target_action_state;
    HeldStateParam attack_state_param, state_param; // the attack's and the target's
    uint32_t attack_frame_id = NoHitId, hit_frame_id = NoHitId;
    FVector3 hit_position, hit_direction;
    EActorType target_type = EActorType::Count;
    uint32_t target_element_flags = 0;

    const IContextData* skill_damage_data = nullptr;
    const IContextData* skill_data = nullptr;
    uint32_t damage_id = NoHitId;
    uint16_t damage_level = 1;
    uint8_t projectileClassify = 0;
    FFloat damage_power = 1;
    int32_t attacker_target_count = 0; // the targets hit before this one
    EHitType hitType = EHitType::Unknown;
    UserData hit_type_user_data;

    bool operator==(const HitDetails&) const = default;
};

// The hits of one attack are collected in a HitSet of these, and then turned into ActorAttackData by
// AttackFrameUtil::CU_BuildAttackDataArray.
struct HitFrameActor : HitDetails {
    Ref<AWorldNode> actor_ptr; // the target
    uint32_t target_id = NoHitId, target_config_id = NoHitId;
    uint32_t hit_body_part = NoHitId;

    HitFrameActor() { damage_id = 0; }
    // Takes the level from the attacking skill or buff. A `damage_id` of 0 means the skill's.
    HitFrameActor(uint32_t damage_id, AWorldNode* actor, const FVector3& hit_position, const FVector3& hit_direction,
        uint8_t projectileClassify, StateParam* attack_state_param, StateParam* state_param, uint32_t attack_frame_id,
        uint32_t hit_frame_id);

    bool operator==(const HitFrameActor&) const = default;
};

// One hit on its way through the hurt reaction, the damage and the game's callbacks.
struct ActorAttackData : HitDetails {
    static const ActorAttackData DEFAULT;

    Ref<AWorldNode> attacker_ptr, target_ptr;
    int32_t attacker_id = 0, target_id = 0;
    int32_t attacker_config_id = 0, target_config_id = 0;
    uint32_t attacker_element_flags = 0;
    EActorType attacker_type = EActorType::Count;
    uint32_t hit_part_body = NoHitId;
    int32_t mul_hit_cnt = 1;

    // ---- From the hurt reaction

    bool hard_frame = false; // the target has no hurt state to play
    uint32_t action_id_on_hit = NoHitId;
    FFloat action_speed_on_hit = 1;
    // The target and its state as the hit found them.
    EActorGroundType ground_type = EActorGroundType::Ground;
    FFloat action_speed = 1, state_delta, last_state_delta;
    int32_t stuck_limit = 0;

    // ---- From the damage pass

    Ref<AWorldNode> attacker_parent_ptr; // the projectile, if one has hit
    bool facing_fowraed = false, critical_hit = false, bPopText = false;
    FFloat final_hp, hp_incremnet;
    int32_t frame_attack_index = 0;
    const IContextData* elementEffect = nullptr;
    Ref<BufferState> buffDamageCall;
};

}

template<> struct std::hash<morvane::HitFrameActor> {
    size_t operator()(const morvane::HitFrameActor& hit) const noexcept { return hit.target_id; }
};

namespace morvane {

using HitSet = OrderedSet<HitFrameActor>;

}
