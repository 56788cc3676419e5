/*
 * Decides how each target of an attack reacts and records that in its ActorAttackData. For each
 * target the chance is rolled, its present state is described, and a hurt state is chosen by side
 * and by ground or air. The target then starts that state or, if the frame names none, may keep
 * its own; either one takes the push and the hit-stop. The pushes are properties looked up by id
 * in the attacker's current state, so the attacker must be in a state throughout.
 */
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "actor/AttackFrameUtil.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/Skill.h"

namespace morvane {

namespace {

// What one attack does to the states of its targets. Starting a state runs events, which may replace a graph or clear
// the world, so actors and states are held as Refs and properties by their ids.
class HurtReaction {
public:
    Ref<Actor> attacker;
    // Only a reference: the caller's frame must outlive the reaction.
    const AttackFrameParameter& frame;
    EVolumeType volume;
    int chance; // in thousandths
    FVector3 position, direction;

    void Play(Actor& target, ActorAttackData& attack) const;

private:
    // The default choice, with the type None, stands for no reaction. Its isGround is true, so
    // Play has to test `reacts` as well before it pushes the target.
    struct Choice {
        EActionStateType hurtType = EActionStateType::None;
        uint32_t propertyID = 0;
        bool isBack = false, isGround = true;
        FFloat duration; // of the hurt state; 0: its own
    };

