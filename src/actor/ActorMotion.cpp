#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/ConfigUtil.h"
#include "actor/StateTypeSets.h"
#include "engine/physics/CharacterController.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/GameTime.h"
#include "world/terrain/ATerrainManager.h"
#include "world/World.h"

// How an Actor moves and turns.

namespace morvane {

// ---- Who moves the actor; see SetSpeed

void Actor::SetSpeed(const FVector3& speed) {
    m_Walk = {speed.x, 0, speed.z};
    m_Speed = m_bPushed ? FVector3(m_Speed.x, speed.y, m_Speed.z) : speed;
}

void Actor::Push(const FVector3& speed, FFloat fFraction) {
    m_Speed = speed;
    m_fFraction = fFraction;
    m_bPushed = true;
}

void Actor::EndPush() {
    m_bPushed = false;
    m_fFraction = 0;
    SetSpeedXZ(m_Walk);
}

// The ground type changes before it touches the ground.
bool Actor::IsFlying() const {
    constexpr FFloat Touching = 0.1f;
    return m_bUseGravity && (m_Speed.y > 0 || DiffTerrainHeight() > Touching);
}

static bool AuthorsMotion(const Ref<ActionState>& state) {
    return state && (state->GetActionStateProperty() || state->HasEvent(EEventType::ActionStateProperty));
}

// Whether it flies, slides or dashes by a state beside, which goes on whatever its main state is.
bool Actor::IsCarried() const {
    if (IsFlying()) return true;
    return HasSpeedXZ() &&
        (m_fFraction != 0 || AuthorsMotion(m_Override.state) ||
            std::ranges::any_of(m_vPlayingDummyActions, AuthorsMotion));
}

void Actor::BeginMotionOf(EActionStateType next) {
    if (IsMovingType(next)) {
        if (!IsCarried()) EndPush();
        return;
    }

    // A jump goes on as a flight: nothing stops in mid-air.
    const bool flies = IsFlying(), stands = next == EActionStateType::Idle;
    if (flies && !m_bPushed && (HasSpeedXZ() || !stands)) Push(m_Speed, m_fFraction);
    if (stands) return SetSpeedXZ(FVector3::zero);

    // A blow ends what the actor itself does, but not the push of an earlier blow. The next part of an action goes on
    // with its motion.
    const bool goesOn = IsForcedType(next) ? IsOnHit() && IsCarried() : flies || IsActionType(MainType());
    if (!goesOn) Push({0, m_Speed.y, 0});
}

bool Actor::IsPushOver() const {
    const EActionStateType type = MainType();
    const bool isFree = type == EActionStateType::Idle || type == EActionStateType::None || IsWalkType(type);
    return isFree && !IsCarried();
}

// ---- The frame's move

void Actor::UpdatePosition(FFloat fTime) {
    if (IsGrabbed()) {
        if (!IsTimeStill(GetGameModule())) UpdateHeld(fTime);
        if (m_pActorAgent) m_pActorAgent->UpdatePosition(fTime);
        return;
    }

    const FVector3 lastSpeed(m_Speed.x, 0, m_Speed.z);
    if (m_pActorAgent) m_pActorAgent->UpdatePath(fTime);
    if (const Transform* followed = m_FollowTo.Get()) CopyTransform(*followed);
    else MoveFreely(fTime, lastSpeed);

    if (m_pActorAgent) m_pActorAgent->UpdatePosition(fTime);
    if (IsLogicEnable() && (m_PositionOffset.x != 0 || m_PositionOffset.z != 0)) KeepInZones();
    if (IsForbidMove()) m_Speed.x = m_Speed.z = 0;
    if (IsForbidJump()) m_Speed.y = 0;

    // An actor whose time stands still has stopped rising, but is not at the top of its jump.
    if (fTime > 0) UpdateAir();
}

void Actor::CopyTransform(const Transform& followed) {
    Push({});
    m_Turn.TurnTo(followed.Rotation(), 0, true);
    PlaceAt(m_PositionOffset + followed.Position());
    SetEulerAngle(followed.EulerAngles());
    SetScale(followed.LocalScale());
}

void Actor::PlaceAt(const FVector3& position) {
    m_PositionOffset = {};
    SetPosition(position);
    m_Position += std::exchange(m_PositionOffset, {});
}

void Actor::MoveFreely(FFloat fTime, const FVector3& lastSpeed) {
    m_Turn.Update(fTime);
    if (!IsLogicEnable()) {
        m_Speed = {};
        return;
    }
    if (fTime == 0) return;
    if (IsStuck()) {
        if (m_eGroundType != EActorGroundType::Air && m_bUseGravity)
            m_PositionOffset -= GetFinalUp() * (fTime * m_fGravity * fTime);
        return;
    }

    const bool isHeldUp = m_Override.state && m_Override.state->GetCore()->forbidMove;
    if (isHeldUp && !m_bPushed) Push({0, m_Speed.y, 0});
    if (m_bPushed && !isHeldUp && IsPushOver()) EndPush();
    const FVector3 aside = AvoidOthers(lastSpeed);
    if (m_bUseGravity) m_Speed.y -= fTime * m_fGravity;
    // Walls stop a walk only towards +z, the way that levels lead. Content relies on it.
    if (m_Speed.z > 0 && !IsRunAlongPathPlaying() && IsWallAhead(FVector3(0, 0, m_Speed.z * fTime))) m_Speed.z = 0;
    m_Speed.x = APPLY_FRACTION(m_Speed.x, m_fFraction, fTime);
    m_Speed.z = APPLY_FRACTION(m_Speed.z, m_fFraction, fTime);

    if (m_pActorAgent && IsPhysicCtl()) return MoveByController();
    if (m_bPushed) StopAtWall(fTime);
    m_PositionOffset += (m_Speed + aside) * fTime;
}

// Steers a moving actor around its neighbours. For a standing one, returns the velocity at which they push it aside.
// Its path sets the speed anew in each frame, so it needs the last one to stay on the side on which it passes them.
FVector3 Actor::AvoidOthers(const FVector3& lastSpeed) {
    constexpr FFloat MaxPushHeight = 0.1f;
    if (IsPhysicCtl() || !IsEnableRVO() || IsKilled() || !GetWorld()) return {};
    FFloat pushForce = GetPhysicsPushForce();
    if (pushForce <= 0 || DiffTerrainHeight() > MaxPushHeight) return {};

    // Neighbours turn a walk aside only while they are in its way. One that a wall has stopped stays so.
    auto steer = [this](const FVector3& speed) { m_Speed = {speed.x, m_Speed.y, speed.z}; };
    if (!m_bPushed && m_fFraction == 0 && FVector3(m_Speed.x, 0, m_Speed.z) != FVector3::zero) steer(m_Walk);

    auto avoid = [this](const FVector3& preferred, FFloat maxSpeed) {
        return GetWorld()->ComputerNewVelocity(
            this, preferred, maxSpeed, ConfigUtil::timeHorizon, ConfigUtil::timeHorizonObst);
    };
    if (!HasSpeedXZ()) return avoid({}, pushForce);
    if (IsOnHit()) return {};

    const FVector3 horizontal(m_Speed.x, 0, m_Speed.z);
    FFloat maxSpeed = horizontal.magnitude();
    if (!IsRunAlongPathPlaying()) maxSpeed = FMath::Min(maxSpeed, GetRunSpeed()); // a path has its own pace
    else if (lastSpeed != FVector3::zero) steer(lastSpeed.normalized() * maxSpeed);
    steer(avoid(horizontal, maxSpeed));
    return {};
}

// For pushes, in every direction. A path run finds its own way.
void Actor::StopAtWall(FFloat fTime) {
    if (HasSpeedXZ() && !IsRunAlongPathPlaying() && IsWallAhead(FVector3(m_Speed.x, 0, m_Speed.z) * fTime))
        m_Speed.x = m_Speed.z = 0;
}

// The step of a long frame could lead over a wall, or across a row of cells, so it is tested in pieces.
static int PiecesOf(const FVector3& step) {
    constexpr int HalfCellsInGridSize = 4;
    const FFloat halfCell = FFloat(TerrainGridSpace::TerrainGridSize.x) / HalfCellsInGridSize;
    return (FVector3(step.x, 0, step.z).magnitude() / halfCell).ToInt() + 1;
}

// Whether a ray meets the scene. IsPhysicHit is made for looking down: it starts a step behind its point, and looks
// against its vector.
static bool Meets(const Actor& actor, const FVector3& from, const FVector3& direction, FFloat distance) {
    constexpr FFloat Step = CommonUtility::STEP_HEIGHT_LOWER;
    return ATerrainManager::IsPhysicHit(
        actor.GetGameModule(), from + direction * Step, -direction, (distance + Step).ToFloat(), actor.GetObjectAble());
}

// Looks up at 45° from above the feet, so that neither slopes nor low steps count as walls.
bool Actor::IsWallAhead(const FVector3& step) const {
    constexpr FFloat Diagonal = 1.4142f;
    const int pieces = PiecesOf(step);
    const FVector3 piece = step / pieces;
    const FFloat length = piece.magnitude();
    if (length <= 0) return false;

    const FVector3 ahead = (piece + FVector3::up * length).normalized();
    const FFloat distance = (length + GetPhysicRadius()) * Diagonal;
    FVector3 from = GetPosition() + FVector3::up * CommonUtility::STEP_HEIGHT_LOWER;
    for (int i = 0; i < pieces; ++i, from += piece)
        if (Meets(*this, from, ahead, distance)) return true;
    return false;
}

FFloat Actor::APPLY_FRACTION(FFloat speed, FFloat fraction, FFloat time) {
    constexpr FFloat Least = 0.01f;
    if (FMath::Abs(fraction) <= Least || FMath::Abs(speed) <= Least) return speed;

    FFloat slowed = speed > 0 ? speed - fraction * time : speed + fraction * time;
    return FMath::Sign(speed) == -FMath::Sign(slowed) ? 0 : slowed;
}

// The controller moves by the speed itself: under physics control, speeds are units per frame.
void Actor::MoveByController() {
    constexpr FFloat Tolerance = 0.01f;
    CharacterController* controller = m_pActorAgent->GetPhysicCtl();
    AInstanceAble* model = GetObjectAble();
    if (!controller || !model) return;

    // The model stands where it was last shown, which includes the agent's offset, or is parked while it is hidden.
    FVector3 start = m_Position + GetLogicOffset();
    if (model->GetPosition() == BaseConfig::INVAILD_POS) model->SetPosition(static_cast<Vector3>(start));
    controller->Move(static_cast<Vector3>(m_Speed));

    FVector3 moved = FVector3(model->GetPosition()) - start;
    m_PositionOffset += moved;
    if (m_Speed.y < 0 && moved.y > m_Speed.y + Tolerance) m_Speed.y = 0; // it stands on something
}

// Returns what is left of a step that a wall stops: the part along an axis or a slanted wall, and nothing if the actor
// faces the wall. Slanted ways are tested as far ahead as the step led: a short one would fit into the last gap before
// the wall, and lead the actor aside.
template<class Test> static FVector3 SlideOf(const FVector3& step, const Test& isFree) {
    constexpr float Turns[] = {0.2f, 0.4f, 0.7f, 1, 1.5f, 2.5f}; // the tangents of 11° to 68°
    FVector3 slide;
    auto consider = [&](const FVector3& way, FFloat share) {
        const FVector3 part = way * share;
        if (part.magnitude() > slide.magnitude() && isFree(way) && isFree(part)) slide = part;
    };
    consider({step.x, 0, 0}, 1);
    consider({0, 0, step.z}, 1);
    for (const FFloat turn : Turns)
        for (const FFloat side : {turn, -turn})
            consider({step.x - step.z * side, 0, step.z + step.x * side}, 1 / (1 + turn * turn));
    return slide;
}

void Actor::KeepInZones() {
    const FVector3 start = GetPosition() - m_PositionOffset;
    const int pieces = PiecesOf(m_PositionOffset);
    const FVector3 piece = m_PositionOffset / pieces;
    FVector3 place = start;
    auto isFree = [&](const FVector3& step) {
        return ATerrainLayers::CheckStepInZooms(GetGameModule(), place, place + step) == 0;
    };
    for (int i = 0; i < pieces; ++i) {
        FVector3 step = piece;
        if (!isFree(step)) {
            step = SlideOf(piece, isFree);
            if (step.x == 0) m_Speed.x = 0;
            if (step.z == 0) m_Speed.z = 0;
        }
        place += step;
    }
    m_PositionOffset.x = place.x - start.x;
    m_PositionOffset.z = place.z - start.z;
}

void Actor::UpdateAir() {
    if (!m_pActorAgent) return;
    if (m_eGroundType != EActorGroundType::Air) {
        m_bAirMosttop = false;
        m_AirMosttop = 0;
        return;
    }

    FFloat height = DiffTerrainHeight();
    if (height > m_AirMosttop) {
        m_AirMosttop = height;
    } else if (height > 0 && !m_bAirMosttop) {
        m_bAirMosttop = true;
        m_pActorAgent->OnJumpMostTop();
    }

    if (m_AirMosttop > 0 && m_Speed.y <= 0 && IsCollisionFlag(ECollisionFlag::DOWN))
        m_eGroundType = EActorGroundType::Ground;
}

// ---- The fold

// The nearest point of the ground may hold an actor back on its way. With each frame's fall, it would also lead it
// downhill.
static FVector3 LiftOntoGround(const Actor& actor, FVector3 position, const FVector3& way) {
    constexpr FFloat SteepestGround = 0.1f;
    const FVector3& up = actor.GetTerrainUp();
    const FVector3 nearest = actor.ProjectileTerrain(position);
    if (up == FVector3::up || up.y < SteepestGround) return nearest;

    const FVector3 ahead = way.normalized();
    position += ahead * FVector3::Dot(nearest - position, ahead);
    position.y -= FVector3::Dot(position - actor.GetTerrain(), up) / up.y;
    return position;
}

void Actor::UpdateFinalPosition(FFloat) {
    const FFloat reach = GroundReach();
    const FVector3 way(m_PositionOffset.x, 0, m_PositionOffset.z);
    if (m_bTerrainHit) FollowTerrain();
    m_Position += std::exchange(m_PositionOffset, {});

    bool isInGround = IsTerrainBelow(m_Position, reach.ToFloat());
    if (isInGround) {
        constexpr FFloat LandingSpeed = -3; // more than gravity gives a standing actor in a long frame
        if (m_bPushed && m_fFraction == 0 && m_Speed.y < LandingSpeed) Push({0, m_Speed.y, 0});
        m_Position = LiftOntoGround(*this, m_Position, way);
        m_Speed.y = FMath::Max(m_Speed.y, 0);
    }
    bool isRising = m_eGroundType == EActorGroundType::Air && m_Speed.y > 0;
    bool isDown = isInGround || DiffTerrainHeight() < CommonUtility::JUMP_HEIGHT_LOWER;
    EnableCollisionFlag(ECollisionFlag::DOWN, isDown && !isRising, false);
    ATerrainLayers::LimitInWorldZooms(GetGameModule(), m_Position);

    m_FoldedPosition = m_Position;
    WriteTransform();
}

// How far below its feet the ground may be for the actor to follow it. One that stands and moves on follows the ground
// down slopes of up to 45°, where it would fall from rest again and again.
FFloat Actor::GroundReach() const {
    constexpr float Touching = 0.01f;
    const FVector3 way(m_PositionOffset.x, 0, m_PositionOffset.z);
    const bool isWalking = m_eGroundType != EActorGroundType::Air && m_bUseGravity && m_Speed.y <= 0 &&
        way != FVector3::zero && IsTerrainBelow(m_Position, Touching);
    return isWalking ? way.magnitude() : FFloat::zero;
}

void Actor::WriteTransform() {
    FVector3 extraAngle = m_pActorAgent ? m_pActorAgent->GetLogicEulerAngle() : FVector3::zero;
    m_Transform.SetPosition(m_Position + GetLogicOffset());
    m_Transform.SetEulerAngle(m_Turn.CurrentEulerAngle() + extraAngle);
}

// A moving actor may have stepped into a slope. Beside a wall, a look along its own leaning axis could begin on the
// other side.
void Actor::FollowTerrain() {
    constexpr float ProbeDistance = 1000;
    AFrameworkBase* game = GetGameModule();
    ATerrainLayers* layers = ATerrainManager::GetTerrainLayers(game);
    if (!layers) return;

    const bool isMoving = m_PositionOffset != FVector3::zero; // in a short frame, its square would be 0
    const FVector3 place = m_Position + m_PositionOffset;
    const FFloat step = FVector3(m_PositionOffset.x, 0, m_PositionOffset.z).magnitude();
    FVector3 ground, normal;
    const EPhyTerrain found = isMoving
        ? ATerrainManager::FindGround(game, place, step, ground, normal, GetObjectAble())
        : layers->GetHeight(place, FVector3::up, ground, normal, ProbeDistance, GetObjectAble());
    if (found == EPhyTerrain::None || (found == EPhyTerrain::UnHitBelow && isMoving)) return;

    // Grid maps have no surface to lean with.
    const bool isSurface = found == EPhyTerrain::Hit && !layers->Grids().HasGridMaps();
    if (isSurface && !IsGrabbed()) SetUp(normal, 0, false);
    SetTerrain(ground, normal);
}

// ---- Position

FVector3 Actor::GetLogicOffset() const { return m_pActorAgent ? m_pActorAgent->GetLogicPosition() : FVector3::zero; }
FVector3 Actor::GetFinalPosition() const { return GetPositionNoAgent(true) + GetLogicOffset(); }

// The world's queries call this for every neighbour of every actor.
FVector3 Actor::GetPosition() const {
    FVector3 position = m_Position + m_PositionOffset;
    if (m_pActorAgent) position += m_pActorAgent->GetMotionPosition();
    if (m_bInnerPosition) position += m_pActorAgent->GetInnerPosition();
    return position;
}

FVector3 Actor::GetPositionNoAgent(bool bTerrainProjectile) const {
    FVector3 position = m_Position + m_PositionOffset;
    return bTerrainProjectile && IsTerrainBelow() ? ProjectileTerrain(position) : position;
}

void Actor::SetPosition(const FVector3& vPos) {
    if (IsPhysicCtl()) m_PositionOffset = vPos - m_Position;
    else m_Position = vPos;
}

void Actor::SetFinalPosition(const FVector3& vPos) {
    m_Position = vPos;
    if (m_pActorAgent) m_pActorAgent->ResetProperty();
    UpdateFinalPosition();
}

void Actor::SetPositionOffset(const FVector3& vPos, bool bAmount) {
    m_PositionOffset = bAmount ? m_PositionOffset + vPos : vPos;
}

void Actor::Shift(const FVector3& way) {
    if (way == FVector3::zero) return;

    auto isInside = [this] { return ATerrainLayers::CheckInZooms(GetGameModule(), m_Position, false) == 0; };
    const bool wasInside = isInside();
    m_Position += way;
    if (wasInside && !isInside()) ATerrainLayers::LimitInZooms(GetGameModule(), m_Position);
}

void Actor::SetTransfrom(const FVector3& vPosition, const FVector3& vEulerAngle, const FVector3& vScale) {
    m_Position = vPosition;
    SetEulerAngle(vEulerAngle);
    SetScale(vScale);
}

// ---- Speed

bool Actor::HasSpeedXZ() const {
    constexpr FFloat Least = 0.1f;
    return FMath::Abs(m_Speed.x) > Least || FMath::Abs(m_Speed.z) > Least;
}

void Actor::ResetMomentum(bool bProperty) {
    m_fGravity = GetGraphGravity();
    m_bUseGravity = true;
    m_fFraction = 0;
    m_Speed = m_PositionOffset = {};
    if (!m_bPushed) m_Walk = {}; // one that waits goes on after the push
    if (bProperty && m_pActorAgent) m_pActorAgent->ResetProperty();
}

// The coefficient says how many points of the attributes make one unit of speed; 0 switches their effect off.
FFloat Actor::AddQuickness(FFloat base, EBuffAttrType speedAttr, int32_t coefficient) const {
    if (coefficient == 0) return base;
    const ActorParameter& sheet = m_ActorParameter;
    FFloat points =
        sheet.GetBuffAttr(speedAttr, 0) + sheet.GetAttr(EAttrType::Quickness) - sheet.GetAttr(EAttrType::Retard);
    return FMath::Max(base + points / coefficient, 0);
}

FFloat Actor::GetRunSpeed() const {
    if (!m_pActionStateGraph) return 10;
    FFloat base = FMath::Max(m_pActionStateGraph->GetRunSpeed(), 0);
    return AddQuickness(base, EBuffAttrType::RunSpeedRate, ConfigUtil::SpeedCoefficient.K2);
}

FFloat Actor::GetFastRunSpeed() const {
    if (!m_pActionStateGraph) return 1;
    FFloat base = FMath::Max(m_pActionStateGraph->GetFastRunSpeed(), 0);
    return AddQuickness(base, EBuffAttrType::RunSpeedRate, ConfigUtil::SpeedCoefficient.K2);
}

FFloat Actor::GetAttackSpeed() const {
    FFloat base = m_ActorParameter.GetBaseAttr(EAttrType::AttackSpeedRate);
    return AddQuickness(base, EBuffAttrType::AttackSpeedRate, ConfigUtil::SpeedCoefficient.K1);
}

// ---- Values of the graph

FFloat Actor::GetGraphGravity() const {
    return m_pActionStateGraph ? m_pActionStateGraph->GetPhysicsGravity() : CommonUtility::GTRAVITY_VALUE;
}

FFloat Actor::GetJumpHorizenSpeed() const {
    return m_pActionStateGraph ? m_pActionStateGraph->GetJumpHorizenSpeed() : 1;
}
FFloat Actor::GetJumpVerticalSpeed() const {
    return m_pActionStateGraph ? m_pActionStateGraph->GetJumpVerticalSpeed() : 1;
}
FFloat Actor::GetFallingSpeed() const { return m_pActionStateGraph ? m_pActionStateGraph->GetFallingSpeed() : 0; }
FFloat Actor::GetMaxJumpHeight() const { return m_pActionStateGraph ? m_pActionStateGraph->GetMaxJumpHeight() : 1000; }
float Actor::GetFootShadowScale() const { return m_pActionStateGraph ? m_pActionStateGraph->GetFootShadowScale() : 1; }

FFloat Actor::GetPhysicRadius() const {
    if (!m_pActionStateGraph) return AWorldNode::GetPhysicRadius();
    return m_pActionStateGraph->GetPhysicsRadius() * m_Transform.GetScaleMag();
}

FFloat Actor::GetPhysicsPushForce() const {
    return m_pActionStateGraph ? FMath::Max(m_pActionStateGraph->GetPhysicsPushForce(), 0) : 1;
}

// ---- Turning

FFloat Actor::GetTurnTime() const {
    for (const ActionState* state : {m_Main.state.Get(), m_Override.state.Get()})
        if (state && state->GetCore()->turnSpeed >= 0) return state->GetCore()->turnSpeed;
    return m_pActionStateGraph ? m_pActionStateGraph->GetTurnTime() : AWorldNode::GetTurnTime();
}

void Actor::SetDirection(const FVector3& vDir, FFloat turnTime, bool replaceTurnTime) {
    FVector3 direction = vDir.normalized();
    if (direction == FVector3::zero || m_Turn.HasDirection(direction)) return;
    m_Turn.TurnToDirection(direction, turnTime > 0 ? turnTime : GetTurnTime(), replaceTurnTime);
}

void Actor::SetUp(const FVector3& vUp, FFloat turnTime, bool replaceTurnTime) {
    FVector3 up = vUp.normalized();
    if (up == FVector3::zero || m_Turn.HasUp(up)) return;
    m_Turn.TurnToUp(up, turnTime > 0 ? turnTime : GetTurnTime(), replaceTurnTime);
}

void Actor::SetEulerAngle(const FVector3& vEulerAngle) {
    m_Turn.TurnTo(FQuaternion::Euler(vEulerAngle), GetTurnTime(), true);
}

void Actor::TurnBy(const FVector3& eulerAngle) {
    if (eulerAngle != FVector3::zero) SetEulerAngleImmediately(m_Turn.CurrentEulerAngle() + eulerAngle);
}

void Actor::SetDirectionImmediately(const FVector3& vDir) {
    if (vDir == FVector3::zero) return;
    FQuaternion rotation;
    CommonUtility::CU_GetQuaternionFromDirection(vDir, GetUp(), rotation);
    m_Turn.TurnTo(rotation, 0, true);
}

void Actor::SetEulerAngleImmediately(const FVector3& vEulerAngle) {
    m_Turn.TurnTo(FQuaternion::Euler(vEulerAngle), 0, true);
}

}
