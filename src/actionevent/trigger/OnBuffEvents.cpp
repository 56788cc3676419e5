/*
 * Gives, ends and prolongs buffs, makes actors invincible and drives the skill book, all on behalf
 * of the trigger actor; without one, nothing happens. OnBuff sorts records by their control value:
 * removals and changes of life time are done on the spot, and the rest goes to BeginBuffs, which
 * chooses the receivers. The state param behind the event supplies the level of new buffs and the
 * dispel level of removals.
 */
#include "actionevent/ActionEvent.h"
#include "actionevent/SkillEvents.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/ActorWalk.h"
#include "actor/agent/ActorAgent.h"
#include "skill/buff/BufferState.h"
#include "skill/SkillInformation.h"

// The handlers of AEventSystemTrigger for buffs, invincibility and skills.

namespace morvane {

// ---- Buffs

// One buff grows older by the rate; without an id, all buffs last longer by it.
static void StretchBuffs(const Actor& actor, const BuffEventParameter& param) {
    ActorAgent* agent = actor.GetActorAgent();
    if (!agent) return;

    const float rate = static_cast<float>(param.externParam) * CommonUtility::WAN_RATE;
    // With a rate of 0.5, a running_delta of 4 becomes 6, while one of 0 stays 0.
    if (param.buffId == 0) agent->AdjustBuffLifeTime(rate);
    else if (BufferState* buff = agent->GetBuffer(param.buffId)) buff->running_delta *= 1 + rate;
}

static void EndBuffsByEvent(Actor& actor, const BuffEventParameter& param, const StateParam* source) {
    const auto* dispeller = As<BufferState>(source);
    const uint32_t level = dispeller ? dispeller->dispelLevel : 0;
    auto end = [&](auto method, auto key) {
        // A key equal to its type's zero value counts as not set and is skipped. One RemoveBuff
        // record can therefore end buffs by id, by type and by effect in turn.
        if (key != decltype(key){}) (actor.*method)(key, param.ctlCount, param.bTriggerEvent, level, param.removeLayer);
    };

    // For a group removal, buffEffect carries the group.
    if (param.ctl == BuffEventParameter::ECtl::RemoveBuffGroup) return end(&Actor::StopBufferByGroup, param.buffEffect);
    end(&Actor::EndBuffer, param.buffId);
    end(&Actor::StopBuffers, param.buffType);
    end(&Actor::StopEffectsBuffers, param.buffEffect);
}

static uint32_t LevelOfSource(const StateParam* source) {
    if (const auto* skill = As<Skill>(source)) return skill->skillLevel;
    const auto* buff = As<BufferState>(source);
    // A source that is neither a skill nor a buff counts as level 1.
    return buff ? buff->level : 1;
}

void AEventSystemTrigger::OnBuff(const BuffEventParameter& param) {
    Actor* self = GetTriggerActor();
    if (!self) return;

    using enum BuffEventParameter::ECtl;
    switch (param.ctl) {
    case RemoveBuff:
    case RemoveBuffGroup: return EndBuffsByEvent(*self, param, TriggerActorActionStateParam.Get());
    case RemoveBuffEffect:
        if (ActorAgent* agent = self->GetActorAgent()) agent->UnBuffEffect(uint32_t{param.buffEffect});
        return;
    case BuffExternLife: return StretchBuffs(*self, param);
    case TeamBuffExternLife: return ForEachActor(self->GetWorld(), [&](Actor& actor) { StretchBuffs(actor, param); });
    default: return BeginBuffs(*self, param);
    }
}

void AEventSystemTrigger::BeginBuffs(Actor& self, const BuffEventParameter& param) {
    const HeldStateParam source = TriggerActorActionStateParam.Get(); // a new buff may end the state that holds it
    BuffOffsetParam placement;
    placement.offset = param.offset;
    placement.rotateOffset = param.euler;
    placement.bindBit = param.bindBit;
    placement.bTriggerEvent = param.bTriggerEvent;
    placement.die_keep = param.stopKeeped();
    placement.stateParam = source.Get();

    // Read before the first buff begins, as ctl is too, so that nothing below touches param after
    // that point.
    const uint32_t buffId = param.buffId, level = LevelOfSource(source.Get());
    auto give = [&](Actor& actor) { return actor.BeginBuffer(buffId, level, &self, &placement); };

    using enum BuffEventParameter::ECtl;
    const BuffEventParameter::ECtl ctl = param.ctl;
    if (ctl == AddTeamBuff)
        return ForEachActor(self.GetWorld(), [&](Actor& actor) {
            // The sender passes this test as well, so it shares in the team buff.
            if (actor.GetAttackGroup() == self.GetAttackGroup()) give(actor);
        });
    // AddBuffLockTargetAndMe serves the targets first and then goes on to self below. Passing true
    // asks for a new search when the target list is empty.
    if (ctl == AddBuffLockTarget || ctl == AddBuffLockTargetAndMe)
        ForEachLockTarget(true, [&](AWorldNode& target) {
            if (auto* actor = As<Actor>(&target)) give(*actor);
        });
    if (ctl == AddBuffLockTarget) return;

    // The event owns the buff, and ends the one that it owned before, unless this firing has refreshed that one.
    BufferState* buff = give(self);
    ActionEvent* event = pActionEvent();
    // Binds only if self is the user data of the context, not merely its trigger actor. If the
    // event holds buff A and this firing returns A again, the flag is false and A goes on; if it
    // returns B, the flag is true and A ends.
    if (buff && event && ATuserData() == &self)
        event->SetRuntimeBind(buff, event->GetRuntimeBind().GetObject() != buff);
}

void AEventSystemTrigger::OnInvincible(const InvincibleEventParameter& param) {
    Actor* self = GetTriggerActor();
    // A record with group bits set changes nothing here.
    if (self && param.groupBit == 0) self->SetInvincibleByDuration(param.fDuration, param.bAbs);
}

// ---- Skills

void AEventSystemTrigger::OnSkill(const SkillEventParameter& param) {
    SkillInformation* book = GetTriggerActor() ? GetTriggerActor()->GetSkill() : nullptr;
    if (!book) return;

    using enum SkillEventParameter::ECtlType;
    switch (param.ctlType) {
    case Play:
        // A tag takes precedence over an id, here and in ForcePlay; Remove and AddNew go by id
        // alone.
        if (param.skillTag != 0) book->CanSkillByTag(param.skillTag, true, true);
        else book->CanSkill(param.skillId, true, true);
        return;
    case ForcePlay:
        return param.skillTag != 0 ? book->ForceDoSkillByTag(param.skillTag) : book->ForceDoSkill(param.skillId);
    case Enable: return book->EnableSkill(true);
    case Disable: return book->EnableSkill(false);
    case Remove: return book->RemoveSkill(param.skillId);
    case AddNew: book->AddSkill(param.skillId, param.skillLevel, nullptr); return;
    default: return;
    }
}

}
