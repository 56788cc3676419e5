/*
 * Turns a table of events into functions that raise them. AI_RAISERS expands each row into two
 * static functions: one reaches the agents of a trigger object through AISystem::OnAI, the other a
 * single agent through AIAgent::DoAI. Both let Pack turn their arguments into an array of int,
 * whose size comes from the names in the row, so a call with too few or too many arguments does
 * not compile. The class has no state. AIUtil keeps its counts in a table of its own, so a new
 * event, or a new integer of one, has to be entered in both.
 */
#pragma once

#include "ai/AISystem.h"
#include "ai/AIUtil.h"

#include <algorithm>
#include <array>

// The AI events: the id of each, its raiser for all agents, its raiser for one agent, and its integers. Authored graphs
// read the integers by position, so their order is fixed.
// clang-format off

// The system raises these. All agents receive them, except for:
//
//     51, 301         the agent of the actor that begins to fight, or an attack
//     111, 310        the agent of the actor that is watched, or hit
//     312, 314, 317   the agent of the attacker
#define AI_SYSTEM_EVENTS(EVENT) \
    EVENT(1, OnAIVariableChange, DoAIVariableChangeAI, AIID, varGuid, value) \
    EVENT(50, OnActorTypeCount, DoActorTypeCountAI, actorType, curCount) \
    EVENT(51, OnBattleStart, DoBattleStartAI, battleType) \
    EVENT(52, OnOnActorKilled, DoOnActorKilledAI, actorID, configID, attackGroup, carrer) \
    EVENT(53, OnOnActorWillKilled, DoOnActorWillKilledAI, actorID, configID, attackGroup, carrer, attackerID, \
        attackerConfig) \
    EVENT(57, OnBattleOver, DoBattleOverAI, battleType, result) \
    EVENT(58, OnBattleStats, DoBattleStatsAI, statType, value, totalValue, triggerId) \
    EVENT(111, OnAttrStaterTrigger, DoAttrStaterTriggerAI, isExpect, attrType, statType, expectValue, statValue) \
    EVENT(112, OnGlobalAttrStaterTrigger, DoGlobalAttrStaterTriggerAI, targetID, isExpect, attrType, statType, \
        expectValue, statValue) \
    EVENT(201, OnProjectileCount, DoProjectileCountAI, id, curCount) \
    EVENT(301, OnSkillDo, DoSkillDoAI, skillid, tag, skillType) \
    EVENT(310, OnDamageBalance, DoDamageBalanceAI, attackActorID, attackConfigID, eAttackType, skillid, tag, \
        targetActorID, targetConfigID, eTargetType, targetBodyId, damageType, damage, atkElement, tarElement, \
        atkAttackGroup, tarAttackGroup) \
    EVENT(311, OnProduceDamage, DoProduceDamageAI, attackActorID, attackConfigID, eAttackType, skillid, tag, \
        targetActorID, targetConfigID, eTargetType, targetBodyId, damageType, damage, atkElement, tarElement, \
        isBlock, isHited, atkAttackGroup, tarAttackGroup, isCril) \
    EVENT(312, OnPrepareDamage, DoPrepareDamageAI, attackActorID, attackConfigID, eAttackType, skillid, tag, \
        skillType, targetActorID, targetConfigID, eTargetType, targetBodyId, damageType, targetHpRate, atkElement, \
        tarElement, atkAttackGroup, tarAttackGroup) \
    EVENT(314, OnCombo, DoComboAI, attackActorID, attackConfigID, eAttackType, skillid, tag, targetActorID, \
        targetConfigID, eTargetType, targetBodyId, damageType, damage, atkElement, tarElement, atkAttackGroup, \
        tarAttackGroup, Combo) \
    EVENT(317, OnAfterPrepareDamage, DoAfterPrepareDamageAI, attackActorID, attackConfigID, eAttackType, skillid, \
        tag, skillType, targetActorID, targetConfigID, eTargetType, targetBodyId, damageType, targetHpRate, \
        atkElement, tarElement, atkAttackGroup, tarAttackGroup, curDamage) \
    EVENT(318, OnAfterPrepareDamageGlobal, DoAfterPrepareDamageGlobalAI, attackActorID, attackConfigID, eAttackType, \
        skillid, tag, skillType, targetActorID, targetConfigID, eTargetType, targetBodyId, damageType, targetHpRate, \
        atkElement, tarElement, atkAttackGroup, tarAttackGroup, curDamage) \
    EVENT(320, OnGlobalSkillDo, DoGlobalSkillDoAI, targetID, attackGroup, skillid, tag, skillType) \
    EVENT(414, OnNotifyAddBuff, DoNotifyAddBuffAI, triggerId, targetId, buffId, type, state, layer, \
        triggerAttackGroup, targetAttackGroup, groupType, dispelLevel)

