/*
 * Turns the callbacks of a running battle into lines of text with the time since its start.
 * OnOpened resets the state and subscribes to the new battle; from then on the callbacks build
 * sentences and pass them to Tell or TellDetail, which decide if they are printed. Actors are
 * subscribed to one by one as they are created. OnClosing prints the last line, shuts Tell off,
 * and then writes the damage and the hash directly.
 */
#include "battle/campaign/Story.h"

#include "agenttree/AgentTreeData.h"
#include "battle/actors/Fighter.h"
#include "battle/combat/DamageParams.h"
#include "battle/CombatGame.h"
#include "battle/rules/level/BattleRegions.h"
#include "core/Variables.h"
#include "engine/base/FindIn.h"
#include "Loading.h"
#include "skill/buff/BufferState.h"
#include "skill/SkillInformation.h"

#include <algorithm>
#include <cstdio>

namespace morvane {

REGISTER(Story)

CombatGame& Story::Game() const { return *GetFramework<CombatGame>(); }

void Story::Awake() {
    Campaign& campaign = *Game().RegisterModule<Campaign>();
    campaign.opened.Add(this, &Story::OnOpened);
    campaign.closing.Add(this, &Story::OnClosing);
    AT::AgentTreeManager::getInstance().Register(this);

    // The relay is used without a check, so it must be among the game's modules by the time this
    // runs.
    Relay& relay = *Game().Get<Relay>();
    relay.sent.Add(this, [this](const PlayerCommand& command) { TellDetail(Describe(command) + ": sent"); });
    relay.executed.Add(this, [this](const PlayerCommand& command, bool isTaken) {
        Tell(Describe(command) + (isTaken ? ": executed" : ": refused"));
    });
}

void Story::OnDestroy() {
    // The tree is still held here if the story ends in the middle of a battle; otherwise OnClosing
    // has already let go of it.
    AT::AgentTreeManager::getInstance().UnloadAT(m_pNarrator.Get());
    AT::AgentTreeManager::getInstance().UnRegister(this);
}

// ---- Printing

void Story::Tell(const std::string& text) {
    // The text is put into the set only in brief mode, where a failed insertion means that the
    // line has been printed before. The time is not part of the comparison, so the same event ten
    // seconds later is still a repeat.
    if (!m_bOpen || (isBrief && !m_vTold.insert(text).second)) return;
    // The run time is in milliseconds: 12340 after the opening prints as 12.3 s.
    std::printf("%5.1f s  %s\n", static_cast<double>(Game().GetRunTime() - m_nStart) / 1000, text.c_str());
}

void Story::TellDetail(const std::string& text) {
    if (!isBrief) Tell(text);
}

std::string Story::NameOf(const AWorldNode& node) const {
    const auto* actor = As<Actor>(&node);
    // Only a duel needs the sides, as both teams may field a hero of the same name. Every group
    // but 0 is Red there.
    const std::string side = !m_bDuel ? "" : node.GetAttackGroup() == 0 ? "Blue " : "Red ";
    return actor ? side + actor->GetActorParameter()->GetName() : "something";
}

std::string Story::Describe(const PlayerCommand& command) const {
    if (command.skill == PlayerCommand::Steer)
        return "player " + std::to_string(command.player) + " steers to lane " + std::to_string(command.lane);

    // A command may carry an id that the table lacks; it is still printed, since the relay reports
    // refused commands too.
    const SkillRow* skill = FindIn(Game().tables.skills, static_cast<uint32_t>(command.skill));
    return "player " + std::to_string(command.player) + " commands " + (skill ? skill->name : "an unknown skill");
}

// ---- The battle

void Story::OnOpened(const Replay& replay) {
    m_bOpen = true;
    m_bDuel = replay.isDuel;
    // Times count from here, and the cleared set lets brief mode print a line again that an
    // earlier battle has used.
    m_nStart = Game().GetRunTime();
    m_vFighters.clear();
    m_vTold.clear();
    Game().Battle().RegisterCallback(this);
    Game().Battle().GetLogic<BattleStats>()->Register(this);

    // Without this asset the battle is still told, except for the lines that come through
    // OnAction.
    if (auto* tree = LoadNow<AT::AAgentTreeData>("Assets/Datas/Config/Narrator.asset", true))
        m_pNarrator = AT::AgentTreeManager::getInstance().LoadAT(tree);

    // The title goes out without a time, past Tell. The replay must belong to the campaign's plan,
    // as the result of Find is not checked.
    std::printf("\n%s\n", Game().Get<Campaign>()->plan.Find(replay)->title.c_str());
}

bool Story::OnBattleWorldCallback(BattleWorld* pWorld, EBattleWorldCallbackType type, const UserData& takeData) {
    using enum EBattleWorldCallbackType;
    // The name is made while the node is at hand. The instance id is the key by which the closing
    // tables look up the statistics.
    if (const auto* node = type == AddActor ? takeData.As<AWorldNode>() : nullptr)
        m_vFighters.push_back({node->GetInstanceID(), node->GetAttackGroup(), NameOf(*node)});

    if (type == StartBattle) TellDetail(m_bDuel ? "the teams run at each other" : "the team sets out");
    if (type == ActiveBattle) TellOfFight();
    if (type == EndRegion)
        TellDetail("wave " + std::to_string(pWorld->GetLogic<BattleRegions>()->GetCurWave()) + " is beaten; " +
            std::to_string(pWorld->GetLogic<BattleStats>()->GetGold()) + " gold so far");
    if (type == VictoryBattle || type == DefeatedBattle) TellOfResult();
    return false;
}

void Story::TellOfFight() {
    if (m_bDuel) return Tell("they meet");

    const BattleRegions& regions = *Game().Battle().GetLogic<BattleRegions>();
    std::string names;
    // References to actors that are gone are skipped, so the line names only those still there, as
    // in "wave 2: A, B".
    for (const Ref<AWorldNode>& node : regions.GetNodes())
        if (node) names += (names.empty() ? "" : ", ") + NameOf(*node);
    Tell("wave " + std::to_string(regions.GetCurWave()) + ": " + names);
}

void Story::TellOfResult() {
    const BattleStats& stats = *Game().Battle().GetLogic<BattleStats>();
    // A draw also gets here through the victory or defeat callback, so the status has to tell them
    // apart.
    const EBattleResultStatus status = Game().Battle().GetStatus();
    const bool isWon = status == EBattleResultStatus::Victory;

    // The draw must be tested first: it is not a victory, and a drawn duel would otherwise be
    // printed as a win for Red.
    if (status == EBattleResultStatus::Deuce) Tell("time is up: a draw");
    else if (m_bDuel) Tell(isWon ? "Blue wins" : "Red wins");
    else Tell((isWon ? "victory: " : "defeat: ") + std::to_string(stats.GetKillMonsterCount()) + " kills");
}

void Story::OnClosing() {
    const BattleStats& stats = *Game().Battle().GetLogic<BattleStats>();
    // This has to come before m_bOpen is cleared, or Tell would drop it. A battle that is closed
    // before its end gets no such line.
    if (!m_bDuel && Game().Battle().IsOvered())
        Tell("the team brings home " + std::to_string(stats.GetGold()) + " gold");
    m_bOpen = false;
    // The member is emptied in the same step, so that OnDestroy does not unload this tree a second
    // time.
    AT::AgentTreeManager::getInstance().UnloadAT(std::exchange(m_pNarrator, nullptr).Get());

    // Group 0 comes first, and ids ascend within a group: ids 7 and 3 of group 0 and 5 of group 1
    // end up as 3, 7, 5.
    std::ranges::sort(m_vFighters, {}, [](const Fighter& fighter) { return std::pair(fighter.group, fighter.id); });
    if (isBrief) PrintTeamTotals();
    else PrintTable();
    std::printf("         hash %s\n", Game().Get<Campaign>()->Record().hash.c_str());
}

void Story::PrintTable() const {
    const BattleStats& stats = *Game().Battle().GetLogic<BattleStats>();
    // The header has the same column widths as the rows below; change them together. Fighters
    // without a record get no row.
    std::printf("\n         %-12s %6s %6s\n", "", "dealt", "taken");
    for (const Fighter& fighter : m_vFighters)
        if (const ActorStatData* record = stats.GetStatData(fighter.id))
            std::printf("         %-12s %6d %6d\n", fighter.name.c_str(), record->battleDetial.AttackerDamage,
                record->battleDetial.HurtDamage);
}

// Prints the damage of the local player's side in one line.
void Story::PrintTeamTotals() const {
    const BattleStats& stats = *Game().Battle().GetLogic<BattleStats>();
    std::string line;
    // The other group is given a null record, and so is skipped like a fighter without statistics.
    // Each entry reads as name, dealt/taken.
    for (const Fighter& fighter : m_vFighters)
        if (const ActorStatData* record = fighter.group == 0 ? stats.GetStatData(fighter.id) : nullptr)
            line += (line.empty() ? "" : ", ") + fighter.name + " " +
                std::to_string(record->battleDetial.AttackerDamage) + "/" +
                std::to_string(record->battleDetial.HurtDamage);
    std::printf("         damage dealt/taken: %s\n", line.c_str());
}

void Story::OnBattleGlobalTimedown(BattleStats*, int millSecond, bool inited) {
    // Calls without `inited` print nothing. The division drops the rest: 90500 ms is told as 90 s.
    if (inited) TellDetail("they have " + std::to_string(millSecond / 1000) + " s");
}

void Story::OnBattleStatsChange(BattleStats* stats, EDungonPassBit type, AWorldNode* node, const UserData&) {
    if (type == EDungonPassBit::Gold && node)
        TellDetail(NameOf(*node) + " finds gold, and the team has " + std::to_string(stats->GetGold()));
}

// ---- The actors

void Story::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData&) {
    // Actors created while no battle is open are not subscribed to, and would have no lines for
    // skills and buffs. OnOpened must therefore run before the actors are created.
    const auto* actor = m_bOpen ? As<Actor>(pNode) : nullptr;
    if (!actor) return;

    if (status == EWorldNodeStatus::Create && actor->GetSkill()) actor->GetSkill()->RegisterCallback(this);
    if (status != EWorldNodeStatus::Killed) return;

    // Brief mode reports only the losses of players and mechs; the full text has those of monsters
    // as well.
    const bool isTeamMember = actor->GetActorType() == EActorType::Player || actor->GetActorType() == EActorType::Mecha;
    if (isTeamMember || !isBrief) Tell(NameOf(*actor) + " falls");
}

