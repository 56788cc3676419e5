/*
 * Listens to a battle from several sides at once, and prints what it hears. The campaign's opening
 * and closing frame each battle, and the flags, start time and lists below hold the state of the
 * one between them. The virtual methods are entry points for the callbacks; the private ones word
 * the lines and print them.
 */
#pragma once

#include "agenttree/AgentTreeManager.h"
#include "battle/campaign/Campaign.h"
#include "battle/rules/stats/BattleStats.h"

#include <set>

namespace morvane {

// Prints the course of the Campaign's battles. It only listens: a battle goes the same way without it.
class Story : public AModule,
              public IBattleWorldCallback,
              public IBattleStatsCallback,
              public IWorldNodeCallback,
              public IBuffCallback,
              public ISkillCallback,
              public AT::AgentTreeDoActionCallback {
    TYPE(Story, AModule)
public:
    bool isBrief = false; // leaves the details out, and prints no line twice in a battle

    void Awake() override;
    void OnDestroy() override;

    bool OnBattleWorldCallback(BattleWorld* pWorld, EBattleWorldCallbackType type, const UserData& takeData) override;
    void OnBattleGlobalTimedown(BattleStats* stats, int millSecond, bool inited) override;
    void OnBattleStatsChange(BattleStats* stats, EDungonPassBit type, AWorldNode* node, const UserData& data) override;
    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;

    // Agrees to any buff, since a listener must not influence which ones are added.
    bool OnCheckAddBuff(Actor*, int) override { return true; }
    void OnBeginBuff(Actor* pActor, BufferState* buff) override;
    void OnEndBuff(Actor*, BufferState*) override {}

    void OnSkillActionState(Actor* pActor, Skill* skill, ActionState* state, bool bBegin) override;
    void OnSkillInterruptState(Actor*, Skill*, ActionState*, bool) override {}
    void OnSkillAddAndRemove(Actor*, Skill*, bool) override {}

    bool OnAction(
        AT::AgentTreeTask* pTask, AT::ActionNode* pNode, int nFuncId) override; // runs Narrator.asset's actions

private:
    // Copied when an actor joins, so it does not depend on the actor later. The closing output
    // sorts by group and id, and brief totals use group 0 alone.
    struct Fighter {
        int id;
        uint8_t group;
        std::string name;
    };

    CombatGame& Game() const;
    void Tell(const std::string& text);
    void TellDetail(const std::string& text);
    std::string NameOf(const AWorldNode& node) const;
    std::string Describe(const PlayerCommand& command) const;

    void OnOpened(const Replay& replay);
    void TellOfFight();
    void TellOfResult();
    void OnClosing();
    void PrintTable() const;
    void PrintTeamTotals() const;

    // While m_bOpen is false, Tell prints nothing and new actors are ignored. m_bDuel adds the
    // sides to the names and selects the wording of the result.
    bool m_bOpen = false, m_bDuel = false;
    // The game's run time at the opening, in milliseconds.
    int64_t m_nStart = 0;
    std::vector<Fighter> m_vFighters; // the dead leave the world, but their statistics stay
    // Lines already printed in this battle; it stays empty unless isBrief is set.
    std::set<std::string> m_vTold;
    // Set from opening to closing, and null if the asset did not load.
    Ref<AT::AgentTree> m_pNarrator;
};

}
