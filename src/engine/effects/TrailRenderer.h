#pragma once

#include "engine/effects/EffectRenderer.h"

#include <span>

namespace engine {

// Draws a fading strip along the path that its object has moved. After a pause of the emission, a new strip begins.
class TrailRenderer : public EffectRenderer {
    TYPE(TrailRenderer, EffectRenderer)
public:
    // A longer move within one frame is a teleport, and the trail restarts.
    static constexpr float LongestStep = 1000;

    struct Point {
        Vector3 position;     // in world space
        float age = 0;        // seconds
        bool isStart = false; // of a strip
    };

    bool emitting = true; // while false, no points are added, and the existing ones fade
    float time = 0.5f;    // the lifetime of a point in seconds
    float minVertexDistance = 0.1f;
    float startWidth = 0.2f, endWidth = 0;                    // at the object, and at the strip's oldest end
    Color startColor = Color::White, endColor = {1, 1, 1, 0}; // at the same two ends
    FIELDS(emitting, time, minVertexDistance, startWidth, endWidth, startColor, endColor)

    std::span<const Point> Points() const; // of the newest strip, the oldest first
    void Clear() { points.clear(); }

    void OnEnable() override { StartSteps(); }
    void OnDisable() override { Clear(); }

protected:
    bool Step(float seconds) override;
    void Build(Mesh& mesh, const Camera& camera) const override;

private:
    std::vector<Point> points;
    bool isPaused = false;
};

}