void Story::OnBeginBuff(Actor* pActor, BufferState* buff) {
    // The data need not be a BuffRow, hence the checked cast. Of the rows, only those marked as
    // told are printed.
    const auto* row = dynamic_cast<const BuffRow*>(buff->data);
    if (!row || !row->isTold) return;

    const AWorldNode* giver = buff->FindGiver(*pActor);
    const bool isGiven = giver && giver != pActor;
    // Brief mode leaves out what one actor gives another, and keeps buffs that an actor gives
    // itself or that have no known giver.
    if (!isGiven || !isBrief) Tell(NameOf(*pActor) + " gets " + row->name + (isGiven ? " from " + NameOf(*giver) : ""));
}

void Story::OnSkillActionState(Actor* pActor, Skill* skill, ActionState*, bool bBegin) {
    // The end of an action and the plain attacks are passed over. The cast below relies on the
    // skill's data being a SkillRow.
    if (!bBegin || !skill || skill->skillType == ESkillType::Attack) return;

    // A hero's skill has already been printed as a command.
    if (pActor->GetActorType() == EActorType::Monster || !isBrief)
        Tell(NameOf(*pActor) + " uses " + static_cast<const SkillRow*>(skill->skillData)->name);
}

// The narrator's tree is notified of each hit and of each collision with an element, and passes it on with its own
// words.
bool Story::OnAction(AT::AgentTreeTask* pTask, AT::ActionNode* pNode, int) {
    // The nodes in Narrator.asset must carry these numbers as their action type; the two sides
    // have to change together.
    constexpr int TellOfHit = 9101, TellOfElement = 9102;
    if (pNode->actionType != TellOfHit && pNode->actionType != TellOfElement) return false;

    // The first input of the node is the text, the second the object it is about. If either is
    // absent, the action is reported as not handled.
    const auto* words = AT::VariableAs<AT::VariableString>(pNode->GetInVariableByIndex(0, pTask));
    const auto* subject = AT::VariableAs<AT::VariableUser>(pNode->GetInVariableByIndex(1, pTask));
    if (!words || !words->mValue || !subject) return false;

    const auto* hit = subject->mValue.Get<BattleDamage>();
    // An element needs only the text. A hit is told only if it is critical and both of its actors
    // are known.
    if (pNode->actionType == TellOfElement) Tell(*words->mValue);
    else if (hit && hit->bCril && hit->pAttacker && hit->pActor) {
        // What an actor has caught from the ground, as the swamp's poison, hits it in its own name.
        const auto* row = FindIn(Game().tables.damages, static_cast<uint32_t>(hit->damage_id));
        // If attacker and victim are the same and the damage has a row, the row's name stands in
        // for the attacker. Without a row the actor is named twice.
        const std::string attacker = hit->pAttacker == hit->pActor && row ? row->name : NameOf(*hit->pAttacker);
        TellDetail(attacker + *words->mValue + NameOf(*hit->pActor) + ": " + std::to_string(hit->finalValue));
    }
    // A hit that is not critical prints nothing, but still counts as handled.
    return true;
}

}
