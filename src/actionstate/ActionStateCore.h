#pragma once

#include "actionevent/ActionEventCore.h"
#include "actionstate/ActionFrame.h"

namespace morvane {

enum class EAnimSeqType : uint8_t { Sequence = 0, Random = 1, CountSwitch = 2, BlendTreeSwitch = 3 };
enum class EAnimLoadType : uint8_t { ActiveLoad = 0, BinderRef = 1, LoadModelLoad = 2, RequireLoad = 3 };

struct AnimationSeq {
    std::string animation;
    int32_t hashState = 0;
    uint8_t layer = 0;
    float scale_speed = 0;
    int32_t multiParameter = 0;
    float duration = 0;
    int32_t externParam = 0;
    FIELDS(animation, hashState, layer, scale_speed, multiParameter, duration, externParam)
};

// One authored action: its animations, timed frames, events and properties. Times are seconds from its start. A window
// whose end is not after its begin does not exist.
struct ActionStateCore {
    std::string name;
    EActionStateType type = EActionStateType::Idle;
    uint16_t id = 0;
    uint16_t tag = 0; // tells states of one type apart
    EAnimLoadType animLoadType = EAnimLoadType::RequireLoad;
    std::string switch_stance; // the stance to switch to when it ends
    EAnimSeqType seqType = EAnimSeqType::Sequence;
    std::vector<AnimationSeq> animations;
    std::string actionParameter; // the name of an animator parameter
    float duration = 0;
    bool bDummy = false;    // plays no animation
    bool bOverride = false; // runs beside the current state
    bool forbidJump = false, forbidMove = false;
    bool hard_body = false;
    float turnSpeed = -1; // negative uses the stance's turn time
    bool scale_animation_speed = false;
    bool face_front_back = false;    // the actor faces only front or back
    float face_front_back_angle = 0; // offset added to that facing
    bool can_clamp = false;
    int16_t loop = 1;            // passes; 0 is endless
    int16_t cancle_priority = 0; // a state with a higher priority may cancel this one
    bool cancle_on_hit = false;  // it can be cancelled only after it has hit
    float cancle_begin = 0, cancle_end = 0;
    float blend_animation_time = 0, blend_offset_time = 0;
    bool revert_direction = false;
    bool face_target = true;
    bool attack_speed = true;
    float invisible_begin = 0, invisible_end = 0;
    bool hide_actor_name = false;
    Vector3 actor_name_offset;
    std::vector<ActionFrame> frame;
    ActionEventCore action_event_core;
    std::vector<ActionStatePropertyData> action_property_data;
    FIELDS(name, type, id, tag, animLoadType, switch_stance, seqType, animations, actionParameter, duration, bDummy,
        bOverride, forbidJump, forbidMove, hard_body, turnSpeed, scale_animation_speed, face_front_back,
        face_front_back_angle, can_clamp, loop, cancle_priority, cancle_on_hit, cancle_begin, cancle_end,
        blend_animation_time, blend_offset_time, revert_direction, face_target, attack_speed, invisible_begin,
        invisible_end, hide_actor_name, actor_name_offset, frame, action_event_core, action_property_data)

    FFloat GetDuration() const { return duration; }
    bool HasCancleWindow() const { return cancle_begin < cancle_end; }
    int GetActionParameterID() const { return static_cast<int>(HashName(actionParameter)); }

    // An index without a sequence gives zero or an empty string; its speed scale is 1.
    int GetAnimationCount() const { return static_cast<int>(animations.size()); }
    bool isNullAnimation() const { return animations.empty(); }
    bool HasAnimation(int index) const { return index >= 0 && index < GetAnimationCount(); }
    FFloat GetDuration(int index) const;
    FFloat GetTotalDuration(int index) const; // of the sequences before that one
    FFloat GetSpeedScale(int index) const;
    const std::string& GetAnimation(int index) const;
    int GetAnimationHash(int index) const { return HasAnimation(index) ? animations[index].hashState : 0; }
    uint8_t GetLayer(int index) const { return HasAnimation(index) ? animations[index].layer : 0; }
    int GetMultiParameter(int index) const { return HasAnimation(index) ? animations[index].multiParameter : 0; }

    int CompareTo(int type, const ActionStateCore& other) const {
        return type == 0 ? cancle_priority - other.cancle_priority : 0;
    }
};

}
