/*
 * Wraps single draw commands in pooled buffers that reach the frame log before the call returns,
 * and keeps a camera's queued passes sorted.
 */
#include "engine/render/pipeline/RenderPass.h"

#include <algorithm>

namespace engine {

void RenderContext::Blit(Texture* source, RenderTexture* target, Material* material, int pass) {
    const PooledCommandBuffer cmd("Blit");
    cmd->Blit(source, target, material, pass);
    ExecuteCommandBuffer(*cmd);
}

void RenderContext::DrawFullScreen(Material& material, int pass) {
    const PooledCommandBuffer cmd("Full screen");
    cmd->DrawFullScreen(material, data.camera.WorldToCamera(), data.Projection(), pass);
    ExecuteCommandBuffer(*cmd);
}

void PassQueue::EnqueuePass(RenderPass& pass) {
    // The place is behind equal events: with 250, 300, 300 queued, another 300 goes to index 3.
    const auto place = std::ranges::upper_bound(entries, pass.renderPassEvent, {}, &Entry::event);
    entries.insert(place, {pass.renderPassEvent, &pass});
}

}
