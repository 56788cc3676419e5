#pragma once

#include "engine/math/Shapes.h"
#include "engine/scene/Component.h"

namespace engine {

// An eye in the scene. It looks along its object's forward direction and sees the whole screen. Places on the screen
// are pixels from its lower left corner.
class Camera : public Component {
    TYPE(Camera, Component)
public:
    bool orthographic = false;
    float fieldOfView = 60;     // from bottom to top, in degrees
    float orthographicSize = 5; // half the height of the view
    float nearClipPlane = 0.3f, farClipPlane = 1000;
    float depth = 0; // cameras of a higher one draw later

    float Aspect() const;
    float ViewHeight(float distance) const; // how much of the world is seen there, from bottom to top
    Matrix4x4 WorldToCamera() const;
    Matrix4x4 Projection() const;
    Matrix4x4 CullingMatrix() const { return Projection() * WorldToCamera(); }

    // In both, z is the distance along the direction of view.
    Vector3 WorldToScreen(const Vector3& world) const;
    Vector3 ScreenToWorld(const Vector3& screen) const;
    Ray ScreenPointToRay(const Vector2& screen) const; // begins at the near plane

    FIELDS(orthographic, fieldOfView, orthographicSize, nearClipPlane, farClipPlane, depth)
};

}
