#pragma once

#include "engine/math/Shapes.h"
#include "engine/render/Texture.h"
#include "engine/scene/Component.h"

namespace engine {

// What a camera clears before it draws. Sky is Color with the scene's sky drawn over it.
enum class CameraClear : uint8_t { Color, Depth, Nothing, Sky };
// Some passes leave out the cameras of tools.
enum class CameraType : uint8_t { Game = 1, SceneView = 2, Preview = 4 };

// Renders the scene along its object's forward direction, to the screen or to a texture. Screen positions are in pixels
// from the lower left corner of that target.
class Camera : public Component {
    TYPE(Camera, Component)
public:
    bool orthographic = false;
    float fieldOfView = 60;     // vertical, in degrees
    float orthographicSize = 5; // half the height of the view
    float nearClipPlane = 0.3f, farClipPlane = 1000;
    float depth = 0; // cameras with a higher depth draw later
    CameraClear clear = CameraClear::Color;
    Color backgroundColor{0.2f, 0.3f, 0.45f, 1};
    uint32_t cullingMask = ~0u;       // one bit for each visible layer
    Ref<RenderTexture> targetTexture; // null renders to the screen

    CameraType cameraType = CameraType::Game;
    bool useOcclusionCulling = true, makesDepthTexture = false; // only stored

    static const std::vector<Camera*>& Enabled(); // in the order they were enabled
    void OnEnable() override;
    void OnDisable() override;

    Vector2 TargetSize() const;
    float Aspect() const;
    float ViewHeight(float distance) const; // world-space height of the view at that distance
    Matrix4x4 WorldToCamera() const;
    Matrix4x4 Projection() const { return Projection(Aspect()); }
    Matrix4x4 Projection(float aspect) const;
    Matrix4x4 CullingMatrix() const { return Projection() * WorldToCamera(); }

    // WorldToScreen and ScreenToWorld use z for the distance along the view direction.
    Vector3 WorldToScreen(const Vector3& world) const;
    Vector3 ScreenToWorld(const Vector3& screen) const;
    Ray ScreenPointToRay(const Vector2& screen) const; // starts at the near plane

    FIELDS(orthographic, fieldOfView, orthographicSize, nearClipPlane, farClipPlane, depth, clear, backgroundColor,
        cullingMask, targetTexture, cameraType, useOcclusionCulling, makesDepthTexture)
};

}
