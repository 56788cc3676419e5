/*
 * Resets the hit data of a frame and sorts the volumes of a state frame by type for quick lookup.
 */
#include "actionstate/ActionFrame.h"

namespace morvane {

void AttackFrameParameter::Reset() {
    // Fields not named below return to their defaults. In an ActionFrame, the start, duration and
    // frame id stay untouched.
    AttackFrameParameter fresh;
    fresh.action_parameter = true;
    fresh.hit_rate_base = 1;
    for (auto hurt :
        {&AttackFrameParameter::target_action_hit_ground, &AttackFrameParameter::target_action_hit_ground_back,
            &AttackFrameParameter::target_action_hit_air, &AttackFrameParameter::target_action_hit_air_back})
        fresh.*hurt = EActionStateType::None;
    for (auto id :
        {&AttackFrameParameter::target_property_hit_ground, &AttackFrameParameter::target_property_hit_ground_back,
            &AttackFrameParameter::target_property_hit_air, &AttackFrameParameter::target_property_hit_air_back})
        fresh.*id = StateFrame::None;

    fresh.target_effect_hit_scale = target_effect_hit_scale;
    fresh.effect_hit_slot = effect_hit_slot;
    fresh.sound_hit_id = sound_hit_id;
    fresh.buff = buff;
    *this = fresh;
}

BoundFrame::BoundFrame(const ActionFrame& action, const StateFrame* frame) : pAction(&action), pFrame(frame) {
    if (!frame) return;

    // A box is listed under each type whose bit it has: flag 5 puts it in lists 0 and 2. The lists
    // point into the state frame, which must outlive this object unchanged.
    for (auto& box : frame->total_volume)
        for (size_t type = 0; type < volume.size(); ++type)
            if (box.flag & 1u << type) volume[type].push_back(&box);
}

}
