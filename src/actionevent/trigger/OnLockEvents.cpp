/*
 * Switches the logic and touch locks of the game, and searches targets to lock, to pair with the
 * actor for a time, or to give element flags. The three searching handlers share ForEachFound,
 * which asks the framework's lock searcher and then visits a copy of the result. The two that lock
 * targets first pass CanLockTargets, while the element handler needs no more than a framework and
 * a trigger node.
 */
#include "actionevent/BuffEvents.h"
#include "actionevent/EffectEvents.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "engine/base/ForEachCopy.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/GlobalSkillInfomation.h"
#include "skill/LockSearcher.h"

// The handlers of AEventSystemTrigger that lock the game, and those that search targets.

namespace morvane {

// Runs the search that a record describes, and calls `visit` for each node found.
template<class Record, class Visit>
static void ForEachFound(
    AFrameworkModule& game, AWorldNode& caller, const Record& param, uint32_t filters, Visit visit) {
    LockSearcher::Nodes* found = game.lockSearcher()->LockHitTarget(&caller, nullptr, param.LockType,
        param.fLockDistance, {param.ConditionType, param.ConditionParam, param.nLockRode}, param.nMaxLockCount,
        param.bLockHeight, param.minLockHeight, param.maxLockHeight, filters);
    if (!found) return;

    // The result is the framework's shared list, which a visit may use too.
    ForEachCopy(*found, [&](AWorldNode* node) { visit(*node); });
    // Emptied after the visits, so that nodes found here do not stay behind in the shared list.
    found->clear();
}

void AEventSystemTrigger::OnLockEvent(const LockEventParameter& param) {
    AFrameworkModule* game = GetBattleFramework();
    if (!game) return;

    // The bits are tested separately, so one event may switch both locks, both to the same state.
    if (param.nLockBit & LockEventParameter::LogicBit) game->LogicLock(param.bApplay);
    if (param.nLockBit & LockEventParameter::TouchBit) game->TouchLock(param.bApplay);
}

bool AEventSystemTrigger::CanLockTargets(int maxCount) const {
    // The callers dereference the framework and the trigger actor on the strength of this check.
    // Zero is the only count it refuses.
    return maxCount != 0 && GetBattleFramework() && TriggerActorActionState && GetTriggerAgent();
}

void AEventSystemTrigger::OnLockHitTarget(const LockHitTargetEventParameter& param) {
    if (!CanLockTargets(param.nMaxLockCount)) return;
    Actor& self = *GetTriggerActor();

    // The locks of the action parameter are cleared if there is one, otherwise those of the agent.
    // This comes before the search, so the old targets are gone even if nothing new is found.
    if (param.bOverride && TriggerActorActionStateParam) TriggerActorActionStateParam->ClearLockTargets();
    else if (param.bOverride) GetTriggerAgent()->ClearLockTargets();

    ForEachFound(*GetBattleFramework(), self, param, param.lockFilters, [&](AWorldNode& node) {
        if (&node != &self) AddLockTarget(&node, false);
    });
}

void AEventSystemTrigger::OnTimerLockHitTarget(const TimerLockHitTargetEventParameter& param) {
    if (!CanLockTargets(param.nMaxLockCount)) return;
    Actor& self = *GetTriggerActor();

    // For lock type None, a target that is already locked takes precedence over the search. If
    // there is none, the first node found becomes the partner.
    AWorldNode* partner = param.LockType == ELockHitType::None ? GetFirstLockTarget() : nullptr;
    ForEachFound(*GetBattleFramework(), self, param, param.lockFilters, [&](AWorldNode& node) {
        if (!partner) partner = &node;
    });
    if (!partner) return;

    // The duration is scaled by 0.001, so a keepDuration of 1500 is passed as 1.5.
    GlobalSkillInfomation::AddTimerLockTarget(GetFramework(), &self, partner, param.lockFlags,
        static_cast<float>(param.keepDuration) * 0.001f,
        ParticleParam{param.particle, param.bindSlot, param.offset, param.rotateOffset});
}

void AEventSystemTrigger::OnChangeTargetElement(const ChangeTargetElementEventParameter& param) {
    AFrameworkModule* game = GetBattleFramework();
    AWorldNode* self = GetTriggerNode();
    if (!game || !self) return;

    if (param.LockType == ELockHitType::Self) return self->SetElementFlags(param.elementFlags);
    ForEachFound(*game, *self, param, 0, [&](AWorldNode& node) { node.SetElementFlags(param.elementFlags); });
}

}
