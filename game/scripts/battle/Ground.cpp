#include "battle/Ground.h"

namespace morvane {

// The sample has no zones: only the world's limits and the grid maps bound its actors.
class GroundLayers : public ATerrainLayers {
    TYPE(GroundLayers, ATerrainLayers)
protected:
    void OnAddTerrainZoom(int, const std::vector<Vector3>&, const Vector3&, bool) override {}
    void OnRemoveTerrainZoom(int) override {}
};

REGISTER(GroundLayers)
REGISTER(Ground)

void Ground::OnAwake() { m_Terrains.reset(Create<GroundLayers>()); }

}
