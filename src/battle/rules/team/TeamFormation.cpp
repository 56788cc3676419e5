/*
 * Keeps a team in formation, both on the run and in a fight. Update chooses the way:
 * UpdateTeamPosition moves the anchor m_PlayerPosition along z and draws the members to their
 * slots around it, while UpdateFight sets the anchor to the members' average and sends those
 * without targets to slots behind m_PlayerPerfePos. Both get the slots from GetSlot. As the fight
 * keeps the anchor current, the next run begins where the team stands.
 */
#include "actor/agent/ActorAgent.h"
#include "battle/rules/ABattleLogic.h"
#include "battle/rules/team/BattleActorTeam.h"
#include "battle/rules/team/BattleTeamUtil.h"
#include "core/BaseUtil.h"
#include "engine/base/ForEachCopy.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BuffUtil.h"
#include "world/terrain/ATerrainManager.h"

#include <algorithm>

// The slots of a BattleActorTeam, and how its members get to them.

namespace morvane {

// ---- Slots

void BattleActorTeam::SetTeamParam(const Vector3Int& teamLimit) {
    m_TeamLimit = teamLimit;
    // This resets the offsets to zero, so SetTeamPosition has to come afterwards. The clamp keeps
    // a negative limit from becoming a huge size.
    m_vTeamPosition.assign(std::clamp<int>(GetTeamLimit(), 0, AnySlot), {});
}

uint8_t BattleActorTeam::CalcTeamRow(int teamIndex) const {
    // With limits (1, 2, 2) and a total of 5, index 0 is in row 0, indices 1 and 2 in row 1, and 3
    // and 4 in row 2. An index outside the team also gives row 0.
    if (teamIndex < m_TeamLimit.x || teamIndex >= GetTeamLimit()) return 0;
    return teamIndex < WrapAdd(m_TeamLimit.x, m_TeamLimit.y) ? 1 : 2;
}

void BattleActorTeam::SetTeamPosition(int index, const FVector3& teamPos) {
    if (index >= 0 && index < std::ssize(m_vTeamPosition)) m_vTeamPosition[index] = teamPos;
}

FVector3 BattleActorTeam::GetSlotOffset(int index) const {
    return index >= 0 && index < std::ssize(m_vTeamPosition) ? m_vTeamPosition[index] : FVector3::zero;
}

FVector3 BattleActorTeam::GetTeamPosition(int nActorCarrer, const FVector3& teamPos, int index) const {
    const FVector3 slot = teamPos + GetSlotOffset(index);
    const FVector3* extra = m_vTeamCarrerOffset.Find(nActorCarrer);
    // Only the career's offset is turned with the running direction: a z of -2 stays -2 for a team
    // running towards +z and becomes 2 for the other. The slot's own offset is used as it was set.
    return extra ? slot + FVector3(extra->x, extra->y, extra->z * RunSign()) : slot;
}

FVector3 BattleActorTeam::GetSlot(const Actor& member, const FVector3& anchor) const {
    const ActorParameter& sheet = *member.GetActorParameter();
    return GetTeamPosition(sheet.GetCareerID(), anchor, sheet.GetTeamIndex());
}

void BattleActorTeam::SetBeginPosition(const FVector3& position) {
    // The anchor moves with the members, otherwise the next run would draw them back to the old
    // place.
    m_PlayerPosition = m_PlayerCenterPos = position;
    for (const Ref<Actor>& member : m_vPlayers)
        if (member) member->SetPosition(position);
}

// ---- The frame

void BattleActorTeam::Update(FFloat fFrameTime) {
    std::erase_if(m_vPlayers, [](const Ref<Actor>& member) { return !member; });
    if (!m_bActived || !m_pLogic || m_vPlayers.empty()) return;

    const bool isStarting = m_pLogic->IsBattleStarting(), isFighting = m_pLogic->IsBattleStartingAndActive();
    if (isStarting && fFrameTime <= 0) return; // a pause leaves no trace

    // The run does not follow the time scale.
    const bool isRunning = isStarting && !isFighting;
    const FFloat step = isRunning ? AFrameworkBase::GetFixedFrame(m_pLogic->GetFrameWork(), false) : fFrameTime;

    // The followers aim at the anchor as the last frame left it, because it moves only below.
    for (const Follower* follower : {&m_Wingman, &m_Artifact})
        BattleTeamUtil::Follow(
            follower->actor.Get(), m_PlayerPosition, follower->offset, step, isStarting && !m_bRunLock);

    // Before the battle starts the step is zero, which makes RunToSlot put the members straight
    // into their slots instead of drawing them there.
    if (isFighting) UpdateFight(step);
    else UpdateTeamPosition(isStarting ? step : FFloat::zero);
}

// ---- The run

void BattleActorTeam::UpdateTeamPosition(FFloat fFrame) {
    if (!m_pLogic || m_vPlayers.empty()) return;

    const int count = GetPlayerCount();
    FFloat speeds;
    int64_t gap = 0;
    bool isHeld = m_bRunLock;
    for (const Ref<Actor>& member : m_vPlayers) {
        if (!member) continue;
        speeds += member->GetFastRunSpeed();
        // The largest distance is taken before the anchor moves on. RunToSlot uses it to pick out
        // the stragglers.
        gap = std::max(gap, BattleTeamUtil::WholeDistance(m_PlayerPosition.z, member->GetPosition().z));
        // A single frozen member holds the whole team.
        isHeld |= member->IsFreezed();
    }

    FFloat catchUp;
    if (!isHeld) {
        // The pull grows with time up to 1, so the members ease into formation. While the team is
        // held, `catchUp` stays zero and the Lerp in RunToSlot leaves them where they are.
        catchUp = m_fLerpToTeamSpeedAdd = FMath::Min(m_fLerpToTeamSpeedAdd + fFrame, FFloat(1));
        // The anchor runs at the average speed: members with 4 and 6 move it by 0.5 in 0.1
        // seconds.
        if (fFrame > 0) m_PlayerPosition.z += fFrame * (speeds / count) * RunSign();
    }

    FVector3 sum;
    // The member and m_pLogic are tested again for each step, as an earlier member's step may have
    // changed them.
    ForEachCopy(m_vPlayers, [&](const Ref<Actor>& member) {
        if (!member || !member->IsAlive() || !m_pLogic) return;
        RunToSlot(*member, fFrame, catchUp, gap);
        if (member) sum += member->GetPosition();
    });
    m_PlayerCenterPos = {sum.x / count, sum.y / count, sum.z / count};
    m_PlayerPerfePos.x = m_PlayerPerfePos.y = 0;
}

// One that was in the air as the run began keeps its logic until it has landed.
static bool IsLanding(const Actor& member) {
    constexpr FFloat Touching = 0.01f;
    return member.IsLogicEnable() && !member.IsEnableAI() && member.DiffTerrainHeight() > Touching;
}

// On a run, nothing else brings the members onto the ground, also from a formation's place inside a slope.
static FVector3 OnGround(const Actor& member, FVector3 place) {
    const FVector3 way = place - member.GetPosition();
    FVector3 ground, normal;
    const EPhyTerrain found = ATerrainManager::FindGround(
        member.GetGameModule(), place, FVector3(way.x, 0, way.z).magnitude(), ground, normal, member.GetObjectAble());
    // Without a hit, the place keeps the height it came with.
    if (found == EPhyTerrain::Hit) place.y = ground.y;
    return place;
}

// A member ahead of its slot waits for it. One whose slot is `gap` or more away catches up twice as fast.
void BattleActorTeam::RunToSlot(Actor& member, FFloat step, FFloat catchUp, int64_t gap) {
    if (IsLanding(member)) return;
    // Has to come before StartOnGround, which lets a stunned member run only while its logic is
    // off.
    if (!member.IsEnableAI()) member.EnableLogic(false);

    const FVector3 position = member.GetPosition();
    FVector3 slot = GetSlot(member, m_PlayerPosition);
    // The sign makes this work both ways. Running towards -z, a member at -12 with its slot at -10
    // gives -2 * -1 = 2 and is ahead.
    const bool isAhead = (position.z - slot.z) * RunSign() > 0;

    if (step > 0 && isAhead) {
        slot = position;
    } else if (step > 0) {
        // With a gap of 6, a full `catchUp` and a step of 0.1, a member 8 away covers a fifth of
        // its way, and one 5 away a tenth.
        const int factor = BattleTeamUtil::WholeDistance(slot.z, position.z) >= gap ? 2 : 1;
        slot = OnGround(member, FVector3::Lerp(position, {slot.x, position.y, slot.z}, catchUp * factor * step));
    }

    const bool runs = step > 0 && !isAhead && catchUp > 0 && m_pLogic->IsBattleStarting();
    BattleTeamUtil::StartOnGround(member, runs ? EActionStateType::Run : EActionStateType::Idle);
    // Asked only after StartOnGround, since getting up can change the answer. A member that still
    // cannot act is neither turned nor moved.
    if (!member.CanDoGroundAction()) return;
    member.SetDirection(m_RunDirection);
    member.SetFinalPosition(slot);
}

// ---- The fight

void BattleActorTeam::UpdateFight(FFloat step) {
    if (m_vPlayers.empty()) return;

    FVector3 sum;
    for (const Ref<Actor>& member : m_vPlayers)
        if (member) sum += member->GetPosition();
    // The team's middle becomes the anchor, with x back on the centre line. Members at z 10 and 14
    // put it at 12.
    m_PlayerCenterPos = m_PlayerPosition = {0, sum.y / GetPlayerCount(), sum.z / GetPlayerCount()};

    // After a frame in which no one had to move, the members are left alone until this time has
    // run out. The centre above is still kept current.
    if (m_fPreferDelayTime > 0) {
        m_fPreferDelayTime -= step;
        return;
    }

    bool hasMoved = false;
    ForEachCopy(m_vPlayers, [&](const Ref<Actor>& member) {
        // Regroup is on the right of `|=`, so it runs for each free member even when another has
        // moved already.
        if (CanGoToTeamPos(member.Get())) hasMoved |= Regroup(*member, step);
    });
    if (!hasMoved) m_fPreferDelayTime = PERFER_DELAY_CHECK;
}

bool BattleActorTeam::CanGoToTeamPos(Actor* pActor) const {
    if (!pActor || pActor->HasTargets() || pActor->IsOnHit() || pActor->IsFlying()) return false;

    // On the way to its enemies, only the agent has the targets.
    const ActorAgent* agent = pActor->GetActorAgent();
    if (agent && (agent->HasTargets() || agent->GetFollowTarget())) return false;
    return pActor->CanDoGroundAction() && !pActor->IsAICanDoAttacking();
}

// Returns whether the member had to move.
bool BattleActorTeam::Regroup(Actor& member, FFloat step) {
    constexpr FFloat Distance = 2;
    constexpr float Tolerance = 1;

    const FVector3 position = member.GetPosition();
    // The slots lie around a point 2 behind the preferred one: for a team running towards +z, 50
    // gives 48.
    FVector3 slot = GetSlot(member, m_PlayerPerfePos - m_RunDirection * Distance);
    // Height plays no part in whether the member has arrived or where it faces; OnGround sets it
    // for the step.
    slot.y = position.y;
    const bool isThere = BaseUtil::Equal(static_cast<Vector3>(slot), static_cast<Vector3>(position), Tolerance);
    if (isThere || !BuffUtil::CanDoMove(&member)) {
        member.StartActionByType(EActionStateType::Idle);
        return false;
    }

    // `leastPace` turns the Lerp's share into a distance of at least run speed times step. At
    // speed 5 and 10 away it is 0.5, so a step of 0.1 covers 5% of 10, which is 0.5. The distance
    // is not zero here, as a member in its slot has returned above.
    const FFloat pace = FFloat::FRAMEFPS30 * member.GetFastRunSpeed(),
                 leastPace = member.GetRunSpeed() / (slot - position).magnitude(); // its legs run
    member.SetFinalPosition(OnGround(member, FVector3::Lerp(position, slot, step * FMath::Max(pace, leastPace))));
    member.SetDirection(slot - position);
    member.SetSpeedXZ(FVector3::zero);
    member.StartActionByType(step > 0 ? EActionStateType::Run : EActionStateType::Idle);
    return true;
}

}
