#pragma once

#include "engine/physics/Collider.h"
#include "framework/instance/AInstanceAble.h"

namespace morvane {

class TerrainLayers;

// A bridge, platform or floor that carries what is above its middle and lets everything below pass. It counts only
// while it is spawned from the instance pools. Its colliders may move, like the deck of a drawbridge.
class TerrainLayerElement : public AInstanceAble {
    TYPE(TerrainLayerElement, AInstanceAble)
public:
    // The results of Raycast. Values above 0 mean that the element supports the point.
    enum RayResult : int { BelowMiddle = -1, Miss = 0, Slope = 2, OnTop = 3 };

    std::vector<Ref<Collider>> m_Collider;
    float layerHeight = 0; // the thickness, from the object's origin upwards; 0 or less carries nothing

    float GetLayerHeight() const { return layerHeight; }
    int Raycast(const Vector3& curPos, RaycastHit& rayHit, float maxDistance, const AInstanceAble* pIngore);

    void OnPoolStart() override;
    void OnRecyle() override;
    void OnDestroy() override;

private:
    bool IsNear(const Vector3& point) const;
    void Unregister();

    Ref<TerrainLayers> m_pLayers; // where it is registered

    FIELDS(m_Collider, layerHeight)
};

}
