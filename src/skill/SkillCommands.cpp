/*
 * Holds the waiting skills and carries one from the queue into an attack state. DoCommand picks an
 * entry, DoSkill guards its use, and TrySkill checks the costs, finds targets and looks for a
 * state to start. The outcome is Performed, Deferred or Dropped, and a deferred skill keeps its
 * place for another try. A performed use sets the cooldown, pays the costs, grants SP and lowers
 * the count of uses; isPaid keeps an event that starts the cooldown from charging a second time.
 */
#include "actionevent/ActionEvent.h"
#include "actionevent/SkillEvents.h"
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "core/Variables.h"
#include "engine/base/Assign.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/GlobalSkillInfomation.h"
#include "skill/SkillCosts.h"
#include "skill/SkillInformation.h"

// The command queue of a SkillInformation, and the use of a skill. Starting a state runs game code, which may change
// the queue, remove the skill or clear the book.

namespace morvane {

static bool IsReleased(const Ref<Skill>& skill) { return !skill || skill->nGuid == 0; }

// ---- The queue

bool SkillInformation::IsQueued(Skill& skill) const { return std::ranges::count(m_vCommandList, Ref<Skill>(&skill)); }

void SkillInformation::AddCommand(Skill* skill, bool bHead) {
    if (!skill || skill->nGuid == 0 || !IsCanDriveSkill(skill)) return;
    // A fresh entry starts unforced, while a queued one keeps the flag that ForceCommand gave it.
    if (!IsQueued(*skill)) skill->isForced = false;
    if (skill->skillType == ESkillType::PassivitySkill) return m_vPassivitys.push_back(skill);

    SkillList& queue = m_vCommandList;
    const bool toHead = bHead || skill->skillType == ESkillType::SuperSkill;
    if (auto queued = std::ranges::find(queue, Ref<Skill>(skill)); queued != queue.end()) {
        if (queued == queue.begin() || !toHead) return;
        // Taken out before it is inserted again, so A, B, C becomes C, A, B and no entry is
        // doubled.
        queue.erase(queued);
    } else if (queue.size() >= MaxCommands) {
        // A full queue gives up its front entry, even for a skill that joins at the tail.
        queue.erase(queue.begin());
    }

    queue.insert(toHead ? queue.begin() : queue.end(), skill);
    OnAddCommand(skill);
}

void SkillInformation::ForceCommand(Skill* skill) {
    const Held<Skill> held = skill;
    AddCommand(skill, true);
    // Set after AddCommand, which clears the flag of a skill that was not queued yet. The hold
    // above keeps the object usable if OnAddCommand lets the skill go.
    if (skill) skill->isForced = true;
}

void SkillInformation::ClearCommand() {
    m_vCommandList.clear();
    // With -1 stored, the next active skill counts as following another one and drops its old
    // targets.
    m_nPreDoSkill = -1;
}

LockTargets* SkillInformation::GetCurLockTargets(bool isEmptyReLock) {
    if (!HasCommands() || IsReleased(m_vCommandList[0])) return nullptr;
    return m_vCommandList[0]->GetLockTargets(m_pActor.Get(), isEmptyReLock);
}

void SkillInformation::DoCommand() {
    if (!HasCommands() || !IsCanDriveSkill(nullptr)) return;

    const size_t count = m_vCommandList.size();
    int position = 0;
    // The starting size caps the tries, so skills queued by a use cannot prolong the loop.
    for (size_t tries = 0; tries < count; ++tries) {
        const int index = PopDoSkill(position);
        if (index < 0 || DoSkill(index, m_vCommandList, true)) return;
        // An unchanged size is taken to mean that the entry was deferred: in A, B, a deferred A
        // stays and position 1 gives B its turn.
        if (m_vCommandList.size() == count) ++position;
    }
}

// Takes nothing but released entries out of the queue; the returned index still points at a queued
// skill, which DoSkill removes.
int SkillInformation::PopDoSkill(int index) {
    while (m_pActor && index >= 0 && index < std::ssize(m_vCommandList)) {
        if (IsReleased(m_vCommandList[index])) {
            m_vCommandList.erase(m_vCommandList.begin() + index);
            continue;
        }

        const ESkillType type = m_vCommandList[index]->skillType;
        if (type == ESkillType::SuperSkill || m_pActor->CanDoAttackAction(type == ESkillType::PowerSkill, false))
            return index;
        ++index;
    }
    return -1;
}

// What these uses add to the list waits for the next frame.
void SkillInformation::RunPassives() {
    const size_t count = m_vPassivitys.size();
    for (size_t i = 0; m_bEnableCommand && i < count; ++i) DoSkill(static_cast<int>(i), m_vPassivitys, false);
    // Removes the entries that were there at the start: with 2 then and 1 added during a use, the
    // added one stays. The minimum guards against a list that a use has shortened.
    m_vPassivitys.erase(m_vPassivitys.begin(), m_vPassivitys.begin() + std::min(count, m_vPassivitys.size()));
}

// ---- Targets

static void KeepTargets(Skill& skill, ESkillTriggerType type, LockTargets& targets, bool (*stays)(Actor&, int)) {
    const TriggerParam* trigger = skill.HasTrigger(type) ? skill.nTriggerParam.Find(type) : nullptr;
    if (!trigger) return;

    std::erase_if(targets, [&](const Ref<AWorldNode>& target) {
        auto* actor = As<Actor>(target);
        return actor && !stays(*actor, trigger->nParam);
    });
}

static bool IsWoundedEnough(Actor& actor, int threshold) {
    return (actor.GetActorParameter()->GetRuntimeParam().GetHpRate() * CommonUtility::WAN_VALUE).ToInt() <= threshold;
}

// If so, its count of healed HP starts again.
static bool TakeHealedEnough(Actor& actor, int threshold) {
    ActorParameter& sheet = *actor.GetActorParameter();
    const int maxHp = sheet.GetRuntimeParam().max_hp;
    const FFloat rate = maxHp < 1 ? FFloat::zero : sheet.GetStatAttr(EAttrType::MaxHp, true) / maxHp;
    // Healed 300 of 1000 gives 3000, which misses a threshold of 5000; the count is then left to
    // grow.
    if ((rate * CommonUtility::WAN_VALUE).ToLong() < threshold) return false;

    sheet.ClearAttrStat(EAttrType::MaxHp, true);
    return true;
}

int SkillInformation::DoPrepareSkill(Skill* skill) {
    if (!skill || !m_pActor) return DropSkill;
    Actor& owner = *m_pActor;
    const bool isPassive = skill->skillType == ESkillType::PassivitySkill;

    const auto guid = static_cast<int32_t>(skill->nGuid);
    // Passive skills leave m_nPreDoSkill alone, so one that runs in between does not make the next
    // active skill search again.
    const bool followsAnother = !isPassive && Assign(m_nPreDoSkill, guid);
    // Otherwise the targets of the last use are kept, and GetLockTargets searches only if none of
    // them is still valid.
    if (skill->lockReset || followsAnother ||
        GlobalSkillInfomation::IsTimerLockTarget(GetFramework(), skill->GetLockHitType(), &owner))
        skill->ClearLockTargets();

    LockTargets* targets = skill->GetLockTargets(&owner, true);
    if (!targets) {
        if (isPassive || skill->GetLockHitType() == ELockHitType::None) return StartSkill;
        if (owner.GetActorAgent()) owner.GetActorAgent()->ClearLockTargets();
        return DropSkill;
    }

    for (size_t i = 0; !isPassive && owner.GetActorAgent() && i < targets->size(); ++i)
        owner.GetActorAgent()->AddLockTarget((*targets)[i].Get(), i == 0, false);

    KeepTargets(*skill, ESkillTriggerType::TeamLowerHpRate, *targets, IsWoundedEnough);
    // Runs second because it resets the healed count of those it keeps; a target removed by the
    // line above keeps its count.
    KeepTargets(*skill, ESkillTriggerType::TeamCurveHpRate, *targets, TakeHealedEnough);
    return targets->empty() ? DropSkill : StartSkill;
}

// ---- Using a skill

bool SkillInformation::DoSkill(int index, SkillList& vCommandList, bool bRemoveList) {
    if (index < 0 || index >= std::ssize(vCommandList) || IsReleased(vCommandList[index])) return false;

    // A copy, since the use may change the list and a reference into it would dangle. The hold
    // below keeps the skill alive until the outcome is settled.
    const Ref<Skill> entry = vCommandList[index];
    const Held<Skill> skill = entry.Get();
    skill->skillPowerRate = 0;

    m_pPreareSkil = entry;
    EOutcome outcome = EOutcome::Dropped; // also if its use throws
    log::Guard(Type().name, [&] { outcome = TrySkill(*skill); });
    m_pPreareSkil = nullptr;

    // Not by its index: the use may have queued another skill in front of it.
    if (bRemoveList && outcome != EOutcome::Deferred) std::erase(vCommandList, entry);
    return outcome == EOutcome::Performed;
}

// Sets the priority that the next attack must exceed. Returns false outside the running attack's cancel window.
static bool CanCancelAttack(const Actor& owner, int& priority) {
    const ActionState* running = owner.IsAttacking() ? owner.GetCurrentActionState() : nullptr;
    if (!running) return true;

    const ActionStateCore& core = *running->GetCore();
    priority = core.cancle_priority;
    // With a window from 0.2 to 0.5, a run at 0.3 may be cut and one at 0.6 may not. An attack
    // without a window can be cut at once.
    return !core.HasCancleWindow() ||
        (running->GetDelta() >= core.cancle_begin && running->GetDelta() <= core.cancle_end);
}

// Returns the attack state for the owner's ground type. Otherwise `mustWait` tells whether the tag has a state that
// may become available.
static ActionState* FindAttackState(const Actor& owner, uint32_t tag, int priority, bool& mustWait) {
    const ActionStateGraph* graph = owner.GetActionStateGraph();
    if (tag == 0 || !graph) return nullptr;

    EActionStateType type = EActionStateType::AttackGround, otherType = EActionStateType::AttackAir;
    if (owner.GetGroundType() == EActorGroundType::Air) std::swap(type, otherType);
    if (ActionState* state = graph->GetTypeActionTagPriority(type, tag, priority, mustWait)) return state;

    bool hasOther = false;
    const ActionState* other = graph->GetTypeActionTagPriority(otherType, tag, priority, hasOther);
    // A state for the other ground type is worth waiting for, as the owner may land or take off.
    mustWait = mustWait || hasOther || other;
    return nullptr;
}

// Another skill may have spent what this one costs since it was queued.
bool SkillInformation::CanStillPay(const Skill& skill) const {
    // InnerCheckSkill lets these two triggers through without costs, so the second check here must
    // not drop them.
    constexpr uint32_t CostFree =
        TriggerMask(ESkillTriggerType::FollowToDead) | TriggerMask(ESkillTriggerType::HasEnemyInFollower);
    const bool isChecked = skill.skillData && !skill.isForced && !(skill.nTriggerBit & CostFree);
    return !isChecked || !m_pActor || SkillCosts::CanPay(*m_pActor, skill);
}

SkillInformation::EOutcome SkillInformation::TrySkill(Skill& skill) {
    if (!CanStillPay(skill)) return EOutcome::Dropped;
    if (DoPrepareSkill(&skill) <= DropSkill || !m_pActor) return EOutcome::Dropped;

    const Actor& owner = *m_pActor;
    const bool isSuper = skill.skillType == ESkillType::SuperSkill || m_bOwnerDies;
    int priority = -1;
    if (!isSuper && !CanCancelAttack(owner, priority)) return EOutcome::Deferred;

    if (owner.IsGrabing() && !m_bOwnerDies) {
        m_pActor->Ungrab();
        return EOutcome::Deferred;
    }

    bool mustWait = false;
    ActionState* state = FindAttackState(owner, skill.Tag, priority, mustWait);
    if (state && (isSuper || owner.CanDoAttackAction(state))) return PerformInState(skill, *state);
    // Nothing to wait for, as with a Tag of 0: the skill takes effect without starting a state.
    return mustWait ? EOutcome::Deferred : PerformAtOnce(skill, state);
}

SkillInformation::EOutcome SkillInformation::PerformInState(Skill& skill, ActionState& attack) {
    const Ref<ActionState> state = &attack;
    const bool coolsByEvent = HasCDRecordEvent(&attack);
    const bool isBeside = attack.IsActionOverride() || attack.IsDummy(); // a run goes on below it

    const int verdict = OnSkillActionBefore(&skill, &attack);
    if (verdict <= DeferSkill) return EOutcome::Deferred;
    if (verdict == DropSkill || !m_pActor || skill.IsRetired()) return EOutcome::Dropped;

    Actor& owner = *m_pActor;
    skill.skillPowerRate = 0;
    // Must be set before the state starts, as its event may start the cooldown during that call;
    // the costs are paid below.
    skill.isPaid = coolsByEvent;
    if (!isBeside) {
        owner.Push({}); // its walk waits for the end of the skill
        owner.ResetMomentum(false);
    }
    SetCurrentSkill(&skill);
    if (owner.StartActionState(state.Get(), 0, 1, false, false, true, 0, &skill))
        OnSkillActionAfter(&skill, state.Get());

    if (!coolsByEvent) SetUsedCD(&skill);
    else if (m_pActor) SkillCosts::Pay(*m_pActor, skill);
    SetTrigger(&skill);
    m_pCurrentState = state;
    CountUse(skill);
    return EOutcome::Performed;
}

SkillInformation::EOutcome SkillInformation::PerformAtOnce(Skill& skill, ActionState* state) {
    if (OnSkillActionBefore(&skill, state) <= DeferSkill || skill.IsRetired()) return EOutcome::Dropped;

    // No event will start the cooldown here, so a flag left by an earlier use must not let
    // SetUsedCD skip the costs.
    skill.isPaid = false;
    SetUsedCD(&skill);
    SetTrigger(&skill);
    if (!skill.IsRetired()) SetCurrentSkill(&skill);
    m_pCurrentState = nullptr;
    CountUse(skill);
    return EOutcome::Performed;
}

void SkillInformation::CountUse(Skill& skill) {
    if (skill.triggerTimes <= 0) return;
    // A count of 2 goes to 1, then 0 removes the skill. Without triggerTimesClear it stays with 0,
    // which the readiness check refuses; a negative count is never lowered.
    if (--skill.triggerTimes == 0 && skill.triggerTimesClear && !skill.IsRetired()) RemoveSkill(skill.nGuid);
}

bool SkillInformation::HasCDRecordEvent(const ActionState* pState) {
    return pState && std::ranges::any_of(pState->GetActiveEvents(), [](const ActionEvent* event) {
        const auto* cooldown = As<SkillCDEventParameter>(event->m_pCore);
        return cooldown && cooldown->ctlType == SkillCDEventParameter::ECtlType::Record;
    });
}

void SkillInformation::SetUsedCD(Skill* skill) {
    const Held<Skill> held = skill;
    if (!skill || !m_pActor) return;

    // max_cd keeps the full length, by which GetCDRate divides what is left of runingCD.
    skill->max_cd = skill->runingCD = SkillCosts::CooldownOf(*m_pActor, *skill);
    skill->trigger_cd = skill->trigger_config_cd;
    // The exchange uses up isPaid, so it excuses a single call.
    if (!std::exchange(skill->isPaid, false)) SkillCosts::Pay(*m_pActor, *skill);
}

void SkillInformation::SetTrigger(Skill* skill) {
    if (!skill || !m_pActor) return;
    // Grants the SP gain of the use; no trigger is changed.
    m_pActor->GetActorParameter()->AppendSP(SkillCosts::SpGainOf(*m_pActor, *skill), true, Variable1());
}

}
