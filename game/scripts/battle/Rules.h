#pragma once

#include "ai/AISystemCallback.h"
#include "battle/combat/DamageParams.h"
#include "framework/module/AModule.h"

namespace morvane {

// The sample's side of damage and of AI graphs. It finds each hit's row in the table of damages, rolls the buffs that
// the row gives, and pays out a prop's gold. It passes the graphs' commands and queries on to the battle.
class Rules : public AModule, public IBattleDamagerCallback, public AISystemCallback {
    TYPE(Rules, AModule)
public:
    void Awake() override;
    void OnDestroy() override {}

    bool OnBatleFrameCollision(AWorldNode* trigger, AWorldNode* target, CollisonParam& param) override;
    bool OnBattleDoActorDamageCheck(ActorAttackData& attackData) override;
    bool OnBattleFillFrameDamage(
        BattleFrameDamage& damageParam, const IContextData* pData, ActorAttackData& attackData) override;
    bool OnBattleApplayDamageBuff(Actor* pAttacker, Actor* pTarget, std::span<const uint32_t> buffs,
        std::span<const uint32_t> buffProbability, uint32_t buffLevel, int fAdjustRate) override;

    bool OnExcudeAINode(AAIProcesser* pAgent, AIBase* pNode) override;
    void OnExcudeAINodeEnd(AAIProcesser*, AIBase*) override {}
    void OnAIAgentActived(AIAgent*, bool) override {}
    int OnGetAITypeArgvCount(int type, bool bMustReq) override;
    // An event node's text is the command string of an action event, which is fired for the agent's actor.
    UserData OnBuildEvent(const std::string& strEvent) override;
    bool OnTriggerAIEvent(AAIProcesser* pNode, IUserData* pTrigger, const UserData& pEvent, int triggerGUID) override;
};

}
