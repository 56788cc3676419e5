/*
 * Move applies speed, terrain, the current path run and the move type in that order, and the later
 * stages build on or replace the place that the earlier ones left in m_Place. A run lives in m_Run
 * and m_pPathPointTrack together: Wander starts one, and UpdatePathRun advances it in the calls
 * that follow. RandomRoad comes before the move type, which reads the lane it chose.
 */
#include "battle/combat/actors/AObsElement.h"
#include "battle/combat/actors/MoveSteps.h"
#include "core/CommonUtility.h"
#include "framework/module/AFrameworkModule.h"
#include "world/terrain/ATerrainManager.h"

// How an AObsElement moves: by its speed, on the ground, along a path, and by its move type.

namespace morvane {

void AObsElement::Move(AFrameworkModule& game, FFloat fFrame) {
    if (IsLogicEnable()) MoveBySpeed(fFrame);
    OnActionActiveUpdate(fFrame);
    if (!GetWorld()) return;

    AdjustTerrainHeight();
    if (IsTerrainBelow(m_Place, 0)) SetPosition(ProjectileTerrain(m_Place));
    UpdatePathRun(fFrame);

    m_MoveData.RandomRoad(&game, AFrameworkBase::GetFixedFrame(&game, true));
    switch (m_MoveType) {
    // Starting from the spawn point discards what speed, terrain and path did to the place in this
    // call.
    case EMoveType::Fixed: PlaceInLane(m_MoveData.spawnPos, fFrame); break;
    case EMoveType::Rush:
        PlaceInLane(m_Place, fFrame);
        // MoveBySpeed has already run, so this speed takes effect in the next call.
        SetSpeedXZ(GetDirection() * m_MoveData.fSpeedScale);
        break;
    case EMoveType::Wander: Wander(game, fFrame); break;
    case EMoveType::Standoff: StandOff(game, fFrame); break;
    case EMoveType::None: break;
    }
}

// Looks along the facing, as far as one second of the z speed. Slopes of up to 45° are no walls.
bool AObsElement::IsWallAhead() const {
    constexpr FFloat Step = CommonUtility::STEP_HEIGHT_LOWER, LeastSlopeUp = 0.7f;
    const FVector3 ahead = GetDirection(), start = GetPosition() + FVector3::up * Step;

    // IsPhysicHit is made for looking down: it starts a step behind the point, and looks against its vector.
    FVector3 point, normal;
    // The point lies a step forward to cancel the step back, and the facing is negated so that the
    // ray looks ahead.
    return ATerrainManager::IsPhysicHit(GetGameModule(), start + ahead * Step, -ahead, point, normal,
               (m_Speed.z + Step).ToFloat(), GetObjectAble()) &&
        normal.y < LeastSlopeUp;
}

void AObsElement::MoveBySpeed(FFloat fFrame) {
    if (m_Speed.z > 0 && IsWallAhead()) m_Speed.z = 0;
    SetPosition(m_Place + m_Speed * fFrame);
}

void AObsElement::AdjustTerrainHeight() {
    constexpr int StandingProbeGap = 2; // frames

    // After a gap of 2, the next call counts to 1 and returns, and the one after counts to 0 and
    // probes. Elements that move stay at 0 and probe in every call.
    m_nCheckedTerrain = std::max(m_nCheckedTerrain - 1, 0);
    if (m_nCheckedTerrain > 0) return;

    FVector3 point, normal;
    if (ATerrainManager::FindGround(GetGameModule(), GetPosition(), 0, point, normal, GetObjectAble()) !=
        EPhyTerrain::Hit)
        return;

    SetTerrain(point, normal);
    if (m_TerrainType != ETerrainHeightType::None) SetPosition(ProjectileTerrain(m_Place));
    const bool isFixed = m_MoveType == EMoveType::None || m_MoveType == EMoveType::Fixed;
    if (isFixed && m_Speed == FVector3::zero) m_nCheckedTerrain = StandingProbeGap;
}

// ---- Move types

void AObsElement::SetMoveType(EMoveType type) {
    // MoveBySpeed would otherwise carry the rush speed on under the new type.
    if (m_MoveType == EMoveType::Rush && type != EMoveType::Rush) SetSpeedXZ(FVector3::zero);
    m_MoveType = type;
}

void AObsElement::SetMoveParam(float fSpeed, const Vector3& offsetPos, const Vector4& userData,
    const Vector3Int& rodeRandom, const Vector3& spawnPos) {
    m_MoveData.Set(fSpeed, offsetPos, userData, rodeRandom, spawnPos);
}

MoveData AObsElement::GetMoveData() {
    // This counts a frame toward the next choice of a lane, so the call can change the state
    // before it returns the copy.
    m_MoveData.RandomRoad(GetGameModule(), AFrameworkBase::GetFixedFrame(GetGameModule(), true));
    return m_MoveData;
}

void AObsElement::PlaceInLane(FVector3 place, FFloat fFrame) {
    place.x = MoveSteps::StepToLane(m_MoveData, GetGameModule(), place.x, fFrame).value_or(place.x);
    SetPosition(place);
}

void AObsElement::Wander(AFrameworkModule& game, FFloat fFrame) {
    // The wait is not counted during a run, so it begins on arrival.
    if (m_Run.isRunning) {
        PlayState("run");
        return;
    }

    if (MoveSteps::IsWanderDue(m_MoveData, fFrame)) {
        FVector3 goal =
            MoveSteps::PickWanderGoal(m_MoveData, [&](float min, float max) { return game.GetRamdom(min, max); });
        if (m_TerrainType != ETerrainHeightType::None)
            ATerrainLayers::AdjustTerrainHeight(&game, goal, GetUp(), m_TerrainType);

        RunAlongPathPoint(m_Place, goal, m_MoveData.fSpeedScale, true, true, false);
        PlayState("run");
    }
    // A goal at its own place starts no run, and it idles through the newly drawn wait.
    if (!m_Run.isRunning && !IsDestroy()) PlayState("idle");
}

void AObsElement::StandOff(AFrameworkModule& game, FFloat fFrame) {
    if (MoveSteps::IsFleeDue(m_MoveData, fFrame)) {
        m_MoveType = EMoveType::None;
        PlayState("flee");
        return;
    }

    FVector3 place = MoveSteps::GetStandoffPlace(m_MoveData, game, GetTerrain().y);
    const FFloat share = std::clamp(m_MoveData.fSpeedScale * fFrame, FFloat::zero, FFloat::one); // never overshoots
    const FFloat trailing = FMath::Lerp(m_Place.x, place.x, share);
    // A lane takes precedence over the player's x. Without one, x closes part of the gap, a tenth
    // at speed 5 and a frame of 0.02 s, while z is set outright.
    place.x = MoveSteps::StepToLane(m_MoveData, &game, place.x, fFrame).value_or(trailing);
    SetPosition(place);
}

// ---- Paths

FFloat AObsElement::RunAlongPathPoint(
    const FVector3& srcPos, const FVector3& toPos, FFloat fSpeed, bool, bool bUpdateDirection, bool bLocalRun) {
    const FFloat distance = (toPos - srcPos).magnitude();
    if (distance <= 0) {
        StopRunAlongPathPoint();
        return -1;
    }

    // 12 units at speed 4 take 3 seconds. Speed 0 counts as one unit per second, which also avoids
    // the division by zero.
    const FFloat duration = fSpeed == 0 ? distance : distance / fSpeed;
    // A local run goes on from the offset of the one before, which is read before m_Run is
    // replaced.
    m_Run = {true, true, bLocalRun, bUpdateDirection, duration, 0, bLocalRun ? m_Run.offset : FVector3()};
    m_pPathPointTrack.Clear();
    m_pPathPointTrack.AddKeyPoint(0, srcPos, EActionStateType::None, true);
    m_pPathPointTrack.AddKeyPoint(duration, toPos, EActionStateType::None, true);
    return duration;
}

void AObsElement::AppendRunAlongPathByTimeStep(const FVector3& point, FFloat fTime, int nInsertIndex) {
    if (!m_Run.isRunning) return;

    // The duration grows first, as an appended point is keyed at the new end: 2 s added to a run
    // of 3 s puts it at 5. An inserted one passes its own time instead.
    m_Run.duration += fTime;
    if (nInsertIndex < 0) m_pPathPointTrack.AddKeyPoint(m_Run.duration, point, EActionStateType::None, true);
    else m_pPathPointTrack.InsertKeyPoint(nInsertIndex, fTime, point, EActionStateType::None);
}

void AObsElement::StopRunAlongPathPoint() {
    if (!m_Run.isRunning) return;

    // The run is cleared before the place is set again, so that no offset is left by then.
    m_Run = {};
    m_pPathPointTrack.Clear();
    SetPosition(m_Place);
}

void AObsElement::UpdatePathRun(FFloat fFrame) {
    if (!m_Run.isRunning) return;
    if (m_Run.isPlaying) m_Run.elapsed += fFrame;

    FVector3 point;
    EActionStateType action = EActionStateType::None;
    if (!m_pPathPointTrack.Evaluate(m_Run.elapsed, point, action)) return StopRunAlongPathPoint();

    // The exchange stores the new point and yields the old one, so the step is the movement of
    // this call. A local run changes its offset and leaves m_Place alone.
    const FVector3 step = point - std::exchange(m_Run.isLocal ? m_Run.offset : m_Place, point);
    SetPosition(m_Place);
    if (m_Run.turns && step.sqrMagnitude() > 0) SetDirection(step.normalized());

    // Tested last, so that the final step and turn are still applied.
    if (m_Run.elapsed >= m_Run.duration) StopRunAlongPathPoint();
}

}
