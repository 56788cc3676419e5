#pragma once

#include "actionstate/StateParam.h"
#include "core/FVector.h"

namespace morvane {

class ActionState;
struct ProjectileData;

// The plain values of an AProjectile; Reset restores these defaults. Times are seconds.
struct ProjectileState {
    // A projectile with a follow mode is placed in every frame instead of flying. `FollowOffset` is added to the place.
    enum class EFollowType {
        None = 0,
        FollowTeam = 1,    // the framework's player position
        FollowTeamX = 2,   // the same
        FollowTrigger = 3, // its owner
        FollowTarget = 4,
        FollowTargetPositionZ = 5, // the Z modes take only the z of the place
        FollowTriggerPositionZ = 6,
        FollowTargetThenPosition = 7, // `FollowOffset` alone
        StartTargetPosition = 8,      // the Start modes stay at `init_position`
        StartTriggerPosition = 9,
        StartTargetPositionZ = 10,
        StartTriggerPositionZ = 11,
    };
    static constexpr uint32_t NotLaunchedId = 0x0FFFFFFF;

    const ProjectileData* projectile = nullptr; // null once it has been stopped
    Ref<AWorldNode> owner_actor, pTargetNode;
    Ref<ActionState> action_state; // the state and the skill that launched it
    HeldStateParam state_param;
    uint32_t launch_flag = 0; // ELaunchFlag
    uint32_t inherit_flag = 0xFFFFFFFF;

    // ---- Time

    FFloat delta;        // the start delay left: it waits at its launcher, and hits nothing
    FFloat running_time; // includes the delay
    FFloat life_time, remain_life_time;
    FFloat delay_stop_duration, delay_stop_delta;
    float fEventStepDetla = 0; // until the next step event

    // ---- Flight

    FVector3 init_position, last_position, position;
    FVector3 init_direction = FVector3::forward, direction;
    FVector3 speed; // for TrackPath: the path speed, the current pace and the wanted pace
    FVector3 extern_speed, acceleration, maxSpeed;
    bool has_speed = false;
    int32_t m_nBounceTypeBounceCount = 0; // only counts: it bounces on at 0
    int16_t targetPosRode = 255;          // the lane whose x it keeps
    EFollowType eFollowType = EFollowType::None;
    FVector3 FollowOffset;
    FVector3 start_bind_offset; // along the axes of `owner_bind_slot`
    FVector3 launch_offset;     // without a slot: from the owner to the start

    // ---- Homing

    FVector3 targetPosition, trackPoint, trackOffset;
    FFloat trackSpeedLerp; // for the game: grows while it is at or past its target's z
    bool track_begin = true, track_end = false;
    uint32_t track_frame_id = NotLaunchedId;
    uint32_t track_body_part = NotLaunchedId; // NoHitId after a launch, unless the game aims it at a part

    // ---- Hits

    uint16_t target_attack_type_filer = 0;
    int32_t max_oneframe_hit = 1, remain_hit_count = 0;
    bool is_still = false; // in a frame without length, in which it hits nothing
    FFloat hit_step_delta; // until it may hit again
    FFloat damage_power;   // added to a hit's factor of 1
    uint32_t damage_id = 0;
    int32_t damage_id_offset = 0;
    int32_t total_damage = 0; // summed by the damage pass

    // ---- The bounce chain

    bool is_bound_projectile = false; // a later link of a chain
    Ref<AWorldNode> bound_start_actor;
    int32_t remain_bound_count = -1; // each reflection uses one; the game takes one for each link

    // ---- For the game's effects and sounds

    Vector3 selfRotate;
    FVector3 offsetEulerAngle;
    float launch_effect_speed = -1;
    uint32_t launch_sound_id = 0, hit_target_sound_id = 0;
    float waring_duration = 0;
    bool has_drop_point = false;
    Vector3 final_drop_pos; // see TestFinalDropPos
};

}
