#pragma once

#include "render/passes/URPPostWorker.h"

namespace morvane {

struct BrushCmdStack;

// Draws the foliage in the opaque custom pass of the Force camera. The TerrainManager records its draws after each
// culling pass; in between, the same buffer is executed every frame.
class TerrainRenderFoliages : public APostLogic {
    TYPE(TerrainRenderFoliages, APostLogic)
public:
    void ClearFoliages() { m_cmdBuff.Clear(); }
    // Appends a draw for each stack. Without instancing, every fifth plant gets a draw of its own, at the farthest
    // level.
    void UpdateFoliages(const std::vector<BrushCmdStack>& vStacks, bool bInstancing, Material* material);

    void Excude(APostRenderPass&, CommandBuffer&, RenderContext& context, const RenderingData&) override;

private:
    CommandBuffer m_cmdBuff{"Terrain Foliage AfterForwardOpaque"};
    PropertySet m_Block;
};

}
