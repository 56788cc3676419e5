#pragma once

#include "actionevent/LockEvents.h"
#include "actionstate/ActionFrame.h"
#include "core/IContextData.h"

#include <map>

namespace morvane {

enum class EProjectileType : uint8_t {
    Projectile = 0, // straight or ballistic
    Track = 1,      // homes on its target
    Trap = 2,       // stays where it is placed
    Partition = 3,  // flies like Projectile
    TrackPoint = 4, // homes on the place where its target stood, following only its z
    BlackHole = 5,  // flies like Projectile, and lists the actors that it hits
    TrackPath = 6,  // follows a key-framed curve
    Bounce = 7,     // falls and bounces on its terrain plane
};

// The shape of a TrackPath curve.
enum class EProjectileParabolicType {
    StartEnd = 0,         // two points, relative to the start and to the target
    TrackPath = 1,        // any number of points, relative to the start
    TrackPathLinkEnd = 2, // the same, and then on to the target
};

enum class ELaunchFlag : uint32_t {
    DirX = 1,
    DirY = 2,
    DirZ = 4,
    AllDir = 7,
    DirectionLuanch = 8,            // without it, the launch direction snaps to +z or -z
    TrackIngoreOtherCollision = 16, // a homing shot hits only its target
    KeepBornHeight = 32,            // follow modes keep the height of the start
    DieKeep = 64,                   // the effect outlives the node
    IngoreBuffProjCnt = 128,        // buffs add no volleys
    RefreshEndPoint = 256,          // the end of a track path follows the target
};

enum class EBoundFlag : uint16_t {
    BoundDiscardBounded = 1, // for the game's search: the chain visits no node twice
    BoundInversion = 2,      // the links alternate between two damage ids
    BoundDamageAdd = 4,      // a link's index is added to its damage id
    PhysicReflectBound = 8,  // it is reflected by the terrain's colliders
};

// One row of the game's projectile table. Its base is the attack frame of its hits. Times are seconds; velocities are
// given in the launch frame: z along the launch direction, y up, and x to the LEFT.
struct ProjectileData : IContextData, AttackFrameParameter {
    using Base = AttackFrameParameter;

    uint32_t id = 0;
    EProjectileType type = EProjectileType::Projectile;
    std::string desc;
    uint32_t classify = 0;

    // ---- Flight. One projectile is launched for each entry of `speedLows`, with a velocity drawn between it and the
    // entry of `speedUppers`. Positive components of `speedMaxs` cap it.
    //
    // A TrackPath row launches one, and keeps its curve here: in-tangents, out-tangents and points. The x of an
    // acceleration is the point's speed factor, and the y of the first is the EProjectileParabolicType.
    std::vector<Vector3> speedLows, speedUppers, speedMaxs, accelerations;
    // Homing: the steering strength, and the distance flown straight first. TrackPath: the range of the path speed.
    // Bounce: the number of bounces, and the share of the speed that each one keeps.
    Vector2 speedLerp;
    Vector3 minRotate, maxRotate;
    float life_time = 0, launch_delay = 0;
    uint32_t launch_flag = static_cast<uint32_t>(ELaunchFlag::AllDir);
    bool externLogicSpeed = true;               // adds the team's run speed
    std::vector<std::string> track_target_slot; // one is drawn to home on
    Vector3 track_target_offset;

    // ---- Hits

    EActorCollisionType collisionType = EActorCollisionType::BOX;
    Vector3 aabb_min, aabb_max; // for CAPSULE, the x of `aabb_min` is the radius
    float scale = 1;
    uint8_t max_oneframe_hit = 1, hit_count = 0;
    float hit_step = 0;             // the pause after a hit
    uint16_t attack_type_filer = 0; // 1 admits friends, 2 all others; with 0 it hits nothing
    bool penetrable = false, counteract = false;
    bool unSceneTest = false; // it ignores the scene, which stops others only within 0.1 along their up axis
    float explode_range = 0;
    uint32_t explode_damage_id = 0;

