#pragma once

#include "core/BaseUtil.h"
#include "core/PolygonUtil.h"
#include "engine/device/SystemLanguage.h"

#include <string>

namespace engine {
class EngineObject;
}

namespace morvane {

enum class EResetType : int { Local, World, All };

// Helpers for screens and effects: number formatting, geometry, and null-safe operations on objects.
namespace GlobalUtil {

inline constexpr float PROGRESS_END_SNAP = 0.99f; // Progress from this value on counts as complete.

// ---- Strings

std::string ToLocalization(uint32_t id, const std::string& strDefault = {});
// Returns a language code such as "en" or "zh-CH". Unknown stands for the device's language.
std::string GetSystemLanuage(SystemLanguage language = SystemLanguage::Unknown);

// Abbreviates to whole thousands from `k` on, and to whole millions from `m` on: "12K".
std::string GetNumString(int64_t value, int64_t k, int64_t m, bool bFloor = true);
// Formats an amount owned and an amount needed as "8000/12K". The first is red if it is too small.
std::string SetNum(int64_t left, int64_t right, bool bShowRed = true);
// Abbreviates values above a thousand, a million and a billion: "1K", "1M", "1B".
std::string GetShortNum(int64_t value);
// Like GetNumString, but keeps one decimal below ten times each limit: "123.5K".
std::string GetNumFormat(int64_t value, int64_t k = 100000, int64_t m = 10000000);
std::string FormBytes(int64_t count); // "0.50 KB"

// ---- Geometry

using BaseUtil::Bezier2;
using BaseUtil::Bezier3;
using BaseUtil::Bezier4;
using BaseUtil::DirectionToEulersAngle;
using BaseUtil::Equal;
using BaseUtil::EulersAngleToDirection;
using BaseUtil::LineLineIntersection;
using BaseUtil::LinePlaneIntersection;
using BaseUtil::PointDistancePlane;
using BaseUtil::ProjectLinePos;
using BaseUtil::ProjectPointOnPlane;
using BaseUtil::RayHitPos;
using PolygonUtil::ExternPolygon;

// Tests both faces of the triangle, and also reports a triangle behind the ray's origin.
bool rayHitTriangle(const Ray& ray, const Vector3& v0, const Vector3& v1, const Vector3& v2);
bool rayHitTriangle(const Ray& ray, const Vector3& v0, const Vector3& v1, const Vector3& v2, Vector3& hit);
// Intersects a ray with a plane, provided that the ray also hits the box.
bool rayHitPlaneLimitBounds(const Ray& ray, const Plane& plane, const engine::Bounds& bounds, Vector3& hit);
// First grows `polygon`, in place, by `fExtern`.
bool IsPointInPolygon(const Vector3& point, std::vector<Vector3>& polygon, float fExtern = 0);
inline bool IsPolygonInPolygon(const std::vector<Vector3>& inner, const std::vector<Vector3>& outer) {
    return PolygonUtil::ContainsPolygonInPolygon(inner, outer);
}

// ---- Objects. Null arguments are ignored.

void SetActive(SceneObject* pObject, bool bActive);
// Zeroes the local position and rotation, the world ones, or both in turn. The scale is kept.
void ResetGameObject(Transform* pTransform, EResetType type = EResetType::Local);
void ResetGameObject(SceneObject* pObject, EResetType type = EResetType::Local);
void Desytroy(EngineObject* pObject);
void DesytroyDelay(EngineObject* pObject, float fDelay); // The delay is in seconds.
void DestroyImmediate(EngineObject* pObject);            // Despite its name, destroys at the end of the frame.
// Detach all children now and destroy them later.
void DestroyChilds(SceneObject* pObject);
void DestroyChildsDelay(SceneObject* pObject, float fDelay);
void DestroyChildsImmediate(SceneObject* pObject); // Also moves the children out of sight at once.

}

}
