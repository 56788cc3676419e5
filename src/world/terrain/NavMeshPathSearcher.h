#pragma once

#include "world/terrain/IPathSearcher.h"

namespace engine {
class NavMesh;
}

namespace morvane {

// Finds a path over the engine's navigation mesh. The path is empty if the mesh does not lead all the way.
class NavMeshPathSearcher : public IPathSearcher {
public:
    Vector3 start, end;
    float edge_offset = 0; // corners are moved to at least twice this distance from a border

    void SetFramework(AFrameworkBase* framework) override;
    bool IsValid() const override { return IsAsked(start, end); }
    void StartSearch() override;

private:
    std::shared_ptr<const NavMesh> m_pMesh;
};

}
