/*
 * Draws each stored line as its own pair of vertices, already in world space, and keeps it.
 */
#include "engine/render/DebugLines.h"

namespace engine {

DebugLines theDebugLines;

void DebugLines::Draw(Rasterizer& rasterizer, const Matrix4x4& worldToClip) const {
    for (const Line& line : lines) {
        const RasterVertex ends[] = {{line.from, {}, line.color}, {line.to, {}, line.color}};
        rasterizer.DrawLines(ends, worldToClip, {});
    }
}

}