    // ---- The bounce chain. The game searches each next target, with the `bound_lock` settings.

    uint16_t bound_flag = 0;
    int32_t bound_count = 0;
    float bound_range = 0;
    Vector3 bound_speed{1, 1, 1};
    int32_t bound_damage_id = 0;
    std::vector<int32_t> bound_buffs;
    ELockHitType bound_lock_type = ELockHitType::None;
    std::vector<ELockHitCondition> bound_lock_conditions;
    uint8_t bound_lock_num = 0;
    std::vector<int32_t> bound_lock_param1, bound_lock_param2, bound_lock_param3;
    std::vector<int16_t> bound_lock_rode;
    bool bound_lockHeight = false;
    float bound_minLockHeight = 0, bound_maxLockHeight = 0;

    // ---- Effects and sounds, which the game plays. An effect speed of -1 is the effect's own.

    std::string effect, sound_launch;
    float effectSpeed = -1;
    uint32_t sound_launch_id = 0;
    std::string bound_effect, bound_sound_launch, bound_hit_effect, bound_hit_sound;
    float bound_effectSpeed = -1;
    uint32_t bound_sound_launch_id = 0, bound_hit_sound_id = 0;
    std::string waring_effect;
    float waring_duration = 0;
    std::string explode_effect;
    Vector3 explode_effect_offset;

    // ---- Ids for the framework's OnTriggerEvent; 0 or less is none

    int32_t HitEventID = 0, AttackEventID = 0, OverEventID = 0, StepEventID = 0;
    float fEventStepGap = 0;
    bool bImmedate = false; // the first step event comes at once

    FIELDS(id, type, effectSpeed, effect, sound_launch, sound_launch_id, speedLows, speedUppers, speedMaxs,
        accelerations, speedLerp, minRotate, maxRotate, collisionType, aabb_min, aabb_max, life_time, max_oneframe_hit,
        hit_count, hit_step, penetrable, counteract, launch_flag, explode_range, explode_damage_id, externLogicSpeed,
        launch_delay, bound_flag, bound_count, bound_range, bound_speed, bound_damage_id, bound_buffs, bound_lock_type,
        bound_lock_conditions, bound_lock_num, bound_lock_param1, bound_lock_param2, bound_lock_param3, bound_lock_rode,
        bound_lockHeight, bound_minLockHeight, bound_maxLockHeight, bound_effect, bound_effectSpeed, bound_sound_launch,
        bound_sound_launch_id, bound_hit_effect, bound_hit_sound, bound_hit_sound_id, waring_effect, waring_duration,
        attack_type_filer, track_target_slot, track_target_offset, explode_effect, explode_effect_offset, scale, desc,
        HitEventID, AttackEventID, OverEventID, StepEventID, fEventStepGap, bImmedate, unSceneTest, classify)

    static bool IsTrack(EProjectileType type) {
        return type == EProjectileType::Track || type == EProjectileType::TrackPoint ||
            type == EProjectileType::TrackPath;
    }
    bool IsLaunchFlaged(ELaunchFlag flag) const { return launch_flag & static_cast<uint32_t>(flag); }
    bool IsBoundFlaged(EBoundFlag flag) const { return bound_flag & static_cast<uint16_t>(flag); }

    // ---- Editing a track path

    bool IsValidTrackPath() const; // its four lists are equally long, and not empty
    void AddTrackPoint(const FVector3& point, const FVector3& inTan, const FVector3& outTan);
    void InsertTrackPoint(int index, const FVector3& point, const FVector3& inTan, const FVector3& outTan);
    void RemoveTrackPoint(int index);
};

// By id. Running projectiles point into it.
using ProjectileTable = std::map<uint32_t, ProjectileData>;

// A point of a track path. The tangents are offsets from it.
struct ProjectileKeyframe {
    FFloat time, speed;
    FVector3 point, inTan, outTan;
};

}
