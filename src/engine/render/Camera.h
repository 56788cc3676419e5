#pragma once

#include "engine/math/Shapes.h"
#include "engine/render/Texture.h"
#include "engine/scene/Component.h"

namespace engine {

enum class CameraClear : uint8_t { Color, Depth, Nothing }; // what is gone when a camera begins to draw

// An eye in the scene. It looks along its object's forward direction and fills the screen, or a texture. Places there
// are pixels from its lower left corner.
class Camera : public Component {
    TYPE(Camera, Component)
public:
    bool orthographic = false;
    float fieldOfView = 60;     // from bottom to top, in degrees
    float orthographicSize = 5; // half the height of the view
    float nearClipPlane = 0.3f, farClipPlane = 1000;
    float depth = 0; // cameras of a higher one draw later
    CameraClear clear = CameraClear::Color;
    Color backgroundColor{0.2f, 0.3f, 0.45f, 1};
    uint32_t cullingMask = ~0u;       // a bit for each layer it sees
    Ref<RenderTexture> targetTexture; // none: the screen

    Vector2 TargetSize() const;
    float Aspect() const;
    float ViewHeight(float distance) const; // how much of the world is seen there, from bottom to top
    Matrix4x4 WorldToCamera() const;
    Matrix4x4 Projection() const;
    Matrix4x4 CullingMatrix() const { return Projection() * WorldToCamera(); }

    // In both, z is the distance along the direction of view.
    Vector3 WorldToScreen(const Vector3& world) const;
    Vector3 ScreenToWorld(const Vector3& screen) const;
    Ray ScreenPointToRay(const Vector2& screen) const; // begins at the near plane

    FIELDS(orthographic, fieldOfView, orthographicSize, nearClipPlane, farClipPlane, depth, clear, backgroundColor,
        cullingMask, targetTexture)
};

}
