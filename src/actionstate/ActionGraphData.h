#pragma once

#include "actionstate/ActionStateCore.h"

namespace morvane {

enum class ESucceedActionState : uint8_t { OnEnd = 0, OnLanding = 1, OnRelay = 2, OnHitStiff = 3, Count = 4 };

// A state kind. Its key is tag * 1000 + type.
struct GSA_StateData {
    EActionStateType eType = EActionStateType::Idle;
    uint32_t tag = 0;
    FIELDS(eType, tag)
};

// States of the kind `origin` may cancel running states of these kinds.
struct GSA_CanceldData {
    GSA_StateData origin;
    std::optional<std::vector<GSA_StateData>> states;
    FIELDS(origin, states)
};

struct GSA_ContinueData {
    struct Action {
        uint32_t action = 0; // a state kind key
        uint8_t random = 0;  // 1 to 99: the chance in percent that a relay leaves it out
        FIELDS(action, random)
    };

    std::vector<Action> items;
    int16_t loop = -1; // the successor's loop count; -1 keeps its own
    bool random = false;
    FIELDS(items, loop, random)

    bool IsValid() const { return !items.empty(); }
};

// The successors of the state kind `parent`: one entry for each ESucceedActionState.
struct GSA_SucceedData {
    GSA_StateData parent;
    std::vector<GSA_ContinueData> continues;
    FIELDS(parent, continues)
};

// A model that an actor carries at a slot.
struct SlotAvatar {
    std::string prefab, parent_slot;
    uint8_t bindBit = 0;
    Vector3 offset_pos, offset_rot;
    std::vector<uint32_t> hideInState;
    float lifeTime = 0;
    float scale = 0;
    bool visible = false;
    int32_t bindSymbolID = 0;
    std::string switch_stance;
    EActionStateType avatar_on_play_actionType = EActionStateType::Idle;
    int32_t avatar_on_play_action_tag = 0;
    EActionStateType avatar_off_play_actionType = EActionStateType::Idle;
    int32_t avatar_off_play_action_tag = 0;
    FIELDS(prefab, parent_slot, bindBit, offset_pos, offset_rot, hideInState, lifeTime, scale, visible, bindSymbolID,
        NotInContainer(switch_stance), NotInContainer(avatar_on_play_actionType),
        NotInContainer(avatar_on_play_action_tag), NotInContainer(avatar_off_play_actionType),
        NotInContainer(avatar_off_play_action_tag))
};

// The states and speeds of one stance.
struct ActionStateStanceDesc {
    std::string stance_name;
    std::string inherit_stance; // the parent stance
    float run_speed = 0, fast_run_speed = 0, turn_speed = 0, jump_horizen_speed = 0, jump_vertical_speed = 0;
    std::vector<ActionStateCore> stance_action_state_core;
    FIELDS(stance_name, inherit_stance, run_speed, fast_run_speed, turn_speed, jump_horizen_speed, jump_vertical_speed,
        stance_action_state_core)

    void SortPriority();
};

// Stances with their cancel and successor rules: one kind's own, or a template for many.
struct IActionGraphData {
    std::vector<ActionStateStanceDesc> stance_desc;
    std::vector<GSA_CanceldData> action_state_cancle;
    std::vector<GSA_SucceedData> succeed_action_state;

    const std::vector<GSA_CanceldData>& GetCancleActions() const { return action_state_cancle; }
    const std::vector<GSA_SucceedData>& GetSucceeActions() const { return succeed_action_state; }
    // The kinds that states of this kind may cancel; null if there is no rule.
    const std::vector<GSA_StateData>* GetCancleActionTree(EActionStateType eType, uint32_t nTag) const;

    // Sorts the states and completes their events. Only the first call counts, since graphs point into the lists.
    void Init();

private:
    bool isInitialized = false;
};

// The action graph of one kind of actor. Loaded once and shared by all actors of the kind.
struct ActionGraphData : IActionGraphData {
    std::string strName;
    std::string action_template; // the name of a graph template that adds states and rules
    bool fix_rotation = false;
    bool hard_body = false;
    float object_scale = 1, foot_shadow_scale = 1; // a boss above 2 needs a small radius, or no sword reaches it
    float physics_push_force = 0, physics_radius = 0.5f, physics_gravity = CommonUtility::GTRAVITY_VALUE.ToFloat();
    float falling_speed = 1;
    float global_action_speed_scale = 1;
    EActorCollisionType collision_type = EActorCollisionType::NONE;
    Vector3 collison_box_extrude;
    float collision_capsule_radius = 0, collision_capsule_height = 0;
    int32_t ai_id = 0;
    std::vector<StateFrame> frames;
    float min_attack_distance = 0, max_attack_distance = 0;
    float max_target_distance = 0, max_target_zoom = 0;
    std::optional<std::vector<SlotAvatar>> slotAvatars; // unset leaves an actor's avatars alone; empty removes them
    FIELDS(strName, action_template, fix_rotation, hard_body, object_scale, foot_shadow_scale, physics_push_force,
        physics_radius, physics_gravity, falling_speed, global_action_speed_scale, collision_type, collison_box_extrude,
        collision_capsule_radius, collision_capsule_height, ai_id, frames, stance_desc, action_state_cancle,
        succeed_action_state, min_attack_distance, max_attack_distance, max_target_distance, max_target_zoom,
        slotAvatars)

    int32_t rectCount = 0; // how many graphs were built from it
};

}
