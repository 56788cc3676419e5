#pragma once

#include "engine/physics/Physics.h"
#include "world/terrain/PathSearchQueue.h"
#include "world/terrain/TerrainGridFacade.h"
#include "world/terrain/TerrainZones.h"

#include <array>

namespace morvane {

class AInstanceAble;
class AWorldNode;
enum class ETerrainHeightType : int32_t;

enum class EPhyTerrain { None = 0, Hit = 1, UnHitBelow = 2 }; // None: there is no terrain

// A framework's terrain: ground heights and normals, the playable area, and path searches. It consists of grid maps or,
// if there are none, of the colliders on the layer "PhysicLayer". The terrain module owns it (see ATerrainManager). The
// static functions find it through the framework and do nothing if there is none.
class ATerrainLayers : public Object, public TerrainGridFacade {
    TYPE(ATerrainLayers, Object)
public:
    ATerrainLayers();
    virtual void Clear();

    void Update(float fFrameTime); // delivers found paths on the main thread
    void OnJobUpdate() { m_Searches.SearchAll(); }

    // ---- The ground below a position. Rays start 0.5 above it and point along -`curUp`. Colliders of `pIngore` and
    // its children are skipped; with `pIngore`, only the first two hits are considered.

    // On UnHitBelow, `terrain` is 0.5 below the position, or the position itself if only `pIngore` was hit.
    virtual EPhyTerrain GetHeight(const FVector3& curPos, const FVector3& curUp, FVector3& terrain, FVector3& normal,
        float maxDistance, const AInstanceAble* pIngore);
    // `mask` receives the terrain's layer mask if a collider was hit and `pIngore` is null.
    virtual EPhyTerrain GetHeight(const FVector3& curPos, const FVector3& curUp, FVector3& terrain, FVector3& normal,
        int& mask, float maxDistance, const AInstanceAble* pIngore);
    static bool SampleTerrainHeight(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp,
        FFloat& terrainHeight, float distance, const AInstanceAble* pIngore = nullptr);
    // Sets the position's y to the ground height (TerrainY), or adds the ground height to it (TerrainH).
    static void AdjustTerrainHeight(AFrameworkBase* framework, FVector3& curPos, const FVector3& curUp,
        ETerrainHeightType heightType, float distance = 1000);

    // These test colliders only, even if there are grid maps.
    static bool IsPhysicHit(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp, float distance,
        const AInstanceAble* pIngore = nullptr);
    static bool IsPhysicHit(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp, FVector3& hitPos,
        FVector3& hitUp, float distance, const AInstanceAble* pIngore = nullptr);
    [[nodiscard]] bool Raycast(const FVector3& curPos, const FVector3& vDir, FFloat distance, RaycastHit& hit) const;

    // Finds the nearest point on the navigation mesh.
    bool SampleNavPoition(const FVector3& position, FVector3& navPos, float maxDistance) const;

    // An optional lower limit for all ground heights.
    void EnableTerrainLowerLimit(bool bEnable) { m_bEnableLowerHeightLimit = bEnable; }
    void SetTerrainLowerLimit(FFloat fLowerHeightLimit) { m_fTerrainLowerHeight = fLowerHeightLimit; }
    void AdjustTerrainLower(FVector3& curPos) const;

    // A plane that approximates the ground for cheap tests.
    virtual void SetTerrainPosition(const FVector3& pos, const FVector3& terraionUp);
    virtual FVector3 GetTerrainPosition() const { return m_TerrainPos; }
    virtual FVector3 GetTerrainUp() const { return m_TerrainUp; }

    // ---- The playable area: inside the world's limit region, on free grid cells, and inside the zones (see
    // PlayableArea.cpp)

    // A level without ground needs a zone. A smaller one does not take the nodes along that it leaves outside.
    static void AddTerrainZoom(AFrameworkBase* framework, int guid, const std::vector<Vector3>& vPolygon,
        const Vector3& centerPos, bool bClear);
    static void RemoveTerrainZoom(AFrameworkBase* framework, int guid);
    // Returns the limits that a position violates: bit 1 for x, bit 2 for z. With `bOnlyAxisX`, the limit region
    // restricts only x, and a violation there is returned at once.
    static int CheckInZooms(AFrameworkBase* pFramework, const FVector3& vPosition, bool bOnlyAxisX);
    static int CheckInZooms(const AWorldNode* pNode, bool bOnlyAxisX);
    // Returns the limits that forbid a step. A mover that is already beyond one may come back, and may leave obstacles.
    static int CheckStepInZooms(AFrameworkBase* pFramework, const FVector3& vFrom, const FVector3& vTo);
    static void LimitInWorldZooms(AFrameworkBase* pFramework, FVector3& vPosition); // clamps to the limit region
    // Moves the position into the playable area: just inside the nearest zone, and to the nearest free cell.
    static void LimitInZooms(AFrameworkBase* pFramework, FVector3& vPosition);

    using Polygon = TerrainZones::Polygon;
    using Zoom = TerrainZones::Zoom;

    // ---- Paths

    // Queues a search. Its callback runs in a later frame, unless the request is invalid.
    static bool FindPath(AFrameworkBase* framework, std::unique_ptr<IPathSearcher> pathSearcher);
    // Makes paths arrive after exactly this many logic steps, which keeps battles deterministic. With 0, searches run
    // in the background and arrive when they finish.
    void SetInlineSearch(int nLogicSteps) { m_Searches.inlineSteps = nLogicSteps; }

    TerrainGrids& Grids() { return m_Grids; }

protected:
    virtual void OnAddTerrainZoom(
        int guid, const std::vector<Vector3>& vPolygon, const Vector3& centerPos, bool bClear) = 0;
    virtual void OnRemoveTerrainZoom(int guid) = 0;
    virtual void OnInnerUpdate(float /*fFrameTime*/) {}

    FVector3 m_TerrainUp = FVector3::up, m_TerrainPos;
    RaycastHit m_PhysicHit; // the last ground hit without an ignored instance
    int m_nTerrainLayer;    // a layer mask
    TerrainZones m_Zones;

private:
    struct Look {
        bool isHit;               // also by `pIngore`
        const RaycastHit* ground; // the nearest hit that is not part of `pIngore`, or null
    };
    Look LookDown(const FVector3& curPos, const FVector3& curUp, float distance, const AInstanceAble* pIngore);

    void LimitInGridMaps(AFrameworkBase* framework, FVector3& position) const;

    std::array<RaycastHit, 2> m_MutiPhysicHit;
    FFloat m_fTerrainLowerHeight;
    bool m_bEnableLowerHeightLimit = false;
    TerrainGrids m_Grids;
    PathSearchQueue m_Searches;
};

}
