/*
 * Carries out four kinds of battle events: variables, position swaps, damage links and move types.
 * A damage link either joins the triggering actor and its neighbours in one BattleLinker group, or
 * gives the locked targets their own stars of LinkerNodes. Both ways take the neighbours from
 * FindTeamAround and, unless bForceLink is set, leave an existing link as it is.
 */
#include "battle/rules/ABattleEventSystemTrigger.h"

#include "actionevent/ActionEventCore.h"
#include "battle/combat/actors/AMonster.h"
#include "battle/combat/actors/AObsElement.h"
#include "battle/combat/actors/RunerAgent.h"
#include "battle/combat/BattleStatus.h"
#include "battle/combat/links/BattleLinker.h"
#include "battle/combat/links/LinkerNodes.h"
#include "battle/rules/BattleKits.h"
#include "battle/rules/BattleSvrData.h"
#include "battle/rules/stats/BattleStats.h"
#include "battle/rules/team/BattleSwapActorLogic.h"
#include "core/Variables.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/LockSearcher.h"

namespace morvane {

REGISTER(ABattleEventSystemTrigger)

BattleWorld* ABattleEventSystemTrigger::GetBattleWorld() const { return BattleKits::GetBattle(GetBattleFramework()); }

void ABattleEventSystemTrigger::OnVariable(const VariableEventParameter& param) {
    using enum VariableEventParameter::EVarType;
    // The base class gets the variable even when there is no battle.
    Base::OnVariable(param);

    const BattleWorld* battle = GetBattleWorld();
    if (!battle) return;

    if (auto* stats = battle->GetLogic<BattleStats>(); stats && param.varType == BattlePoint)
        stats->OnScore(param.var0, nullptr);
    // A var1 of 1 sets the chapter level, and any other value adds to it: at level 10, a var0 of 3
    // gives 3 or 13.
    if (auto* server = battle->GetLogic<BattleSvrData>(); server && param.varType == LevelExternLv)
        server->SetChapterLevel(param.var1 == 1 ? param.var0 : WrapAdd(server->GetChapterLevel(), param.var0));
    // The two values arrive as hundredths and thousandths, so 150 and 2000 are passed on as 1.5
    // and 2.
    if (auto* status = battle->GetLogic<BattleStatus>(); status && param.varType == BattlePointPower)
        status->SetScorePowerTimer(
            static_cast<float>(param.var0) * 0.01f, static_cast<float>(param.var1) * 0.001f, GetTriggerNode());
}

void ABattleEventSystemTrigger::OnSwapTeam(const SwapTeamEventParameter& param) {
    const BattleWorld* battle = GetBattleWorld();
    if (!battle) return;

    // Team numbers count from 1, and 0 means that none is given: 2 asks for index 1, while 0 takes
    // the triggering actor.
    Actor* first = param.nTeam1 != 0 ? battle->GetTeamIndexActor(param.nTeam1 - 1, 0) : GetTriggerActor();
    if (!first) return;

    Actor* second = nullptr;
    if (param.useLockTarget) {
        // The locks are those of the triggering actor even if nTeam1 has named another one as
        // first. The locks of first serve only when there is no triggering actor.
        const LockTargets* targets = (GetTriggerActor() ? GetTriggerActor() : first)->GetLockTargets();
        if (targets && !targets->empty()) second = As<Actor>(targets->front().Get());
    } else if (param.nTeam2 != 0) {
        second = battle->GetTeamIndexActor(param.nTeam2 - 1, 1);
    }
    if (!second) return;

    // A time of zero or less exchanges the two at once. Otherwise it is multiplied by 1000, so 0.5
    // is passed on as 500.
    if (!(param.fSwapTime > 0)) return BattleSwapActorLogic::ExchangePositions(*first, *second);
    if (auto* swaps = battle->GetLogic<BattleSwapActorLogic>())
        swaps->AddSwap(first, second, ToInteger<int32_t>(param.fSwapTime * 1000));
}

// ---- Damage links

void ABattleEventSystemTrigger::OnDamageLink(const DamageLinkEventParameter& param) {
    Actor* self = GetTriggerActor();
    if (!GetBattleFramework() || !self || !As<RunerAgent>(self->GetActorAgent())) return;

    const auto* targets = GetLockTargets(true);
    // This also stops an event with `together`, although LinkTogether gathers around self and does
    // not use the targets.
    if (!targets || targets->empty()) return;
    if (param.together) return LinkTogether(*self, param);

    // Once LinkToTeam has returned false, the && skips it for the remaining targets. Links made
    // for earlier targets stay.
    bool goesOn = true;
    ForEachLockTarget(false, [&](AWorldNode& target) { goesOn = goesOn && LinkToTeam(target, param); });
}

bool ABattleEventSystemTrigger::FindTeamAround(
    Actor& centre, const DamageLinkEventParameter& param, std::vector<AWorldNode*>& found) const {
    LockSearcher::IdSet others;
    others.Add(centre.GetInstanceID());

    const LockParam nearest{ELockHitCondition::NearDistance, {}, LockSearcher::ALL_ROADE_INDEX};
    return GetBattleFramework()->lockSearcher()->LockHitTarget(
        &centre, &found, ELockHitType::Team, param.searchRadius, nearest, param.linkMaxCount, false, 0, 0, 0, &others);
}

void ABattleEventSystemTrigger::LinkTogether(Actor& master, const DamageLinkEventParameter& param) {
    const BattleWorld* battle = GetBattleWorld() ? GetBattleWorld() : GetBattleFramework()->Get<BattleWorld>(true);
    BattleLinker* linker = battle->GetLogic<BattleLinker>();
    if (!linker) return;

    // The clearing comes before the search, so a forced event that finds nobody has still removed
    // the old links.
    if (param.bForceLink) linker->ClearLinkerByMaster(&master);
    else if (linker->HasLinkerByMaster(&master)) return;

    std::vector<AWorldNode*> nodes;
    if (!FindTeamAround(master, param, nodes)) return;
    nodes.insert(nodes.begin(), &master);
    linker->AddLinker(
        nodes, param.keepDuration, param.linkEffect, param.standEffect, param.linkEffectSlot, param.standEffectSlot);
}

// Returns false for a target that is still linked, which ends the whole event.
bool ABattleEventSystemTrigger::LinkToTeam(AWorldNode& target, const DamageLinkEventParameter& param) {
    auto* actor = As<Actor>(&target);
    auto* agent = actor ? As<RunerAgent>(actor->GetActorAgent()) : nullptr;
    if (!agent || !actor->IsAlive()) return true;

    LinkerNodes& links = *agent->GetDamagerLinker(true);
    // A star whose time is up, or that has no nodes, is not valid and is set up again even without
    // bForceLink.
    if (param.bForceLink) links.Clear();
    else if (links.IsValid()) return false;

    std::vector<AWorldNode*> nodes;
    // Nobody near this target is no reason to stop, so the next target gets its turn.
    if (!FindTeamAround(*actor, param, nodes)) return true;

    Variable1 share;
    // The attenuation counts in ten-thousandths: 2500 becomes a share of 0.25.
    share.floatVal = 0.0001f * static_cast<float>(param.attenuation);
    // The order matters: effects are wanted only while the duration is above 0, and AddLink spawns
    // the line that SetEffectParam has named.
    links.SetDuration(param.keepDuration);
    links.SetUserData(share);
    links.SetEffectParam(param.linkEffect, param.standEffect, param.linkEffectSlot, param.standEffectSlot);
    for (AWorldNode* node : nodes) links.AddLink(node, EBuffEffectBit::Count);
    return true;
}

// ---- Move types

template<class Mover> static void ChangeMoveType(Mover& node, const MoveTypeEventParameter& param) {
    // A node that changes its type starts from where it is now. One that already has the type
    // keeps the spawn position in its move data.
    Vector3 spawnPos = static_cast<Vector3>(node.GetPosition());
    if (node.GetMoveType() == param.moveType) spawnPos = node.GetMoveData().spawnPos; // also chooses a lane again

    // The test above needs the old type, so it has to come before this call.
    node.SetMoveType(param.moveType);
    node.SetMoveParam(param.fSpeedScale, param.targetOffestPos, param.userData, param.rodeRandom, spawnPos);
}

void ABattleEventSystemTrigger::OnMoveType(const MoveTypeEventParameter& param) {
    if (auto* monster = As<AMonster>(GetTriggerNode())) ChangeMoveType(*monster, param);
    else if (auto* element = As<AObsElement>(GetTriggerNode())) ChangeMoveType(*element, param);
}

}
