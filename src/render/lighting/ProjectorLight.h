#pragma once

#include "core/Engine.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"

namespace morvane {

// A zone of coloured spheres that tint the ProjectorLightReciver objects inside them.
class ProjectorLight : public Component {
    TYPE(ProjectorLight, Component)
public:
    struct Projector {
        Vector3 offset;     // from the light's position, not rotated
        float fRadius2 = 0; // squared
        Color color = Color::White;
        FIELDS(offset, fRadius2, color)
    };

    std::vector<Projector> projectors;
    float boundRadius2 = 0; // squared; nothing outside this sphere is tinted

    Vector3 GetPosition() const;

    void OnEnable() override;
    void OnDisable() override;

    FIELDS(projectors, boundRadius2)
};

// The enabled projector lights, in the order they were added.
namespace ProjectorLightCatch {

void Add(ProjectorLight* light); // ignores a light without a radius or without projectors
void Remove(ProjectorLight* light);
bool HasProjector();
// Finds the first projector that contains the point. Without one, returns false and white.
bool ScanProjector(const Vector3& actorPos, Color& lightColor);

}

}
