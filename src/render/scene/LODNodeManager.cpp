/*
 * Picks a level of detail for each enabled LODNode from its squared distance to the camera. Update
 * does the walk over the nodes' linked list only after the camera has moved or turned enough, and
 * each node ignores a level it already has.
 */
#include "render/scene/LODNodeManager.h"

#include "config/settings/GlobalSetting.h"
#include "core/BaseUtil.h"
#include "core/SortUtility.h"
#include "render/camera/CameraKit.h"
#include "render/scene/LODNode.h"

namespace morvane {

REGISTER(LODNodeManager)

void LODNodeManager::Awake() {
    SetLODS(GlobalSetting::LODS());
    m_PreCameraPos = m_PreCameraRot = {};
}

void LODNodeManager::SetLODS(std::span<const LODRank> lods) {
    m_LodRanks.assign(lods.begin(), lods.end());
    for (LODRank& rank : m_LodRanks) rank.distance *= rank.distance;
    // Farthest first, so the first step that is not beyond the node wins. Steps at 10 and 30
    // become 900 and 100; a node 20 away has 400, skips 900 and takes the step of 100.
    SortUtility::QuickSortDown(m_LodRanks, 0);
}

void LODNodeManager::Update(float) {
    constexpr float SmallestMove = 0.1f;
    if (!CameraKit::cameraController) return;

    const Vector3 position = CameraKit::MainCameraPosition(), angles = CameraKit::MainCameraEulerAngle();
    // Compared with the camera at the last update, not the last frame, so a slow drift still adds
    // up to one.
    if (BaseUtil::Equal(position, m_PreCameraPos, SmallestMove) &&
        BaseUtil::Equal(angles, m_PreCameraRot, SmallestMove))
        return;

    m_PreCameraPos = position;
    m_PreCameraRot = angles;
    UpdateLOD();
}

void LODNodeManager::ForceLowerLOD(bool bForce) {
    if (bForce == m_bForceLowerLOD) return;
    m_bForceLowerLOD = bForce;
    if (bForce) UpdateLOD();
}

int LODNodeManager::GetLodIndexFromDistance(float distance) const {
    if (m_LodRanks.empty()) return 0;
    if (m_bForceLowerLOD) return m_LodRanks.back().index;

    for (const LODRank& rank : m_LodRanks)
        if (rank.distance <= distance) return rank.index;
    return 0;
}

void LODNodeManager::UpdateLOD() {
    for (LODNode* node = LODNode::Header(); node; node = node->Next())
        if (node->IsActiveAndEnabled())
            node->OnUpdateLOD(GetLodIndexFromDistance(SquaredLength(node->GetPosition() - m_PreCameraPos)));
}

}
