#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/PropertySet.h"
#include "render/terrain/grass/IGrass.h"

namespace morvane {

// Draws baked blades as instances of one card, in groups of one layer and texture variant. Each group is culled every
// tenth frame, and shows the same blades in between; another camera gets its own at once.
class GrassInstance : public IGrass {
public:
    struct Instance {
        uint8_t texCol = 0, texRow = 0;
        float height = 0; // of the first blade
        std::vector<Matrix4x4> matrices;
        std::vector<Vector4> probs; // (0, 0, layer, variant)
        std::vector<float> heights; // a tenth of each blade's height
        engine::Bounds bounds;      // of the feet, in world space
        int frame = 0;              // the frame in which it is culled next

        void Clear() { matrices.clear(); }
    };
    // The visible blades of a group.
    struct DrawInstace {
        std::vector<Matrix4x4> running_matrices;
        std::vector<Vector4> running_probs;
        std::vector<float> running_heights;

        void Clear();
    };

    GrassInstance() = default;
    GrassInstance(const GrassInstance&) = delete;
    ~GrassInstance() override;

    static void CullView(const Camera& pCamera, Instance& pGrass, DrawInstace& pDraw, int delayFrame);
    void GetMeshs(std::vector<Ref<Mesh>>& meshes) const; // appends the card

    void Clear() override { m_PropertyBlock.Clear(); }
    void Update(Camera* camera) override;
    void Destroy() override;
    void SetDatas(std::span<const GrassBladeData> datas) override;
    void SetMaterial(Material* material) override;
    void Render(Camera*) override;
    // Moves the feet of the blades of the next SetDatas; it neither turns nor scales them.
    void SetTransform(const Matrix4x4& t) override { m_ParentTasnform = t; }

private:
    Ref<Mesh> m_pBaseMesh;
    Ref<Material> m_pMaterial;
    Ref<Camera> m_pCamera; // that of the last Update
    std::vector<Instance> m_vInstances;
    std::vector<DrawInstace> m_vDraws; // one for each group
    Matrix4x4 m_ParentTasnform;
    PropertySet m_PropertyBlock;
};

}
