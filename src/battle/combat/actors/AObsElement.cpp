/*
 * Takes an element from creation through its waiting stages and its movement to its death. After
 * creation each frame performs at most one stage: waiting to be shown, waiting to act, or moving.
 * The radii mark the stage, since a wait ends by setting its own radius to 0. Placement keeps the
 * exact place apart from the offset of a local run.
 */
#include "battle/combat/actors/AObsElement.h"

#include "battle/combat/actors/MoveSteps.h"
#include "framework/module/AFrameworkModule.h"

namespace morvane {

REGISTER(AObsElement)

// ---- Life

void AObsElement::ResetElement() {
    nCollisionCnt = nElementCollisionCnt = 0;
    visibleRadius = activeRadius = 0;
    m_bPicked = false;
    m_nElementFlags = 0;
    m_CollisionStats.Clear();

    m_strCurAcitonName.clear();
    m_fActionSeqDelta = 0;
    m_ActionSeqIndex = 0;
    m_bActiveAction = false;

    m_Place = m_Transform.GetPosition();
    m_Speed = {};
    m_MoveType = EMoveType::None;
    m_MoveData.Clear();
    m_Run = {};
    m_pPathPointTrack.Clear();
    SetTerrainType(ETerrainHeightType::None, 0);
}

void AObsElement::InnerCreated() {
    ResetElement();
    // Comes after the reset, which would otherwise wipe the counts and radii that the row sets.
    OnContextDataDirty();
}

void AObsElement::OnInnerSpawnObject() {
    Base::OnInnerSpawnObject();
    m_nCheckedTerrain = 0;
    if (IsActived()) PlayState("enter");
}

void AObsElement::OnFlagDirty(EWorldNodeFlag flag, bool bUsed) {
    constexpr FFloat DeathTime = 1;
    Base::OnFlagDirty(flag, bUsed);
    // Clearing the Killed flag must not play a death, and an element already being destroyed needs
    // no second end.
    if (flag != EWorldNodeFlag::Killed || !IsKilled() || IsDestroy()) return;

    if (!PlayState("dead")) SetDestroy();
    else if (!IsTweening()) SetDelayDestroy(DeathTime);
}

// ---- The frame

void AObsElement::InnerUpdate(FFloat fFrame) {
    Base::InnerUpdate(fFrame);
    AFrameworkModule* game = GetGameModule();
    if (!game) return;

    // With a visible radius of 30 and an active one of 10, it appears at 30 and then stays
    // inactive until the player is within 10.
    if (visibleRadius > 0) WaitToShow(*game);
    else if (activeRadius > 0) WaitToAct(*game);
    else if (IsActived() && !IsKilled()) Move(*game, fFrame);
}

void AObsElement::WaitToShow(const AFrameworkModule& game) {
    SetVisible(false);
    if (!MoveSteps::IsPlayerWithin(game, GetPosition(), visibleRadius)) return;

    visibleRadius = 0;
    SetVisible(true);
    if (!IsDestroy()) PlayState("enter");
}

void AObsElement::WaitToAct(const AFrameworkModule& game) {
    SetActived(false);
    if (!MoveSteps::IsPlayerWithin(game, GetPosition(), activeRadius)) return;

    activeRadius = 0;
    SetActived(true);
    SetVisible(true);
    if (!IsDestroy()) PlayState("amazing");
}

// ---- Collisions

bool AObsElement::IsCanPick() const {
    const EObstacleType type = GetObstacleType();
    return type == EObstacleType::Gold || type == EObstacleType::Food || type == EObstacleType::Collect ||
        type == EObstacleType::CollectElement;
}

// One hit can lower both counts, the second only if the flags share a bit: 0b110 against 0b010
// counts, 0b100 against 0b010 does not.
void AObsElement::HitCollision(uint32_t nElementFlag) {
    if (nCollisionCnt > 0) --nCollisionCnt;
    if (nElementCollisionCnt > 0 && (nElementFlag & GetElementFlags())) --nElementCollisionCnt;
}

int AObsElement::Now() const { return GetGameModule() ? static_cast<int>(GetGameModule()->GetRunTime()) : 0; }

void AObsElement::RecodeCollision(int nFlagID) { m_CollisionStats[nFlagID] = Now(); }

// With a gap of 500, a hit recorded at 1000 gives true at 1499 and false at 1500. An id that was
// not recorded gives false.
bool AObsElement::IsCollisioned(int nFlag) const {
    const int* time = m_CollisionStats.Find(nFlag);
    return time && GetCollisonGap() > static_cast<float>(WrapSub(Now(), *time));
}

// ---- Its place

// The transform ignores tiny steps, so the exact place is kept here.
void AObsElement::SetPosition(const FVector3& vPos) {
    m_Place = vPos;
    // m_Place stays free of the offset: place x 10 and offset 2 put the transform at 12. Passing
    // that 12 back in during a local run would add the offset twice.
    Base::SetPosition(m_Place + m_Run.offset);
}

void AObsElement::SetTransfrom(const FVector3& vPosition, const FVector3& vEulerAngle, const FVector3& vScale) {
    m_Place = vPosition;
    Base::SetTransfrom(m_Place + m_Run.offset, vEulerAngle, vScale);
}

void AObsElement::SetTerrainType(ETerrainHeightType type, float heightY) {
    m_nCheckedTerrain = 0;
    m_TerrainType = type;
    m_fTerrainOffsetY = type == ETerrainHeightType::TerrainH ? heightY : 0;
}

}