    void Describe(const Actor& target, ActorAttackData& attack) const;
    const BoundFrame* FrameOf(const ActionState& state) const;
    Choice Choose(const Actor& target, const BoundFrame& hitFrame) const;
    void Hurt(Actor& target, Choice choice, ActorAttackData& attack) const;
    FVector3 TowardsAttack(const Actor& target) const;
    void Turn(Actor& target, bool isBack) const;
    ActionStateProperty* FindProperty(uint32_t id) const;
    void PushAndStop(Ref<ActionState> state, uint32_t propertyID) const;
};

void HurtReaction::Play(Actor& target, ActorAttackData& attack) const {
    AFrameworkModule* framework = target.GetGameModule();
    // Rolled before the checks for a state and a hard body, so those don't change whether a roll
    // is made.
    const bool isRolled = framework && framework->CheckerRandom(chance, 0, 1000);
    Describe(target, attack);

    ActionState* state = target.GetCurrentActionState();
    const BoundFrame* hitFrame = state ? FrameOf(*state) : nullptr;
    // Without a state or a frame, hard_frame keeps the value that the record came with.
    if (!hitFrame) return;

    const bool reacts = isRolled && !target.IsHardBody();
    const Choice choice = reacts ? Choose(target, *hitFrame) : Choice();
    // True for a failed roll, for a hard body and for a frame that names no hurt state.
    attack.hard_frame = choice.hurtType == EActionStateType::None;
    if (!attack.hard_frame) return Hurt(target, choice, attack);
    // In the air, a choice without a hurt state changes nothing on the target.
    if (!reacts || !choice.isGround) return;

    // Without a hurt state, the target's own state takes the push and the hit-stop.
    Turn(target, choice.isBack);
    PushAndStop(state, choice.propertyID);
}

// Must run before Hurt, which replaces the state that the speed and the deltas are read from.
void HurtReaction::Describe(const Actor& target, ActorAttackData& attack) const {
    if (frame.damage != 0) {
        attack.damage_id = frame.damage;
        attack.damage_level = attacker->GetActorParameter()->GetLevel();
    }
    attack.target_id = target.GetInstanceID();
    // A position of exactly zero counts as not set, and the target's own position is used.
    if (attack.hit_position.sqrMagnitude() <= 0) attack.hit_position = target.GetPosition();
    attack.ground_type = target.GetGroundType();

    const ActionState* state = target.GetCurrentActionState();
    if (!state) return;

    attack.state_param = state->GetStateParam();
    attack.action_speed = state->GetSpeed();
    attack.state_delta = state->GetDelta();
    attack.last_state_delta = state->GetLastDelta();
    attack.stuck_limit = state->GetStuckLimit();
    if (const auto* skill = As<Skill>(state->GetStateParam())) attack.damage_level = skill->skillLevel;
}

// A blow prefers the frame that holds the Target volume. Other volumes, and states without such a
// frame, use the state's first frame.
const BoundFrame* HurtReaction::FrameOf(const ActionState& state) const {
    const bool isBlow = volume == EVolumeType::Attack || volume == EVolumeType::AttackInvert;
    const BoundFrame* hurtFrame = isBlow ? state.GetFirstFrameByType(EVolumeType::Target) : nullptr;
    return hurtFrame ? hurtFrame : state.GetFirstFrame();
}

HurtReaction::Choice HurtReaction::Choose(const Actor& target, const BoundFrame& hitFrame) const {
    const FVector3& facing = target.GetDirection();
    // With target_direction_postion, the side depends on where the attack is: a target that faces
    // +x with the attack at its -x side gets a dot of -1, so it is hit from behind. Otherwise it
    // depends on where the attack is heading: +x against a facing of +x gives 1, also from behind.
    // A dot of 0 counts as the front in both cases.
    const bool isBack = frame.target_direction_postion ? FVector3::Dot(TowardsAttack(target), facing) < 0
                                                       : FVector3::Dot(direction, facing) > 0;

    // The frame can ask for the air reaction even while the target stands on the ground. Air
    // choices carry a duration of 0, so their states play at normal speed.
    if (target.GetGroundType() == EActorGroundType::Air || hitFrame.air()) {
        if (isBack) return {frame.target_action_hit_air_back, frame.target_property_hit_air_back, true, false, 0};
        return {frame.target_action_hit_air, frame.target_property_hit_air, false, false, 0};
    }

    const FFloat duration = frame.target_duration_hit;
    if (isBack)
        return {frame.target_action_hit_ground_back, frame.target_property_hit_ground_back, true, true, duration};
    return {frame.target_action_hit_ground, frame.target_property_hit_ground, false, true, duration};
}

void HurtReaction::Hurt(Actor& target, Choice choice, ActorAttackData& attack) const {
    constexpr uint8_t ForceHurt = 2;

    const ActionStateGraph* graph = target.IsPetRide() ? nullptr : target.GetActionStateGraph();
    const Ref<ActionState> hurt = graph ? graph->GetSingleActionState(choice.hurtType, true) : nullptr;
    // Idle is treated like a state that wasn't found: the target is neither turned nor pushed,
    // although hard_frame is already false.
    if (!hurt || hurt->GetActionStateType() == EActionStateType::Idle) return;

    const ActionStateProperty* property = FindProperty(choice.propertyID);
    // A push with an upward speed launches a target that stands on the ground.
    const bool rises =
        property && property->propertyData.physic.bUseVerSpeed && property->propertyData.physic.fVerSpeed > 0;
    bool isLaunched = rises || target.GetGroundType() == EActorGroundType::Air;

    // A ground hurt state cannot fly. From the front it takes the property listed before the one that would launch it.
    if (isLaunched && hurt->IsGroundOnHitType()) {
        choice.propertyID =
            choice.isBack ? frame.target_property_hit_ground_back : frame.target_property_hit_ground - 1;
        // Puts the target on the ground below, even if it was in the air, and lets the chosen
        // duration apply.
        isLaunched = false;
    }

    Turn(target, choice.isBack);
    // Recorded before the check below, so the record names the hurt state even when the target
    // doesn't play it.
    attack.action_id_on_hit = hurt->GetCore()->id;
    attack.action_speed_on_hit = 1;

    const bool isForced = frame.target_hit_flag & ForceHurt;
    if (!isForced && !target.CanDoHitAction()) return;

    // Set before the state starts, so the events of the start already find the new ground type.
    target.SetGroundType(isLaunched ? EActorGroundType::Air : EActorGroundType::Ground);
    // Fits the state into the duration: a state of 0.6 seconds with a duration of 0.3 plays at 0.6
    // / 0.3 = 2. The test for a duration above 0 also avoids dividing by zero.
    if (choice.duration > 0 && !isLaunched) attack.action_speed_on_hit = hurt->GetDuration() / choice.duration;
    target.StartActionState(hurt.Get(), 0, attack.action_speed_on_hit, isForced);
    PushAndStop(hurt, choice.propertyID);
}

FVector3 HurtReaction::TowardsAttack(const Actor& target) const {
    FVector3 way = position - target.GetPosition();
    // Height is ignored, so the target turns only on the ground plane: a way of (3, 5, 4) becomes
    // (3, 0, 4), and normalized (0.6, 0, 0.8).
    way.y = 0;
    return way.normalized();
}

// From the front the target turns to face the attack, from behind it turns its back to it. With an
// attacker heading +x and no target_direction_postion, these are -x and +x.
void HurtReaction::Turn(Actor& target, bool isBack) const {
    const FVector3 front = frame.target_direction_postion ? TowardsAttack(target) : -attacker->GetDirection();
    target.SetDirection(isBack ? -front : front);
}

ActionStateProperty* HurtReaction::FindProperty(uint32_t id) const {
    const ActionState* state = attacker ? attacker->GetCurrentActionState() : nullptr;
    return state ? state->FindActionStateProperty(static_cast<int>(id)) : nullptr;
}

// Tested before each call, because applying the property may have emptied the Ref by the time of
// the hit-stop.
void HurtReaction::PushAndStop(Ref<ActionState> state, uint32_t propertyID) const {
    if (state) state->SetActionStateProperty(FindProperty(propertyID), attacker.Get());
    if (state) state->Stuck(frame.stuck_time_hit, 0);
}

}

void AttackFrameUtil::CU_PlayOnHitActorActions(Actor* pAttacker, uint32_t, const AttackFrameParameter* pAttackFrame,
    EVolumeType eAttackVolume, FFloat fBaseAttackOnHitActionRate, FFloat, const FVector3& vAttackPosition,
    const FVector3& vAttackDirection, std::vector<ActorAttackData>& attack_data_array, bool) {
    if (!pAttacker || !pAttackFrame || !pAttacker->GetCurrentActionState()) return;

    // Limited to the range of the roll: 1500 becomes 1000 and -20 becomes 0.
    const int chance = FMath::Clamp(fBaseAttackOnHitActionRate, 0, 1000).ToInt();
    const HurtReaction reaction{pAttacker, *pAttackFrame, eAttackVolume, chance, vAttackPosition, vAttackDirection};

    // A reaction's events may empty the list.
    for (size_t i = 0; i < attack_data_array.size() && reaction.attacker; ++i) {
        auto* target = As<Actor>(attack_data_array[i].target_ptr);
        if (!target) continue;

        // The reaction works on a copy, because a reference into the list would dangle once events
        // empty it. The copy is written back only if its place still exists.
        ActorAttackData attack = attack_data_array[i];
        reaction.Play(*target, attack);
        if (i < attack_data_array.size()) attack_data_array[i] = attack;
    }
}

}
