/*
 * Answers the callbacks of damage and of the AI system, mostly from the battle's tables. A hit's
 * damage id leads to a row that is attached to the hit, a row of that type fills the frame damage,
 * and buffs are rolled one by one. For AI graphs it hands a node to the handler of its type, and
 * it builds events from text that a later callback fires. Awake must have registered it with the
 * AI system for the graph callbacks to arrive.
 */
#include "battle/Rules.h"

#include "actionevent/BaseEventParameter.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/Actor.h"
#include "ai/AIData.h"
#include "ai/AISystem.h"
#include "ai/AIUtil.h"
#include "ai/battle/AICmdArgvHandler.h"
#include "ai/battle/AIExcuderHandler.h"
#include "battle/actors/Prop.h"
#include "battle/BattleFramework.h"
#include "battle/combat/BattleStatus.h"
#include "battle/rules/BattleKits.h"
#include "core/Variables.h"
#include "engine/base/FindIn.h"

namespace morvane {

REGISTER(Rules)

void Rules::Awake() { GetFramework()->aiSystem()->Register(this); }

// ---- Damage

bool Rules::OnBatleFrameCollision(AWorldNode* trigger, AWorldNode*, CollisonParam& param) {
    // Only a prop as the trigger is handled here. Its gold travels in the integer member of the
    // variable, so the reader must take it from there.
    const auto* prop = As<Prop>(trigger);
    if (!prop) return false;

    Variable1 gold;
    gold.intVal = prop->Row().gold;
    param.extarnVar = gold;
    return true;
}

// A hit has the damage id of its attack frame or projectile, or else that of its skill.
bool Rules::OnBattleDoActorDamageCheck(ActorAttackData& attackData) {
    // An unknown id leaves the hit's data as it was and returns false.
    const DamageRow* row = FindIn(GetFramework<BattleFramework>()->tables.damages, attackData.damage_id);
    if (row) attackData.skill_damage_data = row;
    return row != nullptr;
}

bool Rules::OnBattleFillFrameDamage(BattleFrameDamage& damageParam, const IContextData* pData, ActorAttackData&) {
    // The context data may be of another type or null. The cast then gives null, and nothing is
    // filled.
    const auto* row = dynamic_cast<const DamageRow*>(pData);
    if (row) row->Fill(damageParam);
    return row != nullptr;
}

bool Rules::OnBattleApplayDamageBuff(Actor* pAttacker, Actor* pTarget, std::span<const uint32_t> buffs,
    std::span<const uint32_t> buffProbability, uint32_t buffLevel, int fAdjustRate) {
    const auto* status = BattleKits::GetBattleLogic<BattleStatus>(GetFramework<AFramework>());
    // Buffs and probabilities are paired by index, up to the end of the shorter list: three buffs
    // with two probabilities give two rolls.
    for (size_t i = 0; i < std::min(buffs.size(), buffProbability.size()); ++i) {
        int chance = WrapAdd(static_cast<int>(buffProbability[i]), fAdjustRate);
        const BuffRow* row = FindIn(GetFramework<BattleFramework>()->tables.buffs, buffs[i]);
        // A probability of 3000, an fAdjustRate of 500 and an added 1000 make a chance of 4500.
        // Without a status, an attacker or a row, the last part is left out, but the buff is still
        // rolled.
        if (status && pAttacker && row) // what AI graphs have added
            chance += status->GetBuffTriggerProbability(
                pAttacker->GetInstanceID(), row->buffType, static_cast<int>(row->group));
        // Each buff has its own roll, so one call may begin several buffs or none.
        if (GetFramework()->CheckerRandom(chance, 0, CommonUtility::WAN_VALUE))
            pTarget->BeginBuffer(buffs[i], buffLevel, pAttacker, nullptr);
    }
    return true;
}

// ---- AI graphs

bool Rules::OnExcudeAINode(AAIProcesser* pAgent, AIBase* pNode) {
    auto* game = GetFramework<AFramework>();
    // The first type that matches decides, and the later ones are not tried.
    if (auto* command = pNode->As<AIExcude>()) return AIExcuderHandler::OnExcude(game, pAgent, command);
    if (auto* trigger = pNode->As<AINode>()) return AINodeExcude::OnExcude(game, pAgent, trigger);
    if (auto* timer = pNode->As<AITimer>()) return AITimerExcude::OnExcude(game, pAgent, timer);
    return pNode->As<AITask>(); // a due task runs only if it is confirmed
}

int Rules::OnGetAITypeArgvCount(int type, bool bMustReq) { return AIUtil::GetTypeArgvCount(type, bMustReq); }

using SharedEvent = std::shared_ptr<BaseEventParameter>;

UserData Rules::OnBuildEvent(const std::string& strEvent) {
    // Stored as a shared pointer, which keeps the event alive inside the user data.
    // OnTriggerAIEvent must ask for this same type to get it back.
    if (const SharedEvent event = BaseEventParameter::NewEvent(nullptr, strEvent)) return event;
    return {};
}

// The event starts where the agent's actor stands. The framework's OnTriggerEvent would have it start at the team.
bool Rules::OnTriggerAIEvent(AAIProcesser*, IUserData* pTrigger, const UserData& pEvent, int) {
    const SharedEvent event = pEvent.GetOr<SharedEvent>();
    if (!event) return false;

    AEventSystemTrigger& trigger = *GetFramework<AFramework>()->eventSystem();
    trigger.Begin();
    trigger.ATuserData(pTrigger);
    // The roll decides only whether the event fires. Begin and End stay paired either way, and a
    // missed roll still returns true, unlike a missing event.
    if (GetFramework()->CheckerRandom(event->triggerRate)) trigger.OnTriggerEvent(event.get());
    trigger.End();
    return true;
}

}
