#pragma once

#include "engine/effects/EffectRenderer.h"

namespace engine {

// Draws a strip through a list of points.
class LineRenderer : public EffectRenderer {
    TYPE(LineRenderer, EffectRenderer)
public:
    std::vector<Vector3> positions; // in world space
    float widthMultiplier = 1;      // the strip's width
    Color startColor = Color::White, endColor = Color::White;
    FIELDS(positions, widthMultiplier, startColor, endColor)

protected:
    void Build(Mesh& mesh, const Camera& camera) const override;
};

}