// Only the game raises these, if its graphs need them.
#define AI_GAME_EVENTS(EVENT) \
    EVENT(4, OnRode, DoRodeAI, rode, lastRode) \
    EVENT(5, OnCurRode, DoCurRodeAI, rode) \
    EVENT(6, OnActiveAI, DoActiveAIAI, actived) \
    EVENT(7, OnStand, DoStandAI) \
    EVENT(8, OnRun, DoRunAI) \
    EVENT(30, OnAddPart, DoAddPartAI, partId) \
    EVENT(31, OnBrokenPart, DoBrokenPartAI, partId) \
    EVENT(32, OnHasPart, DoHasPartAI, partId, has) \
    EVENT(40, OnCtl, DoCtlAI, type) \
    EVENT(100, OnDropHP, DoDropHPAI, curHp, amountHp, maxHp, curRate, totalDrop, totalAdd, dropRate) \
    EVENT(101, OnAppendHP, DoAppendHPAI, curHp, amountHp, maxHp, curRate, totalDrop, totalAdd, addRate) \
    EVENT(102, OnAttrInfo, DoAttrInfoAI, actorId, attr, curValue, maxValue, rateValue) \
    EVENT(103, OnDropSP, DoDropSPAI, curSp, amountSp, maxSp, curRate, totalDrop, totalAdd, dropRate) \
    EVENT(104, OnAppendSP, DoAppendSPAI, curSp, amountSp, maxSp, curRate, totalDrop, totalAdd, addRate) \
    EVENT(105, OnDropPosture, DoDropPostureAI, curPosture, amountPosture, maxPosture, curRate, totalDrop, totalAdd, \
        dropRate, frenzy) \
    EVENT(106, OnAppendPosture, DoAppendPostureAI, curPosture, amountPosture, maxPosture, curRate, totalDrop, \
        totalAdd, addRate, frenzy) \
    EVENT(108, OnGlobalDropHP, DoGlobalDropHPAI, targetID, curHp, amountHp, maxHp, curRate, totalDrop, totalAdd, \
        dropRate) \
    EVENT(109, OnGlobalAppendHP, DoGlobalAppendHPAI, targetID, curHp, amountHp, maxHp, curRate, totalDrop, totalAdd, \
        addRate) \
    EVENT(110, OnStartAttrStater, DoStartAttrStaterAI, targetID, attrType, expectValue, time, statType) \
    EVENT(200, OnProjectileHit, DoProjectileHitAI, id, attackActorID, attackConfigID, eAttackType, atkElement, \
        targetActorID, targetConfigID, eTargetType, tarElement) \
    EVENT(202, OnLaunchProjectile, DoLaunchProjectileAI, id, ownerActorId, skillId, skillType, actiontType, \
        actionId, actionTag, targetId) \
    EVENT(203, OnEndProjectile, DoEndProjectileAI, id, ownerActorId, skillId, skillType, actiontType, actionId, \
        actionTag, damage, hitCount) \
    EVENT(300, OnSkillInterrupt, DoSkillInterruptAI, skillid, tag) \
    EVENT(321, OnSkillDoEnd, DoSkillDoEndAI, skillid, tag, skillType) \
    EVENT(322, OnGlobalSkillDoEnd, DoGlobalSkillDoEndAI, targetID, attackGroup, skillid, tag, skillType) \
    EVENT(400, OnAddBuff, DoAddBuffAI, buffId, type, state, layer, groupType, dispelLevel) \
    EVENT(401, OnRemoveBuff, DoRemoveBuffAI, buffId, type, state, remainTime, triggerId, triggerAttackGroup) \
    EVENT(415, OnGetBuffGroupType, DoGetBuffGroupTypeAI, actorId, buffId, groupType, EffectType, Layer, dispelLevel) \
    EVENT(416, OnHasBuffGroupType, DoHasBuffGroupTypeAI, actorId, groupType, isHad) \
    EVENT(417, OnStatBuffGroupCnt, DoStatBuffGroupCntAI, actorId, groupType, cnt, cntLayer) \
    EVENT(422, OnStatAllBuffGroupCnt, DoStatAllBuffGroupCntAI, attackGroup, groupType, cnt, cntLayer) \
    EVENT(424, OnGlobalRemoveBuff, DoGlobalRemoveBuffAI, actorID, triggerID, buffId, type, state, remainTime) \
    EVENT(5002, OnAddProjectorDamagePower, DoAddProjectorDamagePowerAI, id, power) \
    EVENT(5003, OnResetStatAttrZero, DoResetStatAttrZeroAI, actorID, attrType, clearType) \
    EVENT(5004, OnAttackSkillPower, DoAttackSkillPowerAI, actorID, tagId, power)

