/*
 * Converts positions between the world, the camera's view and the pixels of its target, and keeps
 * the list of enabled cameras. WorldToScreen goes through the view and projection matrices, while
 * ScreenToWorld rebuilds the point from ViewHeight and the eye's rotation, so a change to one path
 * must be matched in the other.
 */
#include "engine/render/Camera.h"

#include "engine/render/Screen.h"
#include "engine/scene/Transform.h"

namespace engine {

REGISTER(Camera)

static std::vector<Camera*>& EnabledCameras() {
    // The list is never destroyed, so OnDisable can still use it while static objects are torn
    // down.
    static auto& cameras = *new std::vector<Camera*>;
    return cameras;
}

const std::vector<Camera*>& Camera::Enabled() { return EnabledCameras(); }
void Camera::OnEnable() { EnabledCameras().push_back(this); }
void Camera::OnDisable() { std::erase(EnabledCameras(), this); }

Vector2 Camera::TargetSize() const { return targetTexture ? targetTexture->Size() : theScreen.Size(); }
float Camera::Aspect() const { return TargetSize().x / TargetSize().y; }

float Camera::ViewHeight(float distance) const {
    // A 60 degree view at distance 10 is 2 * 10 * tan(30°), about 11.5 high; an orthographic one
    // ignores the distance.
    return 2 * (orthographic ? orthographicSize : distance * std::tan(fieldOfView * ToRadians / 2));
}

// Uses only position and rotation: the scale of the camera's object does not affect the view.
Matrix4x4 Camera::WorldToCamera() const {
    const Transform& eye = GetTransform();
    const Matrix4x4 turn = Matrix4x4::TRS({}, eye.Rotation().Inverse(), Vector3::One);
    // Applied from right to left: move the eye to the origin, undo its rotation, then flip z, so
    // that what lies ahead has a negative z.
    return Matrix4x4::TRS({}, {}, {1, 1, -1}) * turn * Matrix4x4::Translate(-eye.Position());
}

Matrix4x4 Camera::Projection(float aspect) const {
    if (!orthographic) return Matrix4x4::Perspective(fieldOfView, aspect, nearClipPlane, farClipPlane);
    const float up = orthographicSize, right = up * aspect;
    return Matrix4x4::Ortho(-right, right, -up, up, nearClipPlane, farClipPlane);
}

Vector3 Camera::WorldToScreen(const Vector3& world) const {
    const Vector3 view = WorldToCamera().MultiplyPoint3x4(world);
    const Vector3 clip = Projection().MultiplyPoint(view);
    const Vector2 size = TargetSize();
    // Maps -1..1 to the target's pixels: 0 on a target 800 wide gives 400. A point behind the eye
    // gets a negative z.
    return {(clip.x + 1) / 2 * size.x, (clip.y + 1) / 2 * size.y, -view.z};
}

Vector3 Camera::ScreenToWorld(const Vector3& screen) const {
    const Vector2 size = TargetSize();
    const float up = ViewHeight(screen.z) / 2, right = up * Aspect();
    const Transform& eye = GetTransform();
    // Here z points forward, unlike in WorldToCamera, because the eye's rotation is applied
    // without the flip.
    const Vector3 view{(screen.x / size.x * 2 - 1) * right, (screen.y / size.y * 2 - 1) * up, screen.z};
    return eye.Position() + eye.Rotation() * view;
}

Ray Camera::ScreenPointToRay(const Vector2& screen) const {
    const Vector3 from = ScreenToWorld({screen.x, screen.y, nearClipPlane});
    // The direction spans one unit of view depth, so in a perspective view it is longer than 1
    // away from the centre.
    return {from, ScreenToWorld({screen.x, screen.y, nearClipPlane + 1}) - from};
}

}
