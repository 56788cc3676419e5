#include "render/scene/LODNode.h"

#include "engine/scene/Transform.h"

namespace morvane {

REGISTER(LODNode)

Vector3 LODNode::GetPosition() const { return GetTransform().Position(); }

void LODNode::Insert() {
    LinkListBehaviour::Insert();
    OnInitGroup();
}

// The manager may not choose a level before the camera moves, so the groups show the nearest one until then.
void LODNode::OnReuse() {
    for (const Ref<LODGroup>& group : LODGroups)
        if (group) group->ForceLevel(0);
    OnInitGroup();
}

void LODNode::OnUpdateLOD(int index) {
    if (LODGroups.empty()) return OnInitGroup();
    if (index == m_lodIndex) return;

    for (const Ref<LODGroup>& group : LODGroups)
        if (group && group->LevelCount() > index) group->ForceLevel(index);
    m_lodIndex = index;
}

}
