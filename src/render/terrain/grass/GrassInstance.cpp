/*
 * Sorts blades into groups of instance data, culls each group against the camera and submits what
 * is left. SetDatas fills m_vInstances and gives m_vDraws one empty entry for each group, so the
 * two vectors share their indices. Update copies the visible blades of a group into its draw
 * entry, and Render submits those entries as they stand. After SetDatas nothing is drawn until an
 * Update has run with a camera and a material.
 */
#include "render/terrain/grass/GrassInstance.h"

#include "core/BaseUtil.h"
#include "core/CommonUtility.h"
#include "engine/base/Assign.h"
#include "engine/render/FrameLog.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"
#include "render/shaders/CurvedWorld.h"

namespace morvane {

void GrassInstance::DrawInstace::Clear() {
    running_matrices.clear();
    running_probs.clear();
    running_heights.clear();
}

GrassInstance::~GrassInstance() { GrassInstance::Destroy(); }

void GrassInstance::Destroy() {
    DestroyNow(m_pBaseMesh.Get());
    m_pMaterial = nullptr;
    m_vInstances.clear();
    m_vDraws.clear();
    m_PropertyBlock.Clear();
}

void GrassInstance::SetMaterial(Material* material) { m_pMaterial = material; }

void GrassInstance::GetMeshs(std::vector<Ref<Mesh>>& meshes) const {
    if (m_pBaseMesh) meshes.push_back(m_pBaseMesh);
}

static Mesh& MakeGrassCard() {
    Mesh& card =
        Mesh::Make("grass card", {{0.5f, 0, 0}, {-0.5f, 0, 0}, {-0.5f, 1, 0}, {0.5f, 1, 0}}, {0, 1, 2, 2, 3, 0});
    card.uvs[0] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    // The normals point up the card and not out of its face, so the rotation of an instance turns
    // them onto the blade's own normal.
    card.normals.assign(card.vertices.size(), Vector3::Up);
    return card;
}

void GrassInstance::SetDatas(std::span<const GrassBladeData> datas) {
    if (!m_pBaseMesh) m_pBaseMesh = &MakeGrassCard();
    m_PropertyBlock.Clear();
    m_vInstances.clear();

    // LookRotation sends the z axis along the tangent, but the card is wide along x. This quarter
    // turn is applied first and lays x on that axis.
    const Quaternion widthAlongTangent = Quaternion::Euler(0, -90, 0);
    std::map<std::pair<uint8_t, uint8_t>, size_t> filling; // the group for each layer and variant
    for (const GrassBladeData& blade : datas) {
        const Vector3 foot = m_ParentTasnform.MultiplyPoint(blade.position);
        const auto [entry, isNew] = filling.try_emplace({blade.texCol, blade.texRow});
        // A full group stays in m_vInstances while the map moves on to a new one. With a limit of
        // 1000, 2500 blades of one layer and variant give groups of 1000, 1000 and 500.
        if (isNew || m_vInstances[entry->second].matrices.size() >= CommandBuffer::MostInstances) {
            entry->second = m_vInstances.size();
            m_vInstances.push_back({blade.texCol, blade.texRow, blade.scale.y, {}, {}, {}, {foot, {}}, 0});
        }

        Instance& group = m_vInstances[entry->second];
        const Quaternion rotation = Quaternion::LookRotation(blade.tangent, blade.normal) * widthAlongTangent;
        group.matrices.push_back(Matrix4x4::TRS(foot, rotation, blade.scale));
        group.probs.push_back({0, 0, static_cast<float>(group.texCol), static_cast<float>(group.texRow)});
        group.heights.push_back(blade.scale.y * 0.1f);
        group.bounds.Encapsulate(foot);
    }
    m_vDraws.assign(m_vInstances.size(), {});
}

void GrassInstance::Update(Camera* camera) {
    constexpr int FramesBetweenCulls = 10;
    if (!camera || !m_pBaseMesh || !m_pMaterial) return;

    const bool isOtherView = Assign(m_pCamera, Ref<Camera>(camera));
    for (size_t i = 0; i < m_vInstances.size(); ++i) {
        // The frame count is not below 0, so the group is due at once.
        if (isOtherView) m_vInstances[i].frame = 0;
        CullView(*camera, m_vInstances[i], m_vDraws[i], FramesBetweenCulls);
    }
}

void GrassInstance::CullView(const Camera& pCamera, Instance& pGrass, DrawInstace& pDraw, int delayFrame) {
    if (theClock.frameCount < pGrass.frame) return;
    // A group culled in frame 100 is due again in frame 110. Calls in frames 101 to 109 return
    // above and leave pDraw as it was.
    pGrass.frame = theClock.frameCount + delayFrame;
    // Cleared before the bounds test, so that a group which has left the view draws nothing.
    pDraw.Clear();

    // Tests against the frustum's planes, because a group that surrounds the view has no corner in it.
    const Matrix4x4 culling = pCamera.CullingMatrix();
    std::array<Plane, 6> frustum;
    CommonUtility::CalculateFrustumPlanes(culling, frustum);
    const CurvedWorld world = CurvedWorld::Current();
    if (!BaseUtil::BoundInView(frustum, world.Bend(pGrass.bounds))) return;

    for (size_t i = 0; i < pGrass.matrices.size(); ++i) {
        // Column 3 holds the translation, which is the blade's foot.
        if (!BaseUtil::PositionInView(culling, world.Bend(Xyz(pGrass.matrices[i].Column(3))))) continue;
        pDraw.running_matrices.push_back(pGrass.matrices[i]);
        pDraw.running_probs.push_back(pGrass.probs[i]);
        pDraw.running_heights.push_back(pGrass.heights[i]);
    }
}

void GrassInstance::Render(Camera*) {
    static const ShaderId uvs = "Instance_Grass_UV", heights = "Instance_Grass_Height";
    if (!m_pBaseMesh || !m_pMaterial || !theFrameLog.isOn) return;

    for (const DrawInstace& draw : m_vDraws) {
        if (draw.running_matrices.empty()) continue;
        m_PropertyBlock.Set(uvs, draw.running_probs);
        m_PropertyBlock.Set(heights, draw.running_heights);
        theFrameDraws.Draw(*m_pBaseMesh, 0, *m_pMaterial, draw.running_matrices, 0, m_PropertyBlock);
    }
}

}
