#pragma once

#include "core/FQuaternion.h"
#include "core/IntersetionUtil.h"
#include "engine/base/Hash.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/math/Shapes.h"

#include <span>
#include <string_view>
#include <vector>

namespace engine {
class SceneObject;
class Transform;
}

namespace morvane {

// Helpers for transforms, geometry and curves. Only those that take fixed-point types are safe for game logic. For
// degenerate geometry, such as parallel lines, they return false and a zero point.
namespace BaseUtil {

inline constexpr Vector3 INVAILD_POS{-9000, -9000, -9000}; // where hidden objects are parked
inline constexpr float POINGPONG_MAX_TIME = 1000000;       // the length reported for a repeating curve

// ---- Transforms. A null argument gives null or false.

bool IsSubTransform(const Transform* pTran, const Transform* pParent); // at any depth; true for pParent itself
// Returns a path like "root/arm/hand". Without a root, the path starts at the top of the scene.
std::string GetTransformToPath(const Transform* current, const Transform* root = nullptr, bool bIncludeRoot = true);
// Returns the first transform with that name among the root, its children and `nDepth` further levels.
Transform* FindTransform(Transform* root, std::string_view name, int nDepth = 0);
// Follows a path in which each part names either the current transform or one of its children.
Transform* FindTransformByPath(Transform* root, std::string_view path);
inline Transform* FindTransform(Transform* root, std::string_view strValue, bool bPath) {
    return bPath ? FindTransformByPath(root, strValue) : FindTransform(root, strValue);
}
// Appends the descendants whose name contains `name` (or equals it, with `bAbsMatch`). Does not search below a match.
void CollectSubTransform(
    const Transform* root, std::string_view name, std::vector<Transform*>& vCollect, bool bAbsMatch = false);
// Finds the first object of all scenes with that tag and name. Returns null unless it is `root` or a descendant.
Transform* FindTransformByTag(const Transform* root, std::string_view tag, std::string_view name);
// Shows an object by moving it to its parent's origin, or hides it by moving it far away. It stays active.
void SetActive(Transform* pTrans, bool bActive);
// An object that is already on the layer is skipped together with its descendants.
void SetRenderLayer(SceneObject* pGo, int layer, bool bChild = true);

// Returns true if no component differs by more than `failover`.
bool Equal(const Vector2& v0, const Vector2& v1, float failover = 0.01f);
bool Equal(const Vector3& v0, const Vector3& v1, float failover = 0.01f);
bool Equal(const Color& v0, const Color& v1, float failover = 0.01f);
Vector3 AbsVector3(const Vector3& vec);
float ClampAngle(float angle); // into -180..180 by at most one turn
Vector3 ClampAngle(const Vector3& angle);

// Intersects a ray with the horizontal plane at `floorY`. A hit behind the ray's origin also counts.
bool RayInsectionFloor(Vector3& retPos, const Vector3& pos, const Vector3& dir, float floorY = 0);
Vector3 RayHitPos(const Vector3& pos, const Vector3& dir, float floorY = 0);
Vector3 RayHitPos(const Ray& ray, float floorY = 0);

// A near-zero direction is replaced by forward, and a near-zero up vector by the world's up.
void CU_GetQuaternionFromDirection(FVector3 vDirection, FVector3 vUp, FQuaternion& qRot);
// Interpolates from the direction of qRot1 (t = 0) to that of qRot0 (t = 1).
void CU_GetDirectionFromQuaternionLerp(const Quaternion& qRot0, const Quaternion& qRot1, float t, Vector3& vDirection);
Quaternion LookRotation(const Vector3& lookAt, const Vector3& pos, const Vector3& up = Vector3::Up);
Vector3 EulersAngleToDirection(const Vector3& eulerAngle);
Vector3 DirectionToEulersAngle(const Vector3& dir);
Vector3 DirectionToEulersAngle(const Vector3& dir, const Vector3& up);

void UpdatePosition(FMatrix4x4& mtWorld, const FVector3& position);
void UpdatePosition(Matrix4x4& mtWorld, const Vector3& position);
void OffsetPosition(FMatrix4x4& mtWorld, const FVector3& offset); // ignores offsets shorter than 0.01
void OffsetPosition(Matrix4x4& mtWorld, const Vector3& offset);
void UpdateScale(FMatrix4x4& mtWorld, const FVector3& scale); // for matrices without rotation
void UpdateScale(Matrix4x4& mtWorld, const Vector3& scale);
Vector3 GetPosition(const Matrix4x4& mtWorld);
Quaternion GetRotation(const Matrix4x4& mtWorld);

Vector3 RoateAround(const Vector3& anchor, const Vector3& point, const Quaternion& rot);
Vector3 RoateAround(const Vector3& anchor, const Vector3& point, const Vector3& axis, float angle);
FVector3 FRoateAround(const FVector3& anchor, const FVector3& point, const FQuaternion& rot);

Vector3 Bezier2(float t, const Vector3& p1, const Vector3& p2);
Vector3 Bezier3(float t, const Vector3& p1, const Vector3& p2, const Vector3& p3);
Vector3 Bezier4(float t, const Vector3& p1, const Vector3& p2, const Vector3& p3, const Vector3& p4);
// Only the final interpolation of FBezier3 and FBezier4 is in fixed point; the earlier ones use floats.
FVector3 FBezier2(FFloat t, const FVector3& p1, const FVector3& p2);
FVector3 FBezier3(FFloat t, const FVector3& p1, const FVector3& p2, const FVector3& p3);
FVector3 FBezier4(FFloat t, const FVector3& p1, const FVector3& p2, const FVector3& p3, const FVector3& p4);

// Projects `point` onto a line. `factor` receives the point's distance from the line, or without `bProjectFacor` its
// position along `lineDir`.
Vector3 ProjectLinePos(
    float& factor, const Vector3& linePos, const Vector3& lineDir, const Vector3& point, bool bProjectFacor = true);
// Distances to a plane are positive on the side of the normal. The float ProjectPointOnPlane reports the absolute
// distance.
float PointDistancePlane(const Vector3& planeNormal, const Vector3& planePoint, const Vector3& point);
FFloat PointDistancePlane(const FVector3& planeNormal, const FVector3& planePoint, const FVector3& point);
Vector3 ProjectPointOnPlane(const Vector3& planeNormal, const Vector3& planePoint, const Vector3& point);
Vector3 ProjectPointOnPlane(
    float& distance, const Vector3& planeNormal, const Vector3& planePoint, const Vector3& point);
FVector3 ProjectPointOnPlane(const FVector3& planeNormal, const FVector3& planePoint, const FVector3& point);
FVector3 ProjectPointOnPlane(
    FFloat& distance, const FVector3& planeNormal, const FVector3& planePoint, const FVector3& point);

bool LinePlaneIntersection(Vector3& intersection, const Vector3& linePoint, const Vector3& lineVec,
    const Vector3& planeNormal, const Vector3& planePoint); // exact if lineVec has length 1
bool LineLineIntersection(Vector3& intersection, const Vector3& linePoint1, const Vector3& lineVec1,
    const Vector3& linePoint2, const Vector3& lineVec2);
// Intersects the lines through two pairs of points in the ground plane. Only a crossing within 1 unit ahead of
// `linePoint1` counts.
bool LineLineIntersectionF(FVector3& intersection, const FVector3& linePoint1, const FVector3& linePoint2,
    const FVector3& linePoint3, const FVector3& linePoint4);
// Intersects two segments. Segments that only touch do not count.
bool SegLineLineIntersection(Vector3& intersection, const Vector3& linePoint1, const Vector3& linePoint2,
    const Vector3& linePoint3, const Vector3& linePoint4);
// Intersects two segments, each limited to the given range of its parameter. Touching counts as crossing.
bool SegLineLineIntersection2D(Vector2& intersection, const Vector2& p1, const Vector2& p2, const Vector2& p3,
    const Vector2& p4, float factorFrom = 0, float factorTo = 1);

// ---- Animation curves. A curve without keys is treated like null.

bool IsValidCurve(const AnimationCurve* curve);
float GetCurveFirstTime(const AnimationCurve* curve);
float GetCurveMaxTime(const AnimationCurve* curve, bool bCheckLoop = false); // bCheckLoop: see POINGPONG_MAX_TIME
float GetCurveMaxValue(const AnimationCurve* curve);                         // the largest key value
float GetCurveMinValue(const AnimationCurve* curve);
float EvaluateCurve(const AnimationCurve* curve, float time, float fDefault = 0, bool bReverse = false);
// AddCurveKey replaces any keys at exactly the same time. `gapTime` is not used.
void AddCurveKey(AnimationCurve& curve, float fTime, float var, float gapTime = 0.01f);
void AddCurveKey(AnimationCurve& curve, const Keyframe& key, float gapTime = 0.01f);
void RemoveCurveKey(AnimationCurve& curve, float fTime, float gapTime = 0.01f); // removes all keys within gapTime

bool BoundInView(std::span<const Plane> frustum, const engine::Bounds& worldBounds); // true if any part is in view
using IntersetionUtil::PositionInView;

inline uint32_t StringToHashID(std::string_view str) { return HashName(str); }
int64_t StringToHashID64(std::string_view str); // the first 8 bytes; 0 and a warning for a shorter string

}

}
