#include "render/scene/LODNode.h"

#include "engine/scene/Transform.h"

namespace morvane {

REGISTER(LODNode)

Vector3 LODNode::GetPosition() const { return GetTransform().Position(); }

void LODNode::Insert() {
    LinkListBehaviour::Insert();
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
