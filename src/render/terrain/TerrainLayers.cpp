/*
 * Answers height queries from the registered elements and falls back on the base class if none of
 * them supports the point. Elements add and remove themselves as they are spawned and recycled.
 * Each query uses the member m_PhysicHit as its scratch space, so two queries must not run at the
 * same time. Terrain zones are kept here too, as polygons with a common box for each guid.
 */
#include "render/terrain/TerrainLayers.h"

#include "engine/navigation/Navigation.h"
#include "render/terrain/TerrainLayerElement.h"

namespace morvane {

REGISTER(TerrainLayers)

void TerrainLayers::AddLayerElement(TerrainLayerElement* element) {
    const Ref<TerrainLayerElement> added = element;
    if (added && std::ranges::find(m_LayerElements, added) == m_LayerElements.end()) m_LayerElements.push_back(added);
}

void TerrainLayers::RemoveLayerElement(TerrainLayerElement* element) {
    // Entries whose element no longer exists are dropped along the way.
    std::erase_if(m_LayerElements, [&](const auto& held) { return !held || held.Get() == element; });
}

int TerrainLayers::AddNav(const Vector3& pos, const Quaternion& rotation, const NavMeshData& data) {
    return Navigation::Add(data, pos, rotation);
}

void TerrainLayers::RemoveNav(int instance) { Navigation::Remove(instance); }

EPhyTerrain TerrainLayers::GetHeight(const FVector3& curPos, const FVector3& curUp, FVector3& terrain, FVector3& normal,
    float maxDistance, const AInstanceAble* pIngore) {
    int mask;
    return GetHeight(curPos, curUp, terrain, normal, mask, maxDistance, pIngore);
}

EPhyTerrain TerrainLayers::GetHeight(const FVector3& curPos, const FVector3& curUp, FVector3& terrain, FVector3& normal,
    int& mask, float maxDistance, const AInstanceAble* pIngore) {
    constexpr float Unlimited = 10000;
    if (maxDistance < 0) maxDistance = Unlimited;

    std::optional<RaycastHit> highest;
    for (const auto& element : m_LayerElements) {
        // Miss and BelowMiddle are both rejected. The latter has already written to m_PhysicHit,
        // so a hit is copied only once it is accepted.
        if (!element || element->Raycast(static_cast<Vector3>(curPos), m_PhysicHit, maxDistance, pIngore) <= 0)
            continue;
        // Between decks at heights 3 and 8 that both support the point, 8 wins.
        if (!highest || m_PhysicHit.point.y > highest->point.y) highest = m_PhysicHit;
    }
    if (!highest) return ATerrainLayers::GetHeight(curPos, curUp, terrain, normal, mask, maxDistance, pIngore);

    // Only the height comes from the ray; x and z keep their exact fixed-point values.
    terrain = {curPos.x, FFloat(highest->point.y), curPos.z};
    normal = highest->normal;
    mask = m_nTerrainLayer;
    return EPhyTerrain::Hit;
}

// A zone's box never shrinks, and its upper corner starts at the origin.
void TerrainLayers::OnAddTerrainZoom(
    int guid, const std::vector<Vector3>& vPolygon, const Vector3& centerPos, bool bClear) {
    constexpr Vector3 FirstStart{10000, 10000, 10000};
    // This comes before the clearing, so a call with too few points leaves the zone's polygons
    // alone even with bClear.
    if (vPolygon.size() < 3) return;

    const auto found = std::ranges::find(m_Zones.zooms, guid, &Zoom::guid);
    // The lower corner starts far out so that the first point replaces it.
    Zoom& zoom = found != m_Zones.zooms.end() ? *found : m_Zones.zooms.emplace_back(Zoom{guid, FirstStart, {}, {}});
    if (bClear) zoom.polygons.clear();

    Polygon& polygon = zoom.polygons.emplace_back(Polygon{vPolygon});
    for (Vector3& point : polygon.points) {
        // Points are stored relative to the world: (1, 0, 2) around a centre of (100, 0, 50)
        // becomes (101, 0, 52).
        point += centerPos;
        zoom.start = Min(zoom.start, point);
        zoom.end = Max(zoom.end, point);
    }
}

void TerrainLayers::OnRemoveTerrainZoom(int guid) {
    std::erase_if(m_Zones.zooms, [&](const Zoom& zoom) { return zoom.guid == guid; });
}

}
