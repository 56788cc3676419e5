#pragma once

#include "core/CommonUtility.h"
#include "core/EActionStateType.h"

namespace morvane {

enum class EActorCollisionType : uint8_t { BOX = 0, CAPSULE = 1, NONE = 2 };
enum class EBodyPartState : uint8_t { Enable = 0, Disable = 1, Brokened = 2 };

// A set of hit volumes on an actor's body. The timed frames of action states activate it.
struct StateFrame {
    struct Volume {
        Vector3 min, max;  // in the space of the frame's slot
        uint32_t flag = 0; // 1 << EVolumeType
        FIELDS(min, max, flag)
    };
    static constexpr uint32_t None = 0xFFFFFFFF;

    uint8_t id = 0;
    std::string name;
    std::vector<Volume> total_volume;
    uint32_t property_id_launch = None;
    bool air = false;
    uint8_t attack_layer_id = 0; // the frames of one layer hit each actor once between them
    bool multiple_hit = false;
    bool penetrable = true; // lets projectiles through
    uint32_t bodyPartID = None;
    uint8_t bodyPartPriority = 0;
    EBodyPartState bodyPartState = EBodyPartState::Enable;
    uint32_t listenActionHide = 0;
    std::string bind_slot;
    uint8_t bindslotBit = 7;
    Vector3 grab_offset;
    std::string grab_slot, target_grab_slot;
    Vector3 target_grab_offset;
    bool use_grab_slot_direction = false;
    float grab_lerp_time = 0;
    EActionStateType grab_hold_action = EActionStateType::Idle;
    FIELDS(id, name, total_volume, property_id_launch, air, attack_layer_id, multiple_hit, penetrable, bodyPartID,
        bodyPartPriority, bodyPartState, listenActionHide, bind_slot, bindslotBit, grab_offset, grab_slot,
        target_grab_slot, target_grab_offset, use_grab_slot_direction, grab_lerp_time, grab_hold_action)

    int CompareTo(int type, const StateFrame& other) const {
        return type == 0 ? bodyPartPriority - other.bodyPartPriority : 0;
    }
};

}
