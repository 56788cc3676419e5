/*
 * Keeps the members of one team and moves them between idling, running, fighting and the pose at
 * the end. Actors enter through AddPlayer or AddFollower, which need the logic given to Awake, and
 * leave when their death or destruction is reported or when they are replaced. The phase changes
 * send one visit to the members, while the slot number is stored in the actor itself and looked up
 * from there. Killed players wait in a second list, from which a revival brings them back through
 * AddPlayer.
 */
#include "battle/rules/team/BattleActorTeam.h"

#include "actor/attributes/ISvrActorData.h"
#include "battle/combat/actors/AWingman.h"
#include "battle/rules/ABattleLogic.h"
#include "battle/rules/team/BattleTeamUtil.h"
#include "core/Variables.h"
#include "engine/base/Assign.h"
#include "engine/base/ForEachCopy.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/IBaseCameraController.h"

#include <algorithm>

namespace morvane {

template<class Test> static Actor* FindMember(const BattleActorTeam::Players& members, Test test) {
    for (const Ref<Actor>& member : members)
        if (member && test(*member)) return member.Get();
    return nullptr;
}

// Compares addresses. The result tells whether the actor was in the list, which OnWorldNodeStatus
// uses as its test of membership. A null actor removes nothing.
static bool RemoveMember(BattleActorTeam::Players& members, const Actor* actor) {
    return actor && std::erase_if(members, [actor](const Ref<Actor>& member) { return member.Get() == actor; }) > 0;
}

// ---- Life

void BattleActorTeam::Awake(ABattleLogic* logic) {
    // Clear resets the logic and the speed along with the rest, so both have to be set after it.
    Clear();
    m_fLerpToTeamSpeedAdd = 1;
    m_pLogic = logic;
}

void BattleActorTeam::Clear() {
    // The state is moved out before any actor is destroyed. A report that comes back during the
    // destruction then finds a team with no logic and no members, and changes nothing. Only the
    // slots' offsets are put back: the limit returns to its default of 2 + 3 + 0 = 5 slots, and
    // the career offsets are gone.
    BattleActorTeam old = std::exchange(*this, {});
    m_vTeamPosition = std::move(old.m_vTeamPosition);

    if (old.m_Wingman.actor) old.m_Wingman.actor->Destroy();
    if (old.m_Artifact.actor) old.m_Artifact.actor->Destroy();
    old.DestroryPlayers(nullptr);
}

// A visit may change the team, or clear it.
void BattleActorTeam::ForEachMember(void (BattleActorTeam::*visit)(Actor&), bool withFollowers) {
    auto call = [&](const Ref<Actor>& actor) {
        // The logic is tested before each visit because Clear resets it, so once a visit has
        // cleared the team the remaining members are skipped.
        if (actor && !actor->IsDestroy() && m_pLogic) (this->*visit)(*actor);
    };
    ForEachCopy(m_vPlayers, call);
    if (!withFollowers) return;
    call(m_Wingman.actor);
    call(m_Artifact.actor);
}

void BattleActorTeam::Start() {
    m_bActived = true;
    ForEachMember(&BattleActorTeam::Ready, true);
}

// Skills are on from the start, but the AI stays off until BeginFight turns it on.
void BattleActorTeam::Ready(Actor& actor) {
    actor.EnableAI(false);
    actor.EnableSkill(true);
}

// ---- Phases

void BattleActorTeam::OnBattleActive(bool bActive) {
    m_fPreferDelayTime = PERFER_DELAY_CHECK;
    m_fLerpToTeamSpeedAdd = 1;
    ForEachMember(bActive ? &BattleActorTeam::BeginFight : &BattleActorTeam::BeginRun, true);
}

void BattleActorTeam::BeginFight(Actor& actor) {
    actor.SetSpeed(FVector3::zero);
    actor.EnableLogic(true);
    actor.EnableAI(true);
    actor.ResetMomentum(false);
    actor.EnableSkill(true);
    actor.SetIdleType(EActionStateType::Idle);
    BattleTeamUtil::StartOnGround(actor, EActionStateType::Idle); // the run is over; it may wait for its first skill
    actor.ResetFreeze();
    // Tested again, since the steps above may have cleared the team after ForEachMember made its
    // own test.
    if (m_pLogic) BattleTeamUtil::RaiseBattleStart(*m_pLogic, actor);
}

void BattleActorTeam::BeginRun(Actor& actor) {
    actor.SetDirection(m_RunDirection);
    actor.SetSpeed(m_RunDirection * actor.GetFastRunSpeed());
    actor.EnableAI(false);
    actor.EnableLogic(actor.GetGroundType() == EActorGroundType::Air); // without it, one in the air would hang there
    actor.ResetMomentum(false);
    actor.ResetFreeze();
    actor.SetIdleType(EActionStateType::Run);
    BattleTeamUtil::StartOnGround(actor, EActionStateType::Idle, true);

    // Followers and players share this visit, so a follower is recognised by comparing it with the
    // two stored actors.
    const bool isFollower = &actor == m_Wingman.actor.Get() || &actor == m_Artifact.actor.Get();
    if (isFollower) actor.SetFinalPosition(actor.GetPosition());
}

void BattleActorTeam::OnBattleResult(EBattleResultStatus result) {
    if (result == EBattleResultStatus::Victory) ForEachMember(&BattleActorTeam::Cheer, false);
    if (result == EBattleResultStatus::Defeated) ForEachMember(&BattleActorTeam::Mourn, false);
}

static void StrikeResultPose(Actor& member, EActionStateType pose) {
    member.ResetMomentum(false);
    member.SetIdleType(EActionStateType::Idle);
    // If the pose cannot be started, the member idles instead of going on with its run.
    if (!member.StartActionByType(pose, 0, 1, true)) member.StartActionByType(EActionStateType::Idle, 0, 1, true);
}

void BattleActorTeam::Cheer(Actor& member) {
    constexpr FFloat TurnTime = 0.5f;
    StrikeResultPose(member, EActionStateType::Victory);

    // Without a camera the member turns against the run. With one it faces the camera on the
    // level: from (0, 0, 2) to a camera at (0, 5, -8) the difference is (0, 5, -10), and clearing
    // y leaves (0, 0, -10), so it does not tilt upwards.
    FVector3 direction = -m_RunDirection;
    if (const AFrameworkModule* game = member.GetGameModule(); game && game->cameraController()) {
        direction = FVector3(game->cameraController()->GetPosition()) - member.GetPosition();
        direction.y = 0;
    }
    member.SetDirection(direction, TurnTime, true);
}

void BattleActorTeam::Mourn(Actor& member) { StrikeResultPose(member, EActionStateType::Defeated); }

// ---- Members

bool BattleActorTeam::AddPlayer(Actor* pPlayer, uint8_t attackGroup, const FVector3& teamPosition,
    const FVector3& teamRotate, uint32_t, uint32_t, uint8_t teamIndex) {
    if (!pPlayer || !m_pLogic) return false;

    // With the default limit of 5, an index of 5 or more, such as AnySlot, asks for a free slot.
    // If slots 0, 1 and 3 are taken it gets 2, and with five players it is refused. The search
    // ends at the limit at the latest, as GetTeamIndex finds nobody from there on.
    if (teamIndex >= GetTeamLimit()) {
        if (GetPlayerCount() >= GetTeamLimit()) return false;
        teamIndex = 0;
        while (teamIndex < AnySlot && GetTeamIndex(teamIndex)) ++teamIndex;
    }

    // The new member joins before the old one leaves: an empty team would lose the battle.
    RemoveMember(m_vPlayers, pPlayer);
    RemoveMember(m_vFallen, pPlayer);
    // Looked up after the player itself has left the list. Otherwise one that is added again to
    // its own slot would count as the one replaced, and be destroyed.
    Actor* replaced = GetTeamIndex(teamIndex);
    RemoveMember(m_vPlayers, replaced);
    m_vPlayers.push_back(pPlayer);
    TakeSlot(pPlayer, teamIndex);

    // The steps below use this reference because m_pLogic is reset if the team is cleared.
    ABattleLogic& logic = *m_pLogic;
    if (replaced) replaced->SetDestroy();

    const bool isStarting = logic.IsBattleStarting();
    BattleTeamUtil::Enlist(*pPlayer, attackGroup, true, isStarting);
    BattleTeamUtil::EnableRunerAI(*pPlayer);
    // The given position is relative to the controller, not to the slot: with the controller at z
    // 10, an offset of 2 puts the player at z 12.
    pPlayer->SetPosition(m_PlayerPosition + teamPosition);
    pPlayer->SetEulerAngleImmediately(teamRotate);
    pPlayer->EnableAI(isStarting);
    pPlayer->EnableSkill(isStarting);
    BattleTeamUtil::AutoSkill(*pPlayer, m_bAutoSkill);
    if (!logic.IsBattleStartingAndActive()) BattleTeamUtil::StartOnGround(*pPlayer, EActionStateType::Idle, true);

    // Announced last, so that listeners find the player in the list with its slot and position
    // set.
    logic.DoCallback(EBattleWorldCallbackType::AddActor, pPlayer);
    return true;
}

// The row is derived from the slot and stored beside it. Both have to change together, because
// GetRawCount reads the stored row.
void BattleActorTeam::TakeSlot(Actor* member, uint8_t teamIndex) const {
    if (!member) return;
    member->GetActorParameter()->SetTeamIndex(teamIndex);
    member->GetActorParameter()->SetTeamRow(CalcTeamRow(teamIndex));
}

bool BattleActorTeam::Swap(uint8_t teamIndex0, uint8_t teamIndex1) {
    Actor *first = GetTeamIndex(teamIndex0), *second = GetTeamIndex(teamIndex1);
    // Equal means the same slot twice or two empty ones. If just one is empty, its partner moves
    // there: a member in slot 1 swapped with an empty slot 3 ends up in 3. Only the numbers change
    // here, not the positions.
    if (first == second) return false;

    TakeSlot(first, teamIndex1);
    TakeSlot(second, teamIndex0);
    if (m_pLogic) m_pLogic->DoCallback(EBattleWorldCallbackType::SwapActor, VariableMultiData{second, {}, {}, {}});
    return true;
}

void BattleActorTeam::DestroryPlayers(std::vector<int64_t>* vExistSets) {
    // The list is emptied first, so reports about these actors no longer find them as members, and
    // they enter neither the fallen nor the die stack. Those already fallen are left alone.
    for (const Ref<Actor>& member : std::exchange(m_vPlayers, {})) {
        if (!member) continue;
        if (vExistSets) vExistSets->push_back(member->GetActorParameter()->GetRoleGUID());
        member->SetDestroy();
    }
}

void BattleActorTeam::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status) {
    auto* actor = As<Actor>(pNode);
    if (!m_pLogic || !actor) return;

    const ActorParameter& sheet = *actor->GetActorParameter();
    // With 5 slots, a member of slot 2 returns to it if it is empty. If another holds it and four
    // players are alive, it gets the free slot; if five are alive, it takes 2 back and the holder
    // is destroyed.
    if (status == EWorldNodeStatus::Revive && RemoveMember(m_vFallen, actor)) {
        // Its slot may have been taken meanwhile. Only in a full team does it take that back.
        const bool takesOther = GetTeamIndex(sheet.GetTeamIndex()) && GetPlayerCount() < GetTeamLimit();
        // AddPlayer adds the controller's position again, so it is subtracted here.
        const FVector3 place = actor->GetPosition() - m_PlayerPosition; // it rises where it lay
        AddPlayer(actor, actor->GetAttackGroup(), place, actor->GetEulerAngle(), 0, 0,
            takesOther ? AnySlot : sheet.GetTeamIndex());
    }
    if (status != EWorldNodeStatus::Killed && status != EWorldNodeStatus::Destroy) return;

    for (Follower* follower : {&m_Wingman, &m_Artifact})
        if (follower->actor.Get() == actor) *follower = {};

    RemoveMember(m_vFallen, actor);
    // The removal comes first in the test because it is needed for both statuses. Just the killed
    // go on to the fallen, since a destroyed actor cannot be revived.
    if (!RemoveMember(m_vPlayers, actor) || status != EWorldNodeStatus::Killed) return;
    m_vFallen.push_back(actor);
    // The record stays in the stack even if the member is revived later.
    if (sheet.GetSvrData().As<ISvrActorData>()) m_vDieStacks.push_back(sheet.GetSvrData());
}

