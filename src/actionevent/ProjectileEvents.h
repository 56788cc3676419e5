#pragma once

#include "actionevent/BaseEventParameter.h"

namespace morvane {

// Launches projectiles of one row of the projectile table.
struct ProjectileEventParameter : BaseEventParameter {
    EVENT(ProjectileEventParameter, Projectile)

    // What a projectile follows, or where it starts.
    enum class EBornType : uint8_t {
        None = 0,
        FollowTeam = 1,
        FollowTeamX = 2,
        RandomRode = 3,
        AssignRode = 4,
        SpawnTeamX = 5,
        FollowTrigger = 6,
        FollowTarget = 7,
        StartTargetPos = 8,
        StartTriggerPos = 9,
        FollowTargetPosZ = 10,
        FollowTriggerPosZ = 11,
        StartTargetPosZ = 12,
        StartTriggerPosZ = 13,
        FollowThenTargetPos = 14,
    };

    uint32_t projectileID = 0;
    Vector3 offset;
    std::string bindSlot;
    Vector3 localRotate;
    int16_t nRode = 255; // the lane of AssignRode
    EBornType eBornType = EBornType::None;
    uint8_t targetPosRandomRode = 0; // lanes to aim at: bit 0 is lane -1, bit 1 lane 0, bit 2 lane 1
    int32_t externValue = 0;         // added to the damage id
    FIELDS(projectileID, offset, bindSlot, localRotate, nRode, eBornType, targetPosRandomRode, externValue)

    int16_t GetTargetRode(AFramework* pFramework) const; // draws a lane; 255 if there is none to choose
    Vector3 GetOffset() const override { return offset; }
    std::string_view GetParentSlot() const override { return bindSlot; }
};

}
