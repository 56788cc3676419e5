/*
 * Gives static access to the terrain of a framework and adds what needs several looks at it. Most
 * functions fetch the layers through GetTerrainLayers and forward the call, or return a neutral
 * result if there are none. FindGround combines several height queries to tell floors from roofs,
 * and FindWay calls it piece by piece to follow the ground. The last part works on the terrain
 * plane, which is plain geometry and casts no rays.
 */
#include "world/terrain/ATerrainManager.h"

#include "core/BaseUtil.h"
#include "core/CommonUtility.h"
#include "framework/module/AFrameworkModule.h"

namespace morvane {

REGISTER(ATerrainManager)

void ATerrainManager::Update(float fFrame) {
    if (m_Terrains) m_Terrains->Update(fFrame);
    InnerUpdate(fFrame);
}

// Runs the path searches after the derived class's own job, while Update serves the layers first.
bool ATerrainManager::JobUpdate(float, const UserData&) {
    OnJobUpdate();
    if (m_Terrains) m_Terrains->OnJobUpdate();
    return true;
}

void ATerrainManager::Clear() {
    if (m_Terrains) m_Terrains->Clear();
    OnClear();
}

ATerrainManager* ATerrainManager::GetInstance(AFrameworkBase* framework) {
    // A framework of another kind has no terrain manager, so callers must expect null.
    auto* game = As<AFrameworkModule>(framework);
    return game ? game->terrainManager() : nullptr;
}

ATerrainLayers* ATerrainManager::GetTerrainLayers(AFrameworkBase* framework) {
    ATerrainManager* manager = GetInstance(framework);
    return manager ? manager->GetTerrains() : nullptr;
}

void ATerrainManager::DirtyClear(AFrameworkBase* framework) {
    if (ATerrainManager* manager = GetInstance(framework)) manager->OnDitryClear();
}

// ---- The ground below a position

EPhyTerrain ATerrainManager::GetHeight(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp,
    FVector3& terrain, FVector3& normal, float maxDistance, const AInstanceAble* pIngore) {
    // Set here so that the normal is usable even without layers. `terrain` is not written in that
    // case, so check for None before reading it.
    normal = curUp;
    ATerrainLayers* layers = GetTerrainLayers(framework);
    return layers ? layers->GetHeight(curPos, curUp, terrain, normal, maxDistance, pIngore) : EPhyTerrain::None;
}

EPhyTerrain ATerrainManager::GetHeight(AFrameworkBase* framework, const FVector3& curPos, const Vector3& curUp,
    FVector3& terrain, FVector3& normal, int& mask, float maxDistance, const AInstanceAble* pIngore) {
    normal = curUp;
    ATerrainLayers* layers = GetTerrainLayers(framework);
    return layers ? layers->GetHeight(curPos, curUp, terrain, normal, mask, maxDistance, pIngore) : EPhyTerrain::None;
}

// Looks down from above the head. A surface that is higher than a step could lead is a bridge or a roof if it has an
// underside, or if only a derived class of ATerrainLayers finds it: such layers carry only what is above them.
EPhyTerrain ATerrainManager::FindGround(AFrameworkBase* framework, const FVector3& place, FFloat step,
    FVector3& terrain, FVector3& normal, const AInstanceAble* pIngore) {
    constexpr float ProbeDistance = 1000;
    constexpr FFloat StepHeight = CommonUtility::STEP_HEIGHT_LOWER;
    auto above = [&](FFloat height) { return place + FVector3::up * height; };
    auto lookFrom = [&](FFloat height) {
        return GetHeight(framework, above(height), FVector3::up, terrain, normal, ProbeDistance, pIngore);
    };

    const EPhyTerrain found = lookFrom(CommonUtility::RAY_HIT_OFFSET_UP);
    // The excess is how far the surface lies above what a step could reach. With the place at 0
    // and a step of 0.5, the reach is 1, and a surface at 4 has an excess of 3.
    const FFloat reach = step + StepHeight, excess = terrain.y - place.y - reach;
    // Without layers the result is None and ends here, so the layers fetched below exist.
    if (found != EPhyTerrain::Hit || excess <= 0) return found;

    // IsPhysicHit starts a step behind its point, and looks against its vector.
    FVector3 solid, up;
    // The qualified call leaves out overrides in derived classes. If it finds lower ground than
    // the first look did, the higher surface came from the derived class alone.
    GetTerrainLayers(framework)->ATerrainLayers::GetHeight(
        above(CommonUtility::RAY_HIT_OFFSET_UP), FVector3::up, solid, up, ProbeDistance, pIngore);
    // The ray thus starts exactly at the reach and points up for the length of the excess, from 1
    // to 4 in the case above. It looks for an underside between the mover and the surface.
    const bool isRoof = solid.y < terrain.y ||
        IsPhysicHit(framework, above(reach + StepHeight), -FVector3::up, (excess + StepHeight).ToFloat(), pIngore);
    // The second look starts its ray at the reach, beneath the roof, and overwrites `terrain` and
    // `normal` with the ground there.
    return isRoof ? lookFrom(step) : found;
}

// Returns points that follow the ground from one place to the other. It falls back to the two ends
// alone if the start is not on the ground, if the whole way is flat, or if the target's height
// fits neither the start nor the ground at the end.
std::vector<FVector3> ATerrainManager::FindWay(
    AFrameworkBase* framework, const FVector3& from, const FVector3& to, const AInstanceAble* pIngore) {
    constexpr FFloat Touching = 0.05f, StepHeight = CommonUtility::STEP_HEIGHT_LOWER;
    const FVector3 way(to.x - from.x, 0, to.z - from.z);
    // Each piece is shorter than half a step: a way of 3 gives 13 pieces of about 0.23. The extra
    // one also avoids a division by zero when both places have the same x and z.
    const int pieces = (way.magnitude() * 2 / StepHeight).ToInt() + 1; // short enough for stairs of 45°
    const FFloat length = way.magnitude() / pieces;

    FVector3 place = from, ground, normal;
    auto isNear = [&](FFloat height, FFloat other) { return FMath::Abs(height - other) <= Touching; };
    auto hasGround = [&](FFloat reach) {
        return FindGround(framework, place, length, ground, normal, pIngore) == EPhyTerrain::Hit &&
            FMath::Abs(ground.y - place.y) <= reach;
    };
    // A mover in the air has no ground to follow and goes straight.
    if (!hasGround(Touching)) return {from, to};

    std::vector<FVector3> points{from};
    bool isFlat = true;
    for (int i = 1; i <= pieces; ++i) {
        // Computed from the start each time, so rounding errors do not add up. The height carries
        // over from the previous point.
        place = {from.x + way.x * i / pieces, place.y, from.z + way.z * i / pieces}; // way * i is cut to 32 bits
        // Where the ground is missing or more than a step away, as over a gap, the way goes on at
        // the last height.
        if (hasGround(StepHeight)) place.y = ground.y;
        isFlat = isFlat && isNear(place.y, from.y);
        points.push_back(place);
    }
    // A target at the start's height also counts as a walk, even on a slope: from 0 to 0 with
    // ground rising to 2, the points end at 2. A target at 1 would fit neither and gives the
    // straight line.
    const bool isWalk = isNear(to.y, from.y) || isNear(to.y, place.y);
    return isFlat || !isWalk ? std::vector{from, to} : points;
}

bool ATerrainManager::Raycast(
    AFrameworkBase* framework, const FVector3& curPos, const FVector3& vDir, FFloat distance, RaycastHit& hit) {
    // Cleared first, so that no old hit remains when there are no layers.
    hit = {};
    ATerrainLayers* layers = GetTerrainLayers(framework);
    return layers && layers->Raycast(curPos, vDir, distance, hit);
}

void ATerrainManager::AdjustTerrainLower(AFrameworkBase* framework, FVector3& curPos) {
    if (ATerrainLayers* layers = GetTerrainLayers(framework)) layers->AdjustTerrainLower(curPos);
}

void ATerrainManager::EnableTerrainLowerLimit(AFrameworkBase* framework, bool bEnable) {
    if (ATerrainLayers* layers = GetTerrainLayers(framework)) layers->EnableTerrainLowerLimit(bEnable);
}

void ATerrainManager::SetTerrainLowerLimit(AFrameworkBase* framework, FFloat fLowerHeightLimit) {
    if (ATerrainLayers* layers = GetTerrainLayers(framework)) layers->SetTerrainLowerLimit(fLowerHeightLimit);
}

// ---- The terrain plane

FVector3 ATerrainManager::GetTerrainPosition(AFrameworkBase* framework) {
    ATerrainLayers* layers = GetTerrainLayers(framework);
    return layers ? layers->GetTerrainPosition() : FVector3::zero;
}

FVector3 ATerrainManager::GetTerrainUp(AFrameworkBase* framework) {
    ATerrainLayers* layers = GetTerrainLayers(framework);
    return layers ? layers->GetTerrainUp() : FVector3::up;
}

void ATerrainManager::SetTerrainPosition(
    AFrameworkBase* framework, const FVector3& terrain, const FVector3& terraionUp) {
    if (ATerrainLayers* layers = GetTerrainLayers(framework)) layers->SetTerrainPosition(terrain, terraionUp);
}

bool ATerrainManager::IsTerrainBelow(const FVector3& terrainPos, const FVector3& terrainUp, const FVector3& position) {
    // A position exactly on the plane does not count as below. For a plane at height 1 facing up,
    // a position at 0.5 gives -0.5 and is below.
    return FVector3::Dot(position - terrainPos, terrainUp) < 0;
}

bool ATerrainManager::IsTerrainBelow(AFrameworkBase* framework, const FVector3& position) {
    ATerrainLayers* layers = GetTerrainLayers(framework);
    return layers && IsTerrainBelow(layers->GetTerrainPosition(), layers->GetTerrainUp(), position);
}

bool ATerrainManager::IsTerrainBelowProj(AFrameworkBase* framework, const FVector3& position, FVector3& adjustPos) {
    bool isBelow = IsTerrainBelow(framework, position);
    // The output is written in both cases, so callers can use it without checking the result. The
    // test matters because the projection called here does not look at the side itself.
    adjustPos = isBelow ? ProjTerrain(framework, position) : position;
    return isBelow;
}

// Moves a position onto the plane from either side, unlike the overloads that take a plane, which
// leave positions on or above it alone.
FVector3 ATerrainManager::ProjTerrain(AFrameworkBase* framework, const FVector3& curPos) {
    ATerrainLayers* layers = GetTerrainLayers(framework);
    if (!layers) return curPos;
    return BaseUtil::ProjectPointOnPlane(layers->GetTerrainUp(), layers->GetTerrainPosition(), curPos);
}

Vector3 ATerrainManager::ProjTerrain(const Vector3& terrainPos, const Vector3& terrainUp, const Vector3& curPos) {
    if (Dot(curPos - terrainPos, terrainUp) >= 0) return curPos;
    return BaseUtil::ProjectPointOnPlane(terrainUp, terrainPos, curPos);
}

// The side of the plane is decided in floats.
FVector3 ATerrainManager::ProjTerrain(const FVector3& terrainPos, const FVector3& terrainUp, const FVector3& curPos) {
    if (FFloat(Dot(static_cast<Vector3>(curPos - terrainPos), static_cast<Vector3>(terrainUp))) >= 0) return curPos;
    // Only the choice of side uses floats; the projection gets the unconverted values.
    return BaseUtil::ProjectPointOnPlane(terrainUp, terrainPos, curPos);
}

bool ATerrainManager::ProjTerrainHeight(AFrameworkBase* framework, const FVector3& position, FFloat& fHeight) {
    ATerrainLayers* layers = GetTerrainLayers(framework);
    fHeight = layers ? ProjTerrainHeight(layers->GetTerrainPosition(), layers->GetTerrainUp(), position) : 0;
    // True if there are layers, which tells a height of 0 on the plane from the 0 that stands for
    // no terrain.
    return layers;
}

float ATerrainManager::ProjTerrainHeight(const Vector3& terrainPos, const Vector3& terrainUp, const Vector3& curPos) {
    return BaseUtil::PointDistancePlane(terrainUp, terrainPos, curPos);
}

FFloat ATerrainManager::ProjTerrainHeight(
    const FVector3& terrainPos, const FVector3& terrainUp, const FVector3& curPos) {
    return BaseUtil::PointDistancePlane(terrainUp, terrainPos, curPos);
}

}
