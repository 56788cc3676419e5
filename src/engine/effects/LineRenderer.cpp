/*
 * Turns each point into a joint, with the color blended by index and not by distance, and passes
 * them to AddStrip.
 */
#include "engine/effects/LineRenderer.h"

namespace engine {

REGISTER(LineRenderer)

void LineRenderer::Build(Mesh& mesh, const Camera& camera) const {
    // A single point would make the fraction below 0 / 0.
    if (positions.size() < 2) return;

    std::vector<Joint>& joints = EmptyJoints();
    for (size_t i = 0; i < positions.size(); ++i) {
        const float along = static_cast<float>(i) / static_cast<float>(positions.size() - 1);
        joints.push_back({positions[i], widthMultiplier, Lerp(startColor, endColor, along)});
    }
    AddStrip(mesh, joints, camera);
}

}