void BattleActorTeam::AutoSkill(bool bAuto) {
    if (!Assign(m_bAutoSkill, bAuto)) return;

    // Players who join later get the stored flag from AddPlayer. The wingman and the artifact are
    // not touched.
    for (const Ref<Actor>& member : m_vPlayers)
        if (member) BattleTeamUtil::AutoSkill(*member, bAuto);
}

Actor* BattleActorTeam::GetTeamIndex(int index) const {
    if (index >= GetTeamLimit()) return nullptr;
    return FindMember(
        m_vPlayers, [index](Actor& member) { return member.GetActorParameter()->GetTeamIndex() == index; });
}

int BattleActorTeam::GetRawCount(uint8_t teamRaw) const {
    return static_cast<int>(std::ranges::count_if(m_vPlayers, [teamRaw](const Ref<Actor>& member) {
        return member && (teamRaw == AllRows || member->GetActorParameter()->GetTeamRow() == teamRaw);
    }));
}

bool BattleActorTeam::AwaitsRevival() const {
    return FindMember(m_vFallen, [](Actor& member) { return member.AwaitsRevival(); });
}

bool BattleActorTeam::IsExistPlayer(const Actor* pActor) const {
    return FindMember(m_vPlayers, [pActor](Actor& member) { return &member == pActor; });
}

