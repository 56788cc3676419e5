#pragma once

#include "engine/math/Vector.h"

namespace engine {

constexpr float Dot(float a, float b) { return a * b; }

// Moves a number or vector one step toward a target with a critically damped spring that never overshoots. It arrives
// after about twice `smoothTime`. The caller keeps `velocity` between steps.
template<class T> T Damp(const T& from, const T& target, T& velocity, float smoothTime, float deltaTime) {
    const float pull = 2 / std::max(smoothTime, 0.0001f), x = pull * deltaTime;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x); // approximates e^-x

    const T way = from - target, step = (velocity + way * pull) * deltaTime;
    velocity = (velocity - step * pull) * decay;
    const T next = target + (way + step) * decay;
    if (Dot(target - from, next - target) <= 0) return next;

    velocity = T();
    return target;
}

}
