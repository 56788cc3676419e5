/*
 * Looks up the TerrainGrids of a framework's terrain on every call and forwards to it, so no state
 * is held here apart from one empty fallback instance. Calls that add or remove maps and links go
 * through FindGrids and stop at null, while most reads go through GridsOf and need no null check.
 * Cell writes and state checks run over the whole map list and leave it to each map to turn down
 * points that it does not hold.
 */
#include "world/terrain/TerrainGridFacade.h"

#include "world/terrain/ATerrainManager.h"

#include <algorithm>

namespace morvane {

// Null means that there are no terrain layers at all. A terrain without maps still gives a
// pointer, and IsTerrainBlock answers differently for the two.
static TerrainGrids* FindGrids(AFrameworkBase* framework) {
    ATerrainLayers* layers = ATerrainManager::GetTerrainLayers(framework);
    return layers ? &layers->Grids() : nullptr;
}

// The fallback is static because GetGridMaps returns a reference obtained from it, which would
// dangle if the instance were a local.
static const TerrainGrids& GridsOf(AFrameworkBase* framework) {
    static const TerrainGrids none;
    const TerrainGrids* grids = FindGrids(framework);
    return grids ? *grids : none;
}

// ---- Maps

bool TerrainGridFacade::AddGridMap(AFrameworkBase* framework, TerrainGrids::GridMapPtr gridMap) {
    TerrainGrids* grids = FindGrids(framework);
    return grids && grids->AddGridMap(std::move(gridMap));
}

bool TerrainGridFacade::RemoveGridMap(AFrameworkBase* framework, int id) {
    TerrainGrids* grids = FindGrids(framework);
    return grids && grids->RemoveGridMap(id);
}

void TerrainGridFacade::ClearGridMaps(AFrameworkBase* framework) {
    if (TerrainGrids* grids = FindGrids(framework)) grids->ClearGridMaps();
}

void TerrainGridFacade::BuildGridMap(AFrameworkBase* framework, bool bRebuild) {
    // The second argument keeps road and obstacle cells through a rebuild. With `bRebuild` false,
    // maps that already have cells are left alone.
    for (auto& gridMap : GetGridMaps(framework)) gridMap->Build(bRebuild, true);
}

TerrainGridMap* TerrainGridFacade::ExternGridMap(AFrameworkBase* framework, const Vector3Int& rectMin,
    const Vector3Int& rectMax, bool bRebuild, bool bKeepOldStates) {
    // A map that returns false has not been changed, so trying them in turn has no side effects.
    // Without `bRebuild`, the returned map has a larger stand area but still its old cells.
    for (auto& gridMap : GetGridMaps(framework))
        if (gridMap->Extern(rectMin, rectMax, bRebuild, bKeepOldStates)) return gridMap.get();
    return nullptr;
}

bool TerrainGridFacade::HasGridMaps(AFrameworkBase* framework) { return GridsOf(framework).HasGridMaps(); }

// The list is returned by reference, so don't add or remove maps while looping over it.
const std::vector<TerrainGrids::GridMapPtr>& TerrainGridFacade::GetGridMaps(AFrameworkBase* framework) {
    return GridsOf(framework).GetGridMaps();
}

TerrainGridMap* TerrainGridFacade::GetGridMapByID(AFrameworkBase* framework, int id) {
    return GridsOf(framework).GetGridMapByID(id);
}

TerrainGridMap* TerrainGridFacade::GetGridMap(
    AFrameworkBase* framework, const Vector3Int& worldGrid, bool bProjectionClosely) {
    return GridsOf(framework).GetGridMap(worldGrid, bProjectionClosely);
}

// ---- Cells

void TerrainGridFacade::SetGridStateByWorld(AFrameworkBase* framework, const Vector3Int& worldGrid, EGridState state) {
    // Where maps overlap on one level, each of them takes the new state.
    for (auto& gridMap : GetGridMaps(framework)) gridMap->SetGridStateByWorld(worldGrid, state);
}

void TerrainGridFacade::SetRegionGridState(
    AFrameworkBase* framework, const Vector3Int& worldGrid, const Vector2Int& gridSize, EGridState state) {
    for (auto& gridMap : GetGridMaps(framework)) gridMap->SetRegionGridState(worldGrid, gridSize, state);
}

GridNode TerrainGridFacade::GetGridByWorld(AFrameworkBase* framework, const Vector3Int& worldGrid) {
    // Only the one map picked here is read, whereas CheckGridStateByWorld accepts a match on any
    // map, so the two can differ where maps overlap. Without a map the result is DEF, whose state
    // 0 matches no flag.
    const TerrainGridMap* gridMap = GetGridMap(framework, worldGrid, false);
    return gridMap ? gridMap->GetGridByWorld(worldGrid) : GridNode::DEF;
}

bool TerrainGridFacade::CheckGridStateByWorld(AFrameworkBase* framework, const Vector3Int& worldGrid, uint32_t flags) {
    return std::ranges::any_of(
        GetGridMaps(framework), [&](auto& gridMap) { return gridMap->CheckGridByWorld(worldGrid, flags); });
}

bool TerrainGridFacade::CheckRegionGrid(AFrameworkBase* framework, const Vector3Int& worldGridMin,
    const Vector3Int& worldGridMax, uint32_t flag, const OrderedSet<Vector3Int>* vIngoreGrids) {
    return std::ranges::any_of(GetGridMaps(framework),
        [&](auto& gridMap) { return gridMap->CheckRegionGrid(worldGridMin, worldGridMax, flag, vIngoreGrids); });
}

bool TerrainGridFacade::IsTerrainBlock(AFrameworkBase* framework, const FVector3& worldPos) {
    const TerrainGrids* grids = FindGrids(framework);
    // GridsOf would not do here, since it makes a missing terrain look like one without maps, and
    // those two cases have opposite results.
    if (!grids) return true;
    if (!grids->HasGridMaps()) return false;

    Vector3Int worldGrid = WorldPosToWorldGrid3D(static_cast<Vector3>(worldPos));
    const TerrainGridMap* gridMap = grids->GetGridMap(worldGrid, true);
    return !gridMap || gridMap->GetGridByWorld(worldGrid).IsState(EGridState::Obstacle);
}

bool TerrainGridFacade::SimpleMove(
    AFrameworkBase* framework, const FVector3& worldPos, FVector3 vSpeed, float fRadius) {
    // The radius lengthens the step, so that the mover's front edge is tested: a step of 3 along x
    // with radius 0.5 tests the point 3.5 ahead. A zero step has no direction to normalize and
    // tests the current position. Only the cell at the final point is read, not those crossed on
    // the way.
    if (vSpeed.sqrMagnitude() <= 0) vSpeed = {};
    else if (std::abs(fRadius) >= 0.01f) vSpeed += vSpeed.normalized() * fRadius;
    return !IsTerrainBlock(framework, worldPos + vSpeed);
}

// ---- Ways

bool TerrainGridFacade::IsWayFree(AFrameworkBase* framework, const FVector3& from, const FVector3& to) {
    const TerrainGrids& grids = GridsOf(framework);
    // A missing terrain counts as free here, because the fallback has no maps. IsTerrainBlock
    // treats that case as blocked.
    return !grids.HasGridMaps() || grids.IsWayFree(from, to);
}

void TerrainGridFacade::StraightenPath(AFrameworkBase* framework, std::vector<RunPoint>& points) {
    GridsOf(framework).StraightenPath(points);
}

// ---- Links

bool TerrainGridFacade::AddTerrainGridLinkOffline(
    AFrameworkBase* framework, int startMap, int endMap, const TerrainGridLinkOffline& linkOffline) {
    TerrainGrids* grids = FindGrids(framework);
    return grids && grids->AddTerrainGridLinkOffline(startMap, endMap, linkOffline);
}

void TerrainGridFacade::RemoveTerrainGridLinkOffline(AFrameworkBase* framework, int startMap, int endMap) {
    if (TerrainGrids* grids = FindGrids(framework)) grids->RemoveTerrainGridLinkOffline(startMap, endMap);
}

TerrainGridLinkOffline TerrainGridFacade::GetTerrainGridLinkOffline(
    AFrameworkBase* framework, int startMap, int endMap) {
    // The caller gets its own copy, which later changes to the links do not affect.
    return GridsOf(framework).GetTerrainGridLinkOffline(startMap, endMap);
}

const std::vector<int>& TerrainGridFacade::GetBridgeTerrainGridMaps(AFrameworkBase* framework, int mapID) {
    return GridsOf(framework).GetBridgeTerrainGridMaps(mapID);
}

}