bool BattleActorTeam::IsExistPlayer(uint32_t configID) const {
    return FindMember(m_vPlayers, [configID](Actor& member) { return member.GetConfigID() == configID; });
}

bool BattleActorTeam::IsExistPlayer(const ISvrActorData* svrData) const {
    auto hasRecord = [svrData](Actor& member) {
        return member.GetActorParameter()->GetSvrData().As<ISvrActorData>() == svrData;
    };
    // Records are compared by address, not by content. Without the test for null, a null record
    // would match a member that has no such data.
    return svrData && FindMember(m_vPlayers, hasRecord);
}

// ---- The wingman and the artifact

AWingman* BattleActorTeam::GetWingman() const { return As<AWingman>(m_Wingman.actor.Get()); }
AWingman* BattleActorTeam::GetArtifact() const { return As<AWingman>(m_Artifact.actor.Get()); }

bool BattleActorTeam::AddFollower(Follower& follower, AWingman* pWingman, uint8_t attackGroup, const FVector3& offset) {
    // The place is emptied before the old actor is destroyed, so its report finds no follower to
    // reset. Adding the same one again keeps it alive.
    if (Actor* old = std::exchange(follower, {}).actor.Get(); old && old != pWingman) old->SetDestroy();
    if (!pWingman || !m_pLogic) return false;
    follower = {pWingman, offset};

    ABattleLogic& logic = *m_pLogic;
    const bool isStarting = logic.IsBattleStarting();
    BattleTeamUtil::Enlist(*pWingman, attackGroup, true, isStarting);
    BattleTeamUtil::EnableRunerAI(*pWingman);
    pWingman->SetPosition(offset); // following pulls it into place
    pWingman->SetEulerAngle(FVector3::zero);
    BattleTeamUtil::AutoSkill(*pWingman, false);
    pWingman->EnableAI(isStarting);
    pWingman->EnableSkill(isStarting);

    logic.DoCallback(EBattleWorldCallbackType::AddActor, pWingman);
    return true;
}

}
