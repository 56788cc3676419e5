#pragma once

#include "actionstate/StateFrame.h"

namespace morvane {

// What a hit does to its target.
struct AttackFrameParameter {
    bool action_parameter = false;
    float stuck_time_hit = 0;              // hit-stop of both sides, in seconds
    bool target_direction_postion = false; // front and back are judged from the attacker's position
    float hit_rate_base = 0;               // chance of the hurt action, in thousandths
    EActionStateType target_action_hit_ground = EActionStateType::Idle;
    EActionStateType target_action_hit_ground_back = EActionStateType::Idle;
    EActionStateType target_action_hit_air = EActionStateType::Idle;
    EActionStateType target_action_hit_air_back = EActionStateType::Idle;
    uint32_t target_property_hit_ground = 0; // ids of the attacker's properties, applied to the target
    uint32_t target_property_hit_ground_back = 0;
    uint32_t target_property_hit_air = 0;
    uint32_t target_property_hit_air_back = 0;
    float target_duration_hit = 0;
    float target_effect_hit_scale = 0;
    std::string target_effect_hit, effect_hit_slot, sound_hit;
    uint32_t sound_hit_id = 0;
    Vector3 target_effect_hit_offset;
    uint8_t target_hit_flag = 0; // 2 forces the hurt action
    uint32_t damage = 0, buff = 0;
    FIELDS(action_parameter, stuck_time_hit, target_direction_postion, hit_rate_base, target_action_hit_ground,
        target_action_hit_ground_back, target_action_hit_air, target_action_hit_air_back, target_property_hit_ground,
        target_property_hit_ground_back, target_property_hit_air, target_property_hit_air_back, target_duration_hit,
        target_effect_hit_scale, target_effect_hit, effect_hit_slot, sound_hit, sound_hit_id, target_effect_hit_offset,
        target_hit_flag, damage, buff)

    void Reset(); // to a hit without effect; keeps the effect scale and slot, the sound id and the buff
};

// Activates a state frame during a part of an action state.
struct ActionFrame : AttackFrameParameter {
    using Base = AttackFrameParameter;

    float start = 0, duration = 0;
    uint8_t frameID = 255; // 255 is no frame
    FIELDS(start, duration, frameID)

    ActionFrame() { action_parameter = true; }
};

// A timed frame paired with the state frame that one graph has under its id. Graphs may share the timed frame, so the
// binding is kept outside the data.
struct BoundFrame {
    using Volumes = std::vector<const StateFrame::Volume*>;

    const ActionFrame* pAction;
    const StateFrame* pFrame; // null if the graph lacks it: nothing is hit
    std::array<Volumes, static_cast<size_t>(EVolumeType::Count)> volume;

    BoundFrame(const ActionFrame& action, const StateFrame* frame);

    uint8_t id() const { return pAction->frameID; }
    bool air() const { return pFrame && pFrame->air; }
    uint8_t attack_layer_id() const { return pFrame ? pFrame->attack_layer_id : 0; }
    bool multiple_hit() const { return pFrame && pFrame->multiple_hit; }
    std::string_view bind_slot() const { return pFrame ? pFrame->bind_slot : std::string_view(); }
    uint8_t bindSlotBit() const { return pFrame ? pFrame->bindslotBit : 7; }
    uint8_t part_priority() const { return pFrame ? pFrame->bodyPartPriority : 0; }
    bool penetrable() const { return !pFrame || pFrame->penetrable; }

    const Volumes* GetVolumeArrayByType(EVolumeType eType) const { // null if there is no such type
        return eType < EVolumeType::Count ? &volume[static_cast<size_t>(eType)] : nullptr;
    }
    bool IsFrameByType(EVolumeType eType) const {
        const Volumes* volumes = GetVolumeArrayByType(eType);
        return volumes && !volumes->empty();
    }

    int CompareTo(int type, const BoundFrame& other) const {
        return type == 0 ? part_priority() - other.part_priority() : 0;
    }
};

}
