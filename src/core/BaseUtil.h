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

// Helpers for transforms, geometry and curves. Those whose names begin with F, or that take fixed-point types,
// are safe for game logic. Degenerate geometry, like parallel lines, answers false and a zero point.
namespace BaseUtil {

inline constexpr Vector3 INVAILD_POS{-9000, -9000, -9000}; // where hidden things are parked
inline constexpr float POINGPONG_MAX_TIME = 1000000;       // how long a curve that repeats is said to last

// Transforms. A missing one gives none.
bool IsSubTransform(const Transform* pTran, const Transform* pParent); // at any depth, itself included
// "root/arm/hand". Without a root, from the top of the scene.
std::string GetTransformToPath(const Transform* current, const Transform* root = nullptr, bool bIncludeRoot = true);
// The first of that name: root itself, its children, and further down by `nDepth` levels.
Transform* FindTransform(Transform* root, std::string_view name, int nDepth = 0);
// Level by level: each part names the transform reached so far, or one of its children.
Transform* FindTransformByPath(Transform* root, std::string_view path);
inline Transform* FindTransform(Transform* root, std::string_view strValue, bool bPath) {
    return bPath ? FindTransformByPath(root, strValue) : FindTransform(root, strValue);
}
// Adds what is below root and has that name, or has it in its name, but nothing below what was found.
void CollectSubTransform(
    const Transform* root, std::string_view name, std::vector<Transform*>& vCollect, bool bAbsMatch = false);
// The first object in the scenes with that tag and name, if it is root or below it.
Transform* FindTransformByTag(const Transform* root, std::string_view tag, std::string_view name);
// Shows or hides by moving to the parent's origin or far away; the object stays active.
void SetActive(Transform* pTrans, bool bActive);
// Leaves out what already is on that layer, with all below it.
void SetRenderLayer(SceneObject* pGo, int layer, bool bChild = true);

// Whether no component differs by more than `failover`.
bool Equal(const Vector2& v0, const Vector2& v1, float failover = 0.01f);
bool Equal(const Vector3& v0, const Vector3& v1, float failover = 0.01f);
bool Equal(const Color& v0, const Color& v1, float failover = 0.01f);
Vector3 AbsVector3(const Vector3& vec);
float ClampAngle(float angle); // into -180..180 by at most one turn
Vector3 ClampAngle(const Vector3& angle);

// Where a ray meets the plane at height `floorY`, even behind its origin.
bool RayInsectionFloor(Vector3& retPos, const Vector3& pos, const Vector3& dir, float floorY = 0);
Vector3 RayHitPos(const Vector3& pos, const Vector3& dir, float floorY = 0);
Vector3 RayHitPos(const Ray& ray, float floorY = 0);

// Directions too short to tell stand for forward and up.
void CU_GetQuaternionFromDirection(FVector3 vDirection, FVector3 vUp, FQuaternion& qRot);
// From the direction of qRot1 at 0 to that of qRot0 at 1.
void CU_GetDirectionFromQuaternionLerp(const Quaternion& qRot0, const Quaternion& qRot1, float t, Vector3& vDirection);
Quaternion LookRotation(const Vector3& lookAt, const Vector3& pos, const Vector3& up = Vector3::Up);
Vector3 EulersAngleToDirection(const Vector3& eulerAngle);
Vector3 DirectionToEulersAngle(const Vector3& dir);
Vector3 DirectionToEulersAngle(const Vector3& dir, const Vector3& up);

void UpdatePosition(FMatrix4x4& mtWorld, const FVector3& position);
void UpdatePosition(Matrix4x4& mtWorld, const Vector3& position);
void OffsetPosition(FMatrix4x4& mtWorld, const FVector3& offset); // offsets below 0.01 are left out
void OffsetPosition(Matrix4x4& mtWorld, const Vector3& offset);
void UpdateScale(FMatrix4x4& mtWorld, const FVector3& scale); // of a matrix without rotation
void UpdateScale(Matrix4x4& mtWorld, const Vector3& scale);
Vector3 GetPosition(const Matrix4x4& mtWorld);
Quaternion GetRotation(const Matrix4x4& mtWorld);

Vector3 RoateAround(const Vector3& anchor, const Vector3& point, const Quaternion& rot);
Vector3 RoateAround(const Vector3& anchor, const Vector3& point, const Vector3& axis, float angle);
FVector3 FRoateAround(const FVector3& anchor, const FVector3& point, const FQuaternion& rot);

Vector3 Bezier2(float t, const Vector3& p1, const Vector3& p2);
Vector3 Bezier3(float t, const Vector3& p1, const Vector3& p2, const Vector3& p3);
Vector3 Bezier4(float t, const Vector3& p1, const Vector3& p2, const Vector3& p3, const Vector3& p4);
// Only the last of their interpolations is in fixed point; the others are plain sums and products of floats.
FVector3 FBezier2(FFloat t, const FVector3& p1, const FVector3& p2);
FVector3 FBezier3(FFloat t, const FVector3& p1, const FVector3& p2, const FVector3& p3);
FVector3 FBezier4(FFloat t, const FVector3& p1, const FVector3& p2, const FVector3& p3, const FVector3& p4);

// The point of a line nearest to `point`. `factor` receives its place along `lineDir`, or its distance to the point.
Vector3 ProjectLinePos(
    float& factor, const Vector3& linePos, const Vector3& lineDir, const Vector3& point, bool bProjectFacor = true);
// Distances to planes are positive on the side of the normal; the one that comes with a projection in floats never is
// negative.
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
// Lines through pairs of points, seen from above. Only crossings within 1 unit ahead of the first point count.
bool LineLineIntersectionF(FVector3& intersection, const FVector3& linePoint1, const FVector3& linePoint2,
    const FVector3& linePoint3, const FVector3& linePoint4);
// Segments; those that only touch do not cross.
bool SegLineLineIntersection(Vector3& intersection, const Vector3& linePoint1, const Vector3& linePoint2,
    const Vector3& linePoint3, const Vector3& linePoint4);
// Segments, extended or shortened to this range of their length; those that touch cross.
bool SegLineLineIntersection2D(Vector2& intersection, const Vector2& p1, const Vector2& p2, const Vector2& p3,
    const Vector2& p4, float factorFrom = 0, float factorTo = 1);

// Animation curves. One without keys counts like none.
bool IsValidCurve(const AnimationCurve* curve);
float GetCurveFirstTime(const AnimationCurve* curve);
float GetCurveMaxTime(const AnimationCurve* curve, bool bCheckLoop = false); // bCheckLoop: see POINGPONG_MAX_TIME
float GetCurveMaxValue(const AnimationCurve* curve);                         // of its keys
float GetCurveMinValue(const AnimationCurve* curve);
float EvaluateCurve(const AnimationCurve* curve, float time, float fDefault = 0, bool bReverse = false);
void AddCurveKey(AnimationCurve& curve, float fTime, float var);
void AddCurveKey(AnimationCurve& curve, const Keyframe& key);
void RemoveCurveKey(AnimationCurve& curve, float fTime, float gapTime = 0.01f); // those within gapTime

bool BoundInView(std::span<const Plane> frustum, const engine::Bounds& worldBounds); // or partly in view
using IntersetionUtil::PositionInView;

inline uint32_t StringToHashID(std::string_view str) { return HashName(str); }
int64_t StringToHashID64(std::string_view str); // its first 8 bytes; 0 and a warning if it is shorter

}

}
