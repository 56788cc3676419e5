#pragma once

#include "render/passes/URPPostWorker.h"

namespace morvane {

class Actor;

// Draws a quad with default material 5 under every living player and monster that is not hidden, in one instanced draw
// in the transparent custom pass of the Force camera. It stands in for the plane shadows, and draws nothing while their
// pass is enabled.
class TerrainFootShadows : public APostLogic {
    TYPE(TerrainFootShadows, APostLogic)
public:
    void Awake() override;
    void Destroy() override;
    void Update(float fFrame) override;
    void Excude(APostRenderPass&, CommandBuffer&, RenderContext& context, const RenderingData&) override;

private:
    void AddShadow(const Actor& actor);

    CommandBuffer m_cmdBuff{"Terrain Foot Shadow"};
    Ref<Mesh> m_pFootMesh;
    Ref<Material> m_pFootShadaw;
    std::vector<Matrix4x4> m_arrNodes; // kept between frames; grows one frame after it was too short
    size_t m_nShadowCnt = 0, m_nNodeCount = 0;
};

}
