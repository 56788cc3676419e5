/*
 * Provides the vector, rotation, matrix, curve and intersection math that other code builds on.
 * Many functions come twice, for the float types and for the F types, and a pair can differ in
 * details such as the sign of a distance. Intersections first set the output to zero, then reject
 * parallel input, and only then divide. The curve functions go through IsValidCurve, so a null or
 * empty curve gives a default. Nothing is stored between calls.
 */
#include "core/BaseUtil.h"
#include "core/Logger.h"

#include <algorithm>
#include <cstring>

namespace morvane::BaseUtil {

// Compares component by component, not by distance. A difference of exactly `failover` still
// counts as equal.
template<class T> static bool AreNear(const T& a, const T& b, float failover, std::initializer_list<float T::*> parts) {
    return std::ranges::none_of(parts, [&](auto part) { return std::abs(a.*part - b.*part) > failover; });
}

bool Equal(const Vector2& v0, const Vector2& v1, float failover) {
    return AreNear(v0, v1, failover, {&Vector2::x, &Vector2::y});
}

bool Equal(const Vector3& v0, const Vector3& v1, float failover) {
    return AreNear(v0, v1, failover, {&Vector3::x, &Vector3::y, &Vector3::z});
}

bool Equal(const Color& v0, const Color& v1, float failover) {
    return AreNear(v0, v1, failover, {&Color::r, &Color::g, &Color::b, &Color::a});
}

Vector3 AbsVector3(const Vector3& vec) { return {std::abs(vec.x), std::abs(vec.y), std::abs(vec.z)}; }

// Corrects by one turn at most: 270 becomes -90, but 800 only becomes 440. Input from -540 to 540
// ends up within -180 to 180.
float ClampAngle(float angle) {
    if (angle > 180) angle -= 360;
    if (angle < -180) angle += 360;
    return angle;
}

Vector3 ClampAngle(const Vector3& angle) { return {ClampAngle(angle.x), ClampAngle(angle.y), ClampAngle(angle.z)}; }

bool RayInsectionFloor(Vector3& retPos, const Vector3& pos, const Vector3& dir, float floorY) {
    bool isHit = dir.y != 0;
    // Solves pos.y + t * dir.y = floorY. From height 10 with dir.y = -2 and a floor at 0, `t` is
    // 5. A negative `t` is accepted, so the floor may lie behind the ray.
    retPos = isHit ? pos + dir * ((floorY - pos.y) / dir.y) : Vector3::Zero;
    return isHit;
}

// Drops the hit flag, so a horizontal ray gives the zero vector, which looks the same as a hit at
// the origin. Call RayInsectionFloor where the difference matters.
Vector3 RayHitPos(const Vector3& pos, const Vector3& dir, float floorY) {
    Vector3 hit;
    RayInsectionFloor(hit, pos, dir, floorY);
    return hit;
}

Vector3 RayHitPos(const Ray& ray, float floorY) { return RayHitPos(ray.origin, ray.direction, floorY); }

void CU_GetQuaternionFromDirection(FVector3 vDirection, FVector3 vUp, FQuaternion& qRot) {
    // A vector shorter than about 0.03 gives no reliable direction and is replaced by a default.
    // The parameters are copies, so the caller's vectors stay unchanged.
    if (vDirection.sqrMagnitude() <= 0.001f) vDirection = FVector3::forward;
    if (vUp.sqrMagnitude() <= 0.001f) vUp = FVector3::up;
    qRot = FQuaternion::LookRotation(vDirection, vUp);
}

void CU_GetDirectionFromQuaternionLerp(const Quaternion& qRot0, const Quaternion& qRot1, float t, Vector3& vDirection) {
    // The weight `t` belongs to `qRot0`: 0 gives the direction of `qRot1`, and 1 that of `qRot0`.
    vDirection = engine::Lerp(qRot1, qRot0, t) * Vector3::Forward;
}

Quaternion LookRotation(const Vector3& lookAt, const Vector3& pos, const Vector3& up) {
    return Quaternion::LookRotation(lookAt - pos, up);
}

Vector3 EulersAngleToDirection(const Vector3& eulerAngle) { return Quaternion::Euler(eulerAngle) * Vector3::Forward; }
Vector3 DirectionToEulersAngle(const Vector3& dir) { return Quaternion::FromTo(Vector3::Forward, dir).EulerAngles(); }

Vector3 DirectionToEulersAngle(const Vector3& dir, const Vector3& up) {
    return Quaternion::LookRotation(dir, up).EulerAngles();
}

// The translation sits in the fourth column; rotation and scale are left alone.
template<class Matrix, class Vector> static void SetPosition(Matrix& matrix, const Vector& position) {
    matrix(0, 3) = position.x;
    matrix(1, 3) = position.y;
    matrix(2, 3) = position.z;
}

// Overwrites only the diagonal. The other elements stay, so this suits a matrix without rotation.
template<class Matrix, class Vector> static void SetScale(Matrix& matrix, const Vector& scale) {
    matrix(0, 0) = scale.x;
    matrix(1, 1) = scale.y;
    matrix(2, 2) = scale.z;
}

void UpdatePosition(FMatrix4x4& mtWorld, const FVector3& position) { SetPosition(mtWorld, position); }
void UpdatePosition(Matrix4x4& mtWorld, const Vector3& position) { SetPosition(mtWorld, position); }

void OffsetPosition(FMatrix4x4& mtWorld, const FVector3& offset) {
    // A zero offset leaves the matrix untouched.
    if (offset.sqrMagnitude() > 0) SetPosition(mtWorld, mtWorld.GetColumn(3) + offset);
}

void OffsetPosition(Matrix4x4& mtWorld, const Vector3& offset) { SetPosition(mtWorld, GetPosition(mtWorld) + offset); }
void UpdateScale(FMatrix4x4& mtWorld, const FVector3& scale) { SetScale(mtWorld, scale); }
void UpdateScale(Matrix4x4& mtWorld, const Vector3& scale) { SetScale(mtWorld, scale); }

static Vector3 Axis(const Matrix4x4& matrix, int column) {
    Vector4 axis = matrix.Column(column);
    return {axis.x, axis.y, axis.z};
}

Vector3 GetPosition(const Matrix4x4& mtWorld) { return Axis(mtWorld, 3); }

Quaternion GetRotation(const Matrix4x4& mtWorld) {
    // Uses the third column as forward and the second as up. The first column isn't read, so a
    // mirrored x axis doesn't show in the result.
    return Quaternion::LookRotation(Axis(mtWorld, 2), Axis(mtWorld, 1));
}

Vector3 RoateAround(const Vector3& anchor, const Vector3& point, const Quaternion& rot) {
    // Rotates the offset from the anchor and adds the anchor back, so the distance to the anchor
    // is kept for a unit quaternion.
    return anchor + rot * (point - anchor);
}

Vector3 RoateAround(const Vector3& anchor, const Vector3& point, const Vector3& axis, float angle) {
    return RoateAround(anchor, point, Quaternion::AngleAxis(angle, axis));
}

FVector3 FRoateAround(const FVector3& anchor, const FVector3& point, const FQuaternion& rot) {
    return anchor + rot * (point - anchor);
}

Vector3 Bezier2(float t, const Vector3& p1, const Vector3& p2) { return engine::Lerp(p1, p2, t); }

// Interpolates between interpolated points. The number in these names counts the control points,
// not the degree: Bezier2 is a straight line. For values 0, 10 and 0 at `t` = 0.5, both inner
// steps give 5, and so does the result.
Vector3 Bezier3(float t, const Vector3& p1, const Vector3& p2, const Vector3& p3) {
    return Bezier2(t, Bezier2(t, p1, p2), Bezier2(t, p2, p3));
}

Vector3 Bezier4(float t, const Vector3& p1, const Vector3& p2, const Vector3& p3, const Vector3& p4) {
    return Bezier2(t, Bezier3(t, p1, p2, p3), Bezier3(t, p2, p3, p4));
}

FVector3 FBezier2(FFloat t, const FVector3& p1, const FVector3& p2) { return FMath::Lerp(p1, p2, t); }

FVector3 FBezier3(FFloat t, const FVector3& p1, const FVector3& p2, const FVector3& p3) {
    // The inner steps run in float and only the last one in FFloat, so the result carries float
    // rounding. FBezier4 works the same way.
    float u = t.ToFloat();
    Vector3 a(p1), b(p2), c(p3);
    return FBezier2(t, Bezier2(u, a, b), Bezier2(u, b, c));
}

FVector3 FBezier4(FFloat t, const FVector3& p1, const FVector3& p2, const FVector3& p3, const FVector3& p4) {
    float u = t.ToFloat();
    Vector3 a(p1), b(p2), c(p3), d(p4);
    return FBezier2(t, Bezier3(u, a, b, c), Bezier3(u, b, c, d));
}

Vector3 ProjectLinePos(
    float& factor, const Vector3& linePos, const Vector3& lineDir, const Vector3& point, bool bProjectFacor) {
    // `lineDir` must have length 1. For a line from the origin along x and the point (3, 4, 0),
    // the factor is 3 and the foot (3, 0, 0). With `bProjectFacor` the factor becomes 4, the
    // distance from the foot to the point.
    factor = Dot(point - linePos, lineDir);
    Vector3 foot = linePos + lineDir * factor;
    if (bProjectFacor) factor = Distance(foot, point);
    return foot;
}

// Normals longer than 1 are normalized; shorter ones are used unchanged.
static Vector3 PlaneNormal(const Vector3& normal) { return SquaredLength(normal) > 1 ? Normalize(normal) : normal; }
static FVector3 PlaneNormal(const FVector3& normal) { return normal.sqrMagnitude() > 1 ? normal.normalized() : normal; }

float PointDistancePlane(const Vector3& planeNormal, const Vector3& planePoint, const Vector3& point) {
    // The result is signed: positive on the side the normal points to, negative behind the plane.
    // A normal shorter than 1 shrinks it in proportion.
    return Dot(point - planePoint, PlaneNormal(planeNormal));
}

FFloat PointDistancePlane(const FVector3& planeNormal, const FVector3& planePoint, const FVector3& point) {
    return FVector3::Dot(point - planePoint, PlaneNormal(planeNormal));
}

Vector3 ProjectPointOnPlane(
    float& distance, const Vector3& planeNormal, const Vector3& planePoint, const Vector3& point) {
    Vector3 normal = PlaneNormal(planeNormal);
    float above = Dot(point - planePoint, normal);
    // Reports the distance without its sign, but moves the point by the signed value, so it
    // reaches the plane from either side. The FVector3 overload below reports the signed value.
    distance = std::abs(above);
    return point - normal * above;
}

Vector3 ProjectPointOnPlane(const Vector3& planeNormal, const Vector3& planePoint, const Vector3& point) {
    float distance;
    return ProjectPointOnPlane(distance, planeNormal, planePoint, point);
}

FVector3 ProjectPointOnPlane(
    FFloat& distance, const FVector3& planeNormal, const FVector3& planePoint, const FVector3& point) {
    FVector3 normal = PlaneNormal(planeNormal);
    distance = FVector3::Dot(point - planePoint, normal);
    return point - normal * distance;
}

FVector3 ProjectPointOnPlane(const FVector3& planeNormal, const FVector3& planePoint, const FVector3& point) {
    FFloat distance;
    return ProjectPointOnPlane(distance, planeNormal, planePoint, point);
}

bool LinePlaneIntersection(Vector3& intersection, const Vector3& linePoint, const Vector3& lineVec,
    const Vector3& planeNormal, const Vector3& planePoint) {
    intersection = {};
    float speed = Dot(lineVec, planeNormal);
    // A line parallel to the plane never reaches it. One that lies within the plane is rejected
    // too.
    if (speed == 0) return false;

    intersection = linePoint + Normalize(lineVec) * (Dot(planePoint - linePoint, planeNormal) / speed);
    return true;
}

bool LineLineIntersection(Vector3& intersection, const Vector3& linePoint1, const Vector3& lineVec1,
    const Vector3& linePoint2, const Vector3& lineVec2) {
    intersection = {};
    Vector3 way = linePoint2 - linePoint1, across = Cross(lineVec1, lineVec2);
    // The cross product is perpendicular to both lines. If the way between them has a part along
    // it, the lines pass each other at a distance. If it is nearly zero, they are parallel. The
    // tolerances are absolute, so the lengths of the direction vectors influence them.
    bool isCoplanar = std::abs(Dot(way, across)) < 0.0001f, isParallel = SquaredLength(across) <= 0.0001f;
    if (!isCoplanar || isParallel) return false;

    // Both lines are infinite here. For one from the origin along x and one from (3, -1, 0) along
    // y, the factor is 3 and the point (3, 0, 0).
    intersection = linePoint1 + lineVec1 * (Dot(Cross(way, lineVec2), across) / SquaredLength(across));
    return true;
}

bool LineLineIntersectionF(FVector3& intersection, const FVector3& linePoint1, const FVector3& linePoint2,
    const FVector3& linePoint3, const FVector3& linePoint4) {
    intersection = {};
    // Works on the ground plane by clearing y. The direction is flat too, so the result keeps the
    // height of `linePoint1`, whatever the height of the other line.
    auto flat = [](FVector3 way) {
        way.y = 0;
        return way;
    };

    FVector3 direction1 = flat(linePoint2 - linePoint1).normalized();
    FVector3 direction2 = flat(linePoint4 - linePoint3).normalized();
    FVector3 way = flat(linePoint3 - linePoint1), across = FVector3::Cross(direction1, direction2);
    if (across.sqrMagnitude() <= FFloat::EPSILON) return false;

    FFloat along = FVector3::Dot(FVector3::Cross(way, direction2), across) / across.sqrMagnitude();
    if (along < 0 || along >= 1) return false;

    intersection = linePoint1 + direction1 * along;
    return true;
}

bool SegLineLineIntersection(Vector3& intersection, const Vector3& linePoint1, const Vector3& linePoint2,
    const Vector3& linePoint3, const Vector3& linePoint4) {
    constexpr float tolerance = 0.000001f;
    intersection = {};
    Vector3 line1 = linePoint2 - linePoint1, line2 = linePoint4 - linePoint3, way = linePoint1 - linePoint3;
    Vector3 across = Cross(line2, line1);
    if (std::abs(Dot(way, across)) > tolerance || SquaredLength(across) <= tolerance) return false;

    // Each segment must have its ends on opposite sides of the other.
    if (Dot(Cross(-way, line1), Cross(line1, linePoint4 - linePoint1)) <= 0) return false;
    // The last product has its operands swapped, which flips its sign, so a positive result means
    // opposite sides. An end that just touches the other segment gives 0 and is no hit.
    if (Dot(Cross(way, line2), Cross(line2, linePoint2 - linePoint3)) <= 0) return false;

    intersection = linePoint1 + line1 * (Dot(Cross(way, line2), across) / SquaredLength(across));
    return true;
}

bool SegLineLineIntersection2D(Vector2& intersection, const Vector2& p1, const Vector2& p2, const Vector2& p3,
    const Vector2& p4, float factorFrom, float factorTo) {
    intersection = {};
    // The sign is opposite to the usual 2D cross product, but it cancels out in the divisions
    // below.
    auto cross = [](const Vector2& a, const Vector2& b) { return a.y * b.x - a.x * b.y; };
    Vector2 line1 = p2 - p1, line2 = p4 - p3, way = p1 - p3;
    float scale = cross(line2, line1);
    if (std::abs(scale) <= 0.01f) return false;

    // Positions along the two lines, 0 at the start and 1 at the end. For (0, 0) to (4, 0) and (1,
    // -1) to (1, 1), `scale` is 8, the positions are 0.25 and 0.5, and the point is (1, 0).
    float along1 = cross(way, line2) / scale, along2 = cross(way, line1) / scale;
    // Both positions must lie within the same range, limits included. 0 and 1 restrict the hit to
    // the segments, and a wider range extends both.
    if (std::min(along1, along2) < factorFrom || std::max(along1, along2) > factorTo) return false;

    intersection = p1 + line1 * along1;
    return true;
}

bool IsValidCurve(const AnimationCurve* curve) { return curve && !curve->keys.empty(); }
float GetCurveFirstTime(const AnimationCurve* curve) { return IsValidCurve(curve) ? curve->keys.front().time : 0; }

float GetCurveMaxTime(const AnimationCurve* curve, bool bCheckLoop) {
    if (!IsValidCurve(curve)) return 0;
    bool repeats = curve->postWrapMode == WrapMode::Loop || curve->postWrapMode == WrapMode::PingPong;
    // A repeating curve has no end, so with `bCheckLoop` a constant stands in for its length.
    return bCheckLoop && repeats ? POINGPONG_MAX_TIME : curve->Length();
}

float GetCurveMaxValue(const AnimationCurve* curve) {
    // Looks at the keys only; between them the curve may rise higher. The validity check is
    // needed, as an empty range has no maximum.
    return IsValidCurve(curve) ? std::ranges::max(curve->keys, {}, &Keyframe::value).value : 0;
}

float GetCurveMinValue(const AnimationCurve* curve) {
    return IsValidCurve(curve) ? std::ranges::min(curve->keys, {}, &Keyframe::value).value : 0;
}

float EvaluateCurve(const AnimationCurve* curve, float time, float fDefault, bool bReverse) {
    if (!IsValidCurve(curve)) return fDefault;
    return curve->Evaluate(bReverse ? curve->Length() - time : time);
}

void AddCurveKey(AnimationCurve& curve, float fTime, float var, float) { AddCurveKey(curve, Keyframe{fTime, var}); }

void AddCurveKey(AnimationCurve& curve, const Keyframe& key, float) {
    // A gap of 0 removes only keys at exactly this time, so the new key replaces them instead of
    // joining them.
    RemoveCurveKey(curve, key.time, 0);
    curve.AddKey(key);
}

void RemoveCurveKey(AnimationCurve& curve, float fTime, float gapTime) {
    // The gap reaches both ways and includes its limits, so one call can remove several keys.
    std::erase_if(curve.keys, [&](const Keyframe& key) { return std::abs(key.time - fTime) <= gapTime; });
}

bool BoundInView(std::span<const Plane> frustum, const engine::Bounds& worldBounds) {
    return std::ranges::none_of(frustum, [&](const Plane& plane) {
        // The dot product is how far the box reaches along the plane's normal. With the center 3
        // behind the plane, normal (1, 0, 0) and extents of 2, the sum is -1 and the box is out of
        // view. One such plane is enough. A box outside near a corner can still pass, as it may
        // not be fully behind a single plane.
        return plane.DistanceTo(worldBounds.center) + Dot(AbsVector3(plane.normal), worldBounds.extents) < 0;
    });
}

int64_t StringToHashID64(std::string_view str) {
    int64_t hash = 0;
    // Takes the first 8 bytes as they are, so "players_a" and "players_b" give the same value, and
    // the number depends on the platform's byte order. Shorter strings give 0, with a warning
    // unless they are empty.
    if (str.size() >= sizeof hash) std::memcpy(&hash, str.data(), sizeof hash);
    else if (!str.empty()) Logger::Warning("'" + std::string(str) + "' is too short for a hash of 8 bytes");
    return hash;
}

}
