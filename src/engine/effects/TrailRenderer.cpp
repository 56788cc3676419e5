#include "engine/effects/TrailRenderer.h"

namespace engine {

REGISTER(TrailRenderer)

bool TrailRenderer::Step(float seconds) {
    for (Point& point : points) point.age += seconds;
    std::erase_if(points, [&](const Point& point) { return !(point.age < time); });
    if (!emitting) {
        isPaused = true;
        return true;
    }

    const Vector3 position = GetTransform().Position();
    const float moved = points.empty() ? 0 : Distance(position, points.back().position);
    if (!(moved <= LongestStep)) Clear();
    const bool isStart = std::exchange(isPaused, false) || points.empty();
    if (isStart || (moved > 0 && moved >= minVertexDistance)) points.push_back({position, 0, isStart});
    return true;
}

std::span<const TrailRenderer::Point> TrailRenderer::Points() const {
    size_t first = points.size();
    while (first > 0 && !points[--first].isStart) {}
    return std::span(points).subspan(first);
}

void TrailRenderer::Build(Mesh& mesh, const Camera& camera) const {
    std::vector<Joint>& joints = EmptyJoints();
    for (const Point& point : points) {
        if (point.isStart) {
            AddStrip(mesh, joints, camera);
            joints.clear();
        }
        const float faded = time > 0 ? point.age / time : 1;
        joints.push_back({point.position, Lerp(startWidth, endWidth, faded), Lerp(startColor, endColor, faded)});
    }

    // The strip reaches the object even between two points.
    const Vector3 head = GetTransform().Position();
    const float gap = points.empty() ? 0 : Distance(head, points.back().position);
    if (emitting && !isPaused && gap > 0 && gap <= LongestStep) joints.push_back({head, startWidth, startColor});
    AddStrip(mesh, joints, camera);
}

}
