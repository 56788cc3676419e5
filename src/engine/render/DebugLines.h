#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/Rasterizer.h"

namespace engine {

// Lines in the world that show a programmer what happens. They are kept until the next frame begins, to be drawn over a
// picture or looked at by a test.
class DebugLines {
public:
    struct Line {
        Vector3 from, to;
        Color color;
    };

    Color color = Color::White; // of the lines added from now on
    std::vector<Line> lines;

    void Add(const Vector3& from, const Vector3& to) { lines.push_back({from, to, color}); }
    void Draw(Rasterizer& rasterizer, const Matrix4x4& worldToClip) const;
};
extern DebugLines theDebugLines;

}
