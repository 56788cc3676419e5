#pragma once

#include "core/FVector.h"
#include "world/terrain/TerrainGrids.h"

namespace morvane {

class AFrameworkBase;

// Static access to the grid maps of a framework's terrain; ATerrainLayers inherits it. Without a terrain, the functions
// do nothing and return false, null or an empty list.
class TerrainGridFacade : public TerrainGridSpace {
public:
    // ---- Maps, in the order they were added

    static bool AddGridMap(AFrameworkBase* framework, TerrainGrids::GridMapPtr gridMap);
    static bool RemoveGridMap(AFrameworkBase* framework, int id);
    static void ClearGridMaps(AFrameworkBase* framework);
    static void BuildGridMap(AFrameworkBase* framework, bool bRebuild);
    // Grows the first map that lies within the rectangle and returns it.
    static TerrainGridMap* ExternGridMap(AFrameworkBase* framework, const Vector3Int& rectMin,
        const Vector3Int& rectMax, bool bRebuild, bool bKeepOldStates);

    static bool HasGridMaps(AFrameworkBase* framework);
    static const std::vector<TerrainGrids::GridMapPtr>& GetGridMaps(AFrameworkBase* framework);
    static TerrainGridMap* GetGridMapByID(AFrameworkBase* framework, int id);
    static TerrainGridMap* GetGridMap(AFrameworkBase* framework, const Vector3Int& worldGrid, bool bProjectionClosely);

    // ---- Cells, on all maps of the point's level

    static void SetGridStateByWorld(AFrameworkBase* framework, const Vector3Int& worldGrid, EGridState state);
    static void SetRegionGridState(
        AFrameworkBase* framework, const Vector3Int& worldGrid, const Vector2Int& gridSize, EGridState state);
    static GridNode GetGridByWorld(AFrameworkBase* framework, const Vector3Int& worldGrid);
    static bool CheckGridStateByWorld(AFrameworkBase* framework, const Vector3Int& worldGrid, uint32_t flags);
    static bool CheckRegionGrid(AFrameworkBase* framework, const Vector3Int& worldGridMin,
        const Vector3Int& worldGridMax, uint32_t flag, const OrderedSet<Vector3Int>* vIngoreGrids = nullptr);

    // True on an obstacle or outside all maps. Without maps nothing blocks; without a terrain everything does.
    static bool IsTerrainBlock(AFrameworkBase* framework, const FVector3& worldPos);
    // Returns whether a mover of that radius can take the step.
    static bool SimpleMove(AFrameworkBase* framework, const FVector3& worldPos, FVector3 vSpeed, float fRadius);

    // ---- Ways; see TerrainGrids. Without maps, every way is free.

    static bool IsWayFree(AFrameworkBase* framework, const FVector3& from, const FVector3& to);
    static void StraightenPath(AFrameworkBase* framework, std::vector<RunPoint>& points);

    // ---- Links

    static bool AddTerrainGridLinkOffline(
        AFrameworkBase* framework, int startMap, int endMap, const TerrainGridLinkOffline& linkOffline);
    static void RemoveTerrainGridLinkOffline(AFrameworkBase* framework, int startMap, int endMap);
    static TerrainGridLinkOffline GetTerrainGridLinkOffline(AFrameworkBase* framework, int startMap, int endMap);
    static const std::vector<int>& GetBridgeTerrainGridMaps(AFrameworkBase* framework, int mapID); // map ids
};

}
