#pragma once

#include "engine/render/LODGroup.h"
#include "render/scene/LinkListBehaviour.h"

namespace morvane {

// Marks an object whose LOD groups LODNodeManager drives by the object's distance to the camera.
class LODNode : public LinkListBehaviour<LODNode> {
    TYPE(LODNode, Component)
public:
    std::vector<Ref<LODGroup>> LODGroups;

    int LodIndex() const { return m_lodIndex; } // the level asked for last; -1 before the first
    Vector3 GetPosition() const;

    void Insert() override;
    void OnReuse() override;
    void OnInitGroup() { m_lodIndex = -1; } // the next level is applied even if it is the same
    void OnUpdateLOD(int index);            // groups without that level keep the one they show

    FIELDS(LODGroups)

private:
    int m_lodIndex = -1;
};

}
