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

// What screens and effects need all the time: short texts for numbers, geometry, and calls on objects that may be
// missing.
namespace GlobalUtil {

inline constexpr float PROGRESS_END_SNAP = 0.99f; // from here on a progress counts as complete

// ---- Texts

std::string ToLocalization(uint32_t id, const std::string& strDefault = {}); // see ALocalizationManager
// "en", "zh-CH"; for an unknown language, that of the device.
std::string GetSystemLanuage(SystemLanguage language = SystemLanguage::Unknown);

// Thousands from `k` on and millions from `m` on, as whole numbers: "12K".
std::string GetNumString(int64_t value, int64_t k, int64_t m, bool bFloor = true);
// What there is, of what is needed: "8000/12K", the first in red if it is too little.
std::string SetNum(int64_t left, int64_t right, bool bShowRed = true);
std::string GetShortNum(int64_t value); // above a thousand, million and billion: "1K", "1M", "1B"
// The same as GetNumString, with one decimal up to ten times these limits: "123.5K".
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

// From either side, and also if the triangle lies behind the ray.
bool rayHitTriangle(const Ray& ray, const Vector3& v0, const Vector3& v1, const Vector3& v2);
bool rayHitTriangle(const Ray& ray, const Vector3& v0, const Vector3& v1, const Vector3& v2, Vector3& hit);
// Where a ray meets a plane, if it also meets the box.
bool rayHitPlaneLimitBounds(const Ray& ray, const Plane& plane, const engine::Bounds& bounds, Vector3& hit);
// Grows the polygon itself by `fExtern` first.
bool IsPointInPolygon(const Vector3& point, std::vector<Vector3>& polygon, float fExtern = 0);
inline bool IsPolygonInPolygon(const std::vector<Vector3>& inner, const std::vector<Vector3>& outer) {
    return PolygonUtil::ContainsPolygonInPolygon(inner, outer);
}

// ---- Objects. A missing one is left alone.

void SetActive(SceneObject* pObject, bool bActive);
// To the origin of its parent, of the world, or of both in turn. Its scale stays.
void ResetGameObject(Transform* pTransform, EResetType type = EResetType::Local);
void ResetGameObject(SceneObject* pObject, EResetType type = EResetType::Local);
void Desytroy(EngineObject* pObject);
void DesytroyDelay(EngineObject* pObject, float fDelay); // in seconds
void DestroyImmediate(EngineObject* pObject);            // at the end of the frame, too
// Everything below an object, which has no children from now on.
void DestroyChilds(SceneObject* pObject);
void DestroyChildsDelay(SceneObject* pObject, float fDelay);
void DestroyChildsImmediate(SceneObject* pObject); // they are out of sight at once

}

}
