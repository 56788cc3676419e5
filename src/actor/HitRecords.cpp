/*
 * Fills one hit record from the attack's parameter and the target's node. A skill supplies the
 * level, the damage data and, for a damage of 0, the damage id; a buff supplies only its level.
 */
#include "actor/HitRecords.h"

#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "skill/buff/BufferState.h"
#include "skill/Skill.h"

namespace morvane {

const ActorAttackData ActorAttackData::DEFAULT;

HitFrameActor::HitFrameActor(uint32_t damage, AWorldNode* actor, const FVector3& position, const FVector3& direction,
    uint8_t classify, StateParam* attackParam, StateParam* targetParam, uint32_t attackFrame, uint32_t hitFrame)
    : actor_ptr(actor) {
    attack_state_param = attackParam;
    state_param = targetParam;
    attack_frame_id = attackFrame;
    hit_frame_id = hitFrame;
    hit_position = position;
    hit_direction = direction;
    damage_id = damage;
    projectileClassify = classify;

    if (const auto* skill = As<Skill>(attackParam)) {
        damage_level = skill->skillLevel;
        // Needs the 0 just stored, not NoHitId, to fall back on the skill.
        if (damage_id == 0) damage_id = skill->GetDamageID();
        skill_damage_data = skill->skillDamage;
        skill_data = skill->skillData;
    } else if (const auto* buff = As<BufferState>(attackParam)) {
        damage_level = buff->level;
    }
    // Without a target, what the attack supplied stays, and the target ids keep NoHitId.
    if (!actor) return;

    target_id = static_cast<uint32_t>(actor->GetInstanceID());
    target_config_id = actor->GetConfigID();
    target_element_flags = actor->GetElementFlags();
    target_type = actor->GetActorType();
    // Only an Actor has an action state; another node leaves the Ref empty.
    if (const auto* target = As<Actor>(actor)) target_action_state = target->GetCurrentActionState();
}

}
