#pragma once

#include "engine/physics/Physics.h"
#include "world/terrain/PathSearchQueue.h"
#include "world/terrain/TerrainGridFacade.h"

#include <array>

namespace morvane {

class AWorldNode;
enum class ETerrainHeightType : int32_t;

enum class EPhyTerrain { None = 0, Hit = 1, UnHitBelow = 2 }; // None: there is no terrain

// The ground of a framework: where it is and which way it faces, where one may stand, and the ways over it. It is made
// of grid maps or, while there are none, of the colliders on the layer "PhysicLayer". The terrain module owns it (see
// ATerrainManager); the static functions find it through the framework, and change nothing where there is none.
class ATerrainLayers : public Object, public TerrainGridFacade {
    TYPE(ATerrainLayers, Object)
public:
    ATerrainLayers();
    virtual void Clear();

    void Update(float fFrameTime); // on the main thread: delivers paths
    void OnJobUpdate() { m_Searches.SearchAll(); }

    // ---- The ground below a place, seen from half a unit above it against `curUp`. An instance `pIngore` does not
    // count, nor does what is below it in the scene; then only the first two things in the way are looked at.

    // UnHitBelow: `terrain` is half a unit below the place, or the place itself if only `pIngore` is there.
    virtual EPhyTerrain GetHeight(const FVector3& curPos, const FVector3& curUp, FVector3& terrain, FVector3& normal,
        float maxDistance, const Component* pIngore);
    // `mask` receives the layers looked at if a collider was hit and there is no `pIngore`.
    virtual EPhyTerrain GetHeight(const FVector3& curPos, const FVector3& curUp, FVector3& terrain, FVector3& normal,
        int& mask, float maxDistance, const Component* pIngore);
    static bool SampleTerrainHeight(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp,
        FFloat& terrainHeight, float distance, const Component* pIngore = nullptr);
    // Puts a position on the ground, or lifts it by the ground's height.
    static void AdjustTerrainHeight(AFrameworkBase* framework, FVector3& curPos, const FVector3& curUp,
        ETerrainHeightType heightType, float distance = 1000);

    // Colliders only, whether there are grid maps or not.
    static bool IsPhysicHit(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp, float distance,
        const Component* pIngore = nullptr);
    static bool IsPhysicHit(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp, FVector3& hitPos,
        FVector3& hitUp, float distance, const Component* pIngore = nullptr);
    bool Raycast(const FVector3& curPos, const FVector3& vDir, FFloat distance, RaycastHit& hit) const;

    // The nearest point of the navigation mesh.
    bool SampleNavPoition(const FVector3& position, FVector3& navPos, float maxDistance) const;

    // The least height that any ground has.
    void EnableTerrainLowerLimit(bool bEnable) { m_bEnableLowerHeightLimit = bEnable; }
    void SetTerrainLowerLimit(FFloat fLowerHeightLimit) { m_fTerrainLowerHeight = fLowerHeightLimit; }
    void AdjustTerrainLower(FVector3& curPos) const;

    // A plane that stands for the ground where nobody looks closely.
    virtual void SetTerrainPosition(const FVector3& pos, const FVector3& terraionUp);
    virtual FVector3 GetTerrainPosition() const { return m_TerrainPos; }
    virtual FVector3 GetTerrainUp() const { return m_TerrainUp; }

    // ---- Where one may stand: in the limit region of the world, on free cells of grid maps, and in zones

    static void AddTerrainZoom(AFrameworkBase* framework, int guid, const std::vector<Vector3>& vPolygon,
        const Vector3& centerPos, bool bClear);
    static void RemoveTerrainZoom(AFrameworkBase* framework, int guid);
    // The limits that a position breaks: 1 along x, 2 along z. `bOnlyAxisX`: the region limits x only, and beyond it
    // nothing else is looked at.
    static int CheckInZooms(AFrameworkBase* pFramework, const FVector3& vPosition, bool bOnlyAxisX);
    static int CheckInZooms(const AWorldNode* pNode, bool bOnlyAxisX);
    static void LimitInWorldZooms(AFrameworkBase* pFramework, FVector3& vPosition); // back into the region
    static void LimitInZooms(AFrameworkBase* pFramework, FVector3& vPosition);      // and into its zone

    // A convex outline, seen from above.
    struct Polygon {
        std::vector<Vector3> points;
        // Where the way from its middle to a point outside leaves it, and the square of what is left of the way.
        // FFloat::MaxValue if it does not leave; 0 if `bCheckContain` and the point is inside.
        FFloat TestPolygonInsection(const Vector3& point, bool bCheckContain, FVector3& vInsection) const;
    };
    // The ground between start.z and end.z: one may stand in any of the polygons.
    struct Zoom {
        int guid = 0;
        Vector3 start, end;
        std::vector<Polygon> polygons;
    };

    // ---- Ways

    // The search's callback gets the path in a later frame, unless the search is not valid.
    static bool FindPath(AFrameworkBase* framework, std::unique_ptr<IPathSearcher> pathSearcher);
    // From now on paths come after exactly so many logic steps, so that a battle runs the same on every machine. 0:
    // searches run in the background, and paths come when they are found.
    void SetInlineSearch(int nLogicSteps) { m_Searches.inlineSteps = nLogicSteps; }

    TerrainGrids& Grids() { return m_Grids; }

protected:
    virtual void OnAddTerrainZoom(
        int guid, const std::vector<Vector3>& vPolygon, const Vector3& centerPos, bool bClear) = 0;
    virtual void OnRemoveTerrainZoom(int guid) = 0;
    virtual void OnInnerUpdate(float /*fFrameTime*/) {}

    FVector3 m_TerrainUp = FVector3::up, m_TerrainPos;
    RaycastHit m_PhysicHit; // of the last look down without something to ignore
    int m_nTerrainLayer;    // a mask
    std::vector<Zoom> m_LayerZooms;

private:
    // How many things are below, and the one that counts; none if they all belong to `pIngore`.
    size_t LookDown(const FVector3& curPos, const FVector3& curUp, float distance, const Component* pIngore,
        const RaycastHit*& ground);
    const Zoom* FindZoom(const FVector3& position) const;

    std::array<RaycastHit, 2> m_MutiPhysicHit;
    FFloat m_fTerrainLowerHeight;
    bool m_bEnableLowerHeightLimit = false;
    TerrainGrids m_Grids;
    PathSearchQueue m_Searches;
};

}