// Applies a macro of the user's choice to every row. The rows follow each other without
// separators, so that macro must bring its own punctuation, and it must accept a row without
// integers, such as 7 or 8. An event may stand in only one of the two lists: a second row with the
// same names would declare the same functions twice and stop the build.
#define AI_EVENTS(EVENT) AI_SYSTEM_EVENTS(EVENT) AI_GAME_EVENTS(EVENT)
// clang-format on

namespace morvane {

// Raises AI events by name. The arguments are integers, truth values or enumerators, as many as the table lists.
//
//     AIWrapper::OnSkillDo(aiSystem, actor, skillId, tag, skillType);   // the actor's agents; all if it is null
//     AIWrapper::DoSkillDoAI(agent, skillId, tag, skillType);           // one agent
//
// The first form returns false without a system, the second without an agent or for an unbound one.
class AIWrapper {
    // Counts the integers of a row from the text of its names, at compile time, because the result
    // is a template argument of Pack. It counts commas and adds one: "actorType, curCount" has one
    // comma and gives 2. The names must therefore be plain words without commas of their own.
    static constexpr size_t CountNames(std::string_view names) {
        // A row without integers yields an empty text, which would count as 1 without this case.
        return names.empty() ? 0 : 1 + std::count(names.begin(), names.end(), ',');
    }

public:
    // Answers from the fixed table of AIUtil and asks no callback, unlike the function of the same
    // name in AISystem.
    static int GetTypeArgvCount(int type, bool bMustReq) { return AIUtil::GetTypeArgvCount(type, bMustReq); }

// Makes the two functions of one row. Since pTrigger has the type IUserData*, a null one still
// selects the overload of OnAI for trigger objects, which then takes all agents; its result is
// true whenever there is a system, whether or not an agent reacted. The parameters are deduced one
// by one, so numbers, truth values and enumerators can be mixed in a call. The array made by Pack
// is a temporary that lives until the call returns: whoever receives the arguments may read them
// during the event but must copy what is needed later.
#define AI_RAISERS(id, ToAll, ToOne, ...)                                                                              \
    static bool ToAll(AISystem* pSystem, IUserData* pTrigger, auto... values) {                                        \
        return pSystem && pSystem->OnAI(pTrigger, id, Pack<CountNames(#__VA_ARGS__)>(values...));                      \
    }                                                                                                                  \
    static bool ToOne(AIAgent* pAI, auto... values) {                                                                  \
        return pAI && pAI->DoAI(id, Pack<CountNames(#__VA_ARGS__)>(values...));                                        \
    }
    // Row 51 becomes OnBattleStart(pSystem, pTrigger, battleType) and DoBattleStartAI(pAI,
    // battleType). AI_RAISERS is needed only for this expansion and is removed after it, while the
    // event lists stay available to including files.
    AI_EVENTS(AI_RAISERS)
#undef AI_RAISERS

private:
    // Count is given by the row and Values come from the call. For OnBattleOver, Count is 2, and
    // the arguments 3 and true become {3, 1}. Only number and kind are checked here: two integers
    // in the wrong order still compile, so callers must keep to the order in the table.
    template<size_t Count, class... Values> static std::array<int, Count> Pack(Values... values) {
        static_assert(sizeof...(Values) == Count, "this event has another number of arguments");
        // Refuses floating-point numbers and pointers, which the cast below would otherwise cut to
        // whole numbers or reject with a less clear message. With no arguments the condition
        // holds.
        static_assert((... && (std::is_integral_v<Values> || std::is_enum_v<Values>)), "events carry integers");
        // The cast is needed for scoped enumerators, which do not convert by themselves, and lets
        // wider integers through, so their values must fit into an int.
        return {static_cast<int>(values)...};
    }
};

}
