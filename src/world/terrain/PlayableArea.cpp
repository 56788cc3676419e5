/*
 * Tells whether a position or a step stays within the playable area, and moves positions back into
 * it. Three limits work together: the world's limit region, the free cells of the grid maps, and
 * the zones. The checks return bits, 1 for x and 2 for z, with 0 meaning inside. CheckStepInZooms
 * compares the results for both ends of a step, and LimitInZooms applies the limits in turn.
 * Without terrain layers, the checks return 0 and positions stay as they are.
 */
#include "framework/module/AFrameworkModule.h"
#include "world/terrain/ATerrainLayers.h"
#include "world/terrain/ATerrainManager.h"
#include "world/World.h"

#include <climits>

// The playable area of an ATerrainLayers.

namespace morvane {

void ATerrainLayers::AddTerrainZoom(
    AFrameworkBase* framework, int guid, const std::vector<Vector3>& vPolygon, const Vector3& centerPos, bool bClear) {
    if (auto* layers = ATerrainManager::GetTerrainLayers(framework))
        layers->OnAddTerrainZoom(guid, vPolygon, centerPos, bClear);
}

void ATerrainLayers::RemoveTerrainZoom(AFrameworkBase* framework, int guid) {
    if (auto* layers = ATerrainManager::GetTerrainLayers(framework)) layers->OnRemoveTerrainZoom(guid);
}

// Returns the limit region's range on an axis, or no limit if the range is 0.5 or less.
static std::pair<FFloat, FFloat> LimitOf(const World& world, FFloat FVector3::*axis) {
    FFloat min = world.GetMinLimitRegion().*axis, max = world.GetMaxLimitRegion().*axis;
    return max - min > FFloat::half ? std::pair(min, max) : std::pair(FFloat::MinValue, FFloat::MaxValue);
}

// Flying movers are stopped by the obstacles below them. A link can be walked on, whatever it leads over.
static bool IsFreeCell(const TerrainGrids& grids, const FVector3& position) {
    const Vector3 place(position);
    const GridNode& cell = grids.GetGridBelow(place);
    return (cell.IsValid() && !cell.IsState(EGridState::Obstacle)) || grids.FindLinkAt(place);
}

int ATerrainLayers::CheckInZooms(AFrameworkBase* pFramework, const FVector3& vPosition, bool bOnlyAxisX) {
    const ATerrainLayers* layers = ATerrainManager::GetTerrainLayers(pFramework);
    if (!layers) return 0;

    const World* world = As<AFramework>(pFramework)->world();
    auto isBeyond = [&](FFloat FVector3::*axis) {
        if (!world) return false;
        auto [min, max] = LimitOf(*world, axis);
        return vPosition.*axis < min || vPosition.*axis > max;
    };

    int result = isBeyond(&FVector3::x);
    if (bOnlyAxisX && result) return result;
    // `bOnlyAxisX` skips only this limit. The grid maps and zones below can still set the bit for
    // z.
    if (!bOnlyAxisX && isBeyond(&FVector3::z)) result |= 2;

    // A blocked or missing cell belongs to no single axis, so it sets both bits.
    if (!layers->m_Grids.GetGridMaps().empty() && !IsFreeCell(layers->m_Grids, vPosition)) return 3;

    if (layers->m_Zones.zooms.empty()) return result;
    const Zoom* zoom = layers->m_Zones.Find(vPosition);
    // Being in no zone counts as a violation along z, and being outside the shape of the zone
    // found as one along x.
    if (!zoom) return result | 2;
    return zoom->IsContain(vPosition) ? result : result | 1;
}

int ATerrainLayers::CheckInZooms(const AWorldNode* pNode, bool bOnlyAxisX) {
    return pNode ? CheckInZooms(pNode->GetGameModule(), pNode->GetPosition(), bOnlyAxisX) : 0;
}

int ATerrainLayers::CheckStepInZooms(AFrameworkBase* pFramework, const FVector3& vFrom, const FVector3& vTo) {
    int violated = CheckInZooms(pFramework, vTo, false);
    // The start matters only if the target violates something. A mover that was inside gets the
    // full result.
    const int before = violated ? CheckInZooms(pFramework, vFrom, false) : 0;
    if (!before) return violated;

    // Becomes the place to return to, from which `leadsAway` tells the direction of the step. The
    // grid maps have no part in it.
    FVector3 inside = vFrom;
    LimitInWorldZooms(pFramework, inside);
    // The layers exist here, since CheckInZooms returns 0 without them and `before` is not 0.
    const TerrainZones& zones = ATerrainManager::GetTerrainLayers(pFramework)->m_Zones;
    zones.Limit(inside);

    // Beyond the end of a zone, its sides go on.
    const FVector3 beside(vTo.x, vTo.y, inside.z);
    if (const Zoom* zoom = zones.Find(beside); zoom && !zoom->IsContain(beside)) violated |= 1;

    auto leadsAway = [&](FFloat FVector3::*axis) {
        const FFloat from = vFrom.*axis, to = vTo.*axis, back = inside.*axis;
        return (to < from && from < back) || (to > from && from > back);
    };
    // With a limit of x = 10, a step from 12 to 13 leads away and returns 1, while one from 12 to
    // 11 returns 0. If the latter also newly crosses the z limit, `violated` is 3 and `before` is
    // 1, which leaves 2.
    const int away = leadsAway(&FVector3::x) | leadsAway(&FVector3::z) << 1;

    // A limit that the mover was beyond already forbids only steps further away.
    return violated & (away | ~before);
}

void ATerrainLayers::LimitInWorldZooms(AFrameworkBase* pFramework, FVector3& vPosition) {
    const World* world = ATerrainManager::GetTerrainLayers(pFramework) ? As<AFramework>(pFramework)->world() : nullptr;
    if (!world) return;

    auto limit = [&](FFloat FVector3::*axis) {
        auto [min, max] = LimitOf(*world, axis);
        vPosition.*axis = FMath::Clamp(vPosition.*axis, min, max);
    };
    limit(&FVector3::x);
    limit(&FVector3::z);
}

void ATerrainLayers::LimitInZooms(AFrameworkBase* pFramework, FVector3& vPosition) {
    const ATerrainLayers* layers = ATerrainManager::GetTerrainLayers(pFramework);
    if (!layers) return;

    LimitInWorldZooms(pFramework, vPosition);
    layers->m_Zones.Limit(vPosition);
    // This comes last because it accepts only cells that pass CheckInZooms, so a cell it moves to
    // also keeps the other limits.
    layers->LimitInGridMaps(pFramework, vPosition);
}

// Returns two corners of the area that all grid maps cover together.
static std::pair<Vector2Int, Vector2Int> AreaOf(const TerrainGrids& grids) {
    // Starts inverted, so that the first map replaces both corners. Without maps it would stay so,
    // which the caller rules out.
    Vector2Int min{INT_MAX, INT_MAX}, max{INT_MIN, INT_MIN};
    for (const auto& gridMap : grids.GetGridMaps()) {
        min = Min(min, gridMap->GetStandMin());
        max = Max(max, gridMap->GetStandMax());
    }
    return {min, max};
}

// Searches outwards in square rings of cells, as maps can be large.
void ATerrainLayers::LimitInGridMaps(AFrameworkBase* pFramework, FVector3& vPosition) const {
    if (m_Grids.GetGridMaps().empty() || IsFreeCell(m_Grids, vPosition)) return;

    const auto [min, max] = AreaOf(m_Grids);
    const FVector3 first = WorldGridToWorldPos(min, 0), end = WorldGridToWorldPos(max, 0);
    // A position far outside starts at the nearest edge of the area, which bounds the number of
    // rings.
    const FVector3 origin(
        FMath::Clamp(vPosition.x, first.x, end.x), vPosition.y, FMath::Clamp(vPosition.z, first.z, end.z));
    // World grid points are finer than cells: dividing by WholeCell gives cells, and `visit`
    // multiplies back.
    const Vector2Int start = WorldPosToWorldGrid(static_cast<Vector3>(origin)) / WholeCell;

    FFloat least = FFloat::MaxValue;
    auto visit = [&](int column, int row) {
        FVector3 place = WorldGridToWorldPos((start + Vector2Int{column, row}) * WholeCell, 0);
        place.y = origin.y;
        const FFloat squared = (place - origin).sqrMagnitude();
        // The cheap comparison comes first and spares most cells the full check once a near one is
        // known.
        if (squared >= least || CheckInZooms(pFramework, place, false) != 0) return;

        least = squared;
        vPosition = place;
    };

    // Enough rings to cover the area from any cell in it: for 10 by 6 cells, up to ring 11. If no
    // cell passes, the position stays unchanged.
    int last = std::max(max.x - min.x, max.y - min.y) / WholeCell + 1;
    // The first hit lowers `last`. A corner of ring 4 is about 5.7 cells away, so after a hit
    // there the search goes on to ring 4 + 2 + 1 = 7.
    for (int ring = 0; ring <= last; ++ring) {
        // Corners come up twice, and the single cell of ring 0 four times. This is harmless, as an
        // accepted cell is not nearer than itself.
        for (int i = -ring; i <= ring; ++i) {
            visit(i, -ring);
            visit(i, ring);
            visit(-ring, i);
            visit(ring, i);
        }
        // The sides of the next rings are nearer than the corners of this one.
        if (least < FFloat::MaxValue) last = std::min(last, ring + ring / 2 + 1);
    }
}

}
