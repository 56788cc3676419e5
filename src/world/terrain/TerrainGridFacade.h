#pragma once

#include "core/FVector.h"
#include "world/terrain/TerrainGrids.h"

namespace morvane {

class AFrameworkBase;

// The grid maps of a framework's terrain. All of this is found in ATerrainLayers too. Where there is no terrain,
// nothing happens and the answer is no, none or empty.
class TerrainGridFacade : public TerrainGridSpace {
public:
    // ---- Maps, in the order they were added

    static bool AddGridMap(AFrameworkBase* framework, TerrainGrids::GridMapPtr gridMap);
    static bool RemoveGridMap(AFrameworkBase* framework, int id);
    static void ClearGridMaps(AFrameworkBase* framework);
    static void BuildGridMap(AFrameworkBase* framework, bool bRebuild);
    // Grows the first map that lies within the rectangle, and answers which.
    static TerrainGridMap* ExternGridMap(AFrameworkBase* framework, const Vector3Int& rectMin,
        const Vector3Int& rectMax, bool bRebuild, bool bKeepOldStates);

    static bool HasGridMaps(AFrameworkBase* framework);
    static const std::vector<TerrainGrids::GridMapPtr>& GetGridMaps(AFrameworkBase* framework);
    static TerrainGridMap* GetGridMapByID(AFrameworkBase* framework, int id);
    static TerrainGridMap* GetGridMap(AFrameworkBase* framework, const Vector3Int& worldGrid, bool bProjectionClosely);

    // ---- Cells, on all maps of that level

    static void SetGridStateByWorld(AFrameworkBase* framework, const Vector3Int& worldGrid, EGridState state);
    static void SetRegionGridState(
        AFrameworkBase* framework, const Vector3Int& worldGrid, const Vector2Int& gridSize, EGridState state);
    static GridNode GetGridByWorld(AFrameworkBase* framework, const Vector3Int& worldGrid);
    static bool CheckGridStateByWorld(AFrameworkBase* framework, const Vector3Int& worldGrid, uint32_t flags);
    static bool CheckRegionGrid(AFrameworkBase* framework, const Vector3Int& worldGridMin,
        const Vector3Int& worldGridMax, uint32_t flag, const OrderedSet<Vector3Int>* vIngoreGrids = nullptr);

    // An obstacle, or beside all maps. Without maps nothing blocks, without terrain everything does.
    static bool IsTerrainBlock(AFrameworkBase* framework, const FVector3& worldPos);
    // Whether a step is free, for somebody that wide.
    static bool SimpleMove(AFrameworkBase* framework, const FVector3& worldPos, FVector3 vSpeed, float fRadius);

    // ---- Links

    static bool AddTerrainGridLinkOffline(
        AFrameworkBase* framework, int startMap, int endMap, const TerrainGridLinkOffline& linkOffline);
    static void RemoveTerrainGridLinkOffline(AFrameworkBase* framework, int startMap, int endMap);
    static TerrainGridLinkOffline GetTerrainGridLinkOffline(AFrameworkBase* framework, int startMap, int endMap);
    static const std::vector<int>& GetBridgeTerrainGridMaps(AFrameworkBase* framework, int mapID); // the maps' numbers
};

}
