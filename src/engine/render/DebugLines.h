#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/painter/Rasterizer.h"

namespace engine {

// World-space lines for debugging. They are kept until the next frame begins, so that they can be drawn over an image
// or inspected by a test.
class DebugLines {
public:
    struct Line {
        Vector3 from, to;
        Color color;
    };

    Color color = Color::White; // used by subsequent calls to Add
    std::vector<Line> lines;

    void Add(const Vector3& from, const Vector3& to) { lines.push_back({from, to, color}); }
    void Draw(Rasterizer& rasterizer, const Matrix4x4& worldToClip) const;
};
extern DebugLines theDebugLines;

}
