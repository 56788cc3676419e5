/*
 * Keeps a command buffer of foliage draws and replays it whenever the pass runs with the instanced
 * brush setting on. UpdateFoliages only appends, so ClearFoliages must come before a new set of
 * stacks, or the old draws stay in the buffer. Drawing itself does no work per plant here.
 */
#include "render/terrain/TerrainRenderFoliages.h"

#include "config/quality/GameQuality.h"
#include "render/terrain/FoliageCuller.h"

namespace morvane {

REGISTER(TerrainRenderFoliages)

void TerrainRenderFoliages::UpdateFoliages(
    const std::vector<BrushCmdStack>& vStacks, bool bInstancing, Material* material) {
    constexpr float FarAwaySqr = 100000;
    constexpr size_t Thinning = 5;
    static const ShaderId externFactor = "_ExternFactor", externParam = "_ExternParam";
    if (!material) return;

    std::vector<Vector4> factor(1), param(1); // of a single plant
    for (const BrushCmdStack& stack : vStacks) {
        const FoliageLodMesh::Lod* level = stack.getMesh(bInstancing ? -1 : FarAwaySqr);
        if (stack.stackCount < 1 || !level || !level->mesh) continue;

        // The arrays may be longer than the live part, but never shorter: `first` requires at
        // least stackCount matrices.
        const auto places = std::span(stack.vMatrixs).first(static_cast<size_t>(stack.stackCount));
        if (bInstancing) {
            m_Block.Set(externFactor, stack.vExterns);
            m_Block.Set(externParam, stack.vParams);
            m_cmdBuff.DrawMeshInstanced(*level->mesh, 0, *material, 0, places, m_Block);
        } else {
            // Of 12 plants, numbers 0, 5 and 10 are drawn, each with its own factors.
            for (size_t i = 0; i < places.size(); i += Thinning) {
                factor[0] = stack.vExterns[i];
                param[0] = stack.vParams[i];
                m_Block.Set(externFactor, factor);
                m_Block.Set(externParam, param);
                m_cmdBuff.DrawMesh(*level->mesh, places[i], *material, 0, -1, m_Block);
            }
        }
    }
}

void TerrainRenderFoliages::Excude(APostRenderPass&, CommandBuffer&, RenderContext& context, const RenderingData&) {
    if (GameQuality::bInstanceBrush()) context.ExecuteCommandBuffer(m_cmdBuff);
}

}
