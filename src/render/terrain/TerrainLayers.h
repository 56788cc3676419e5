#pragma once

#include "world/terrain/ATerrainLayers.h"

namespace engine {
struct NavMeshData;
}

namespace morvane {

class TerrainLayerElement;

// The game's terrain. A height query tests bridges and platforms (see TerrainLayerElement) first, and the highest hit
// wins; the ground below is used only if none of them is hit.
class TerrainLayers : public ATerrainLayers {
    TYPE(TerrainLayers, ATerrainLayers)
public:
    void AddLayerElement(TerrainLayerElement* element);
    void RemoveLayerElement(TerrainLayerElement* element);

    int AddNav(const Vector3& pos, const Quaternion& rotation, const NavMeshData& data); // returns an id for RemoveNav
    void RemoveNav(int instance);

    // A negative `maxDistance` stands for 10,000.
    EPhyTerrain GetHeight(const FVector3& curPos, const FVector3& curUp, FVector3& terrain, FVector3& normal,
        float maxDistance, const AInstanceAble* pIngore) override;
    EPhyTerrain GetHeight(const FVector3& curPos, const FVector3& curUp, FVector3& terrain, FVector3& normal, int& mask,
        float maxDistance, const AInstanceAble* pIngore) override;

protected:
    void OnAddTerrainZoom(
        int guid, const std::vector<Vector3>& vPolygon, const Vector3& centerPos, bool bClear) override;
    void OnRemoveTerrainZoom(int guid) override;

private:
    std::vector<Ref<TerrainLayerElement>> m_LayerElements;
};

}
