/*
 * Turns numbers into short text, tests rays and points against shapes, and resets or destroys
 * scene objects. The functions hold no state of their own. A hit test that misses returns false
 * and, if it has a point to fill in, sets that to zero. The destroy functions end in DestroyLater,
 * so the objects can still be reached right after the call.
 */
#include "config/util/GlobalUtil.h"

#include "config/localization/ALocalizationManager.h"
#include "engine/device/Device.h"
#include "engine/scene/SceneObject.h"

namespace morvane::GlobalUtil {

// ---- Strings

std::string ToLocalization(uint32_t id, const std::string& strDefault) {
    return ALocalizationManager::ToLocalization(id, strDefault);
}

std::string GetSystemLanuage(SystemLanguage language) {
    using enum SystemLanguage;
    // Unknown is replaced by the device's language before the lookup. If that is Unknown as well,
    // or has no case here, the result is "en".
    switch (language == Unknown ? theDevice.language : language) {
    case Arabic: return "ar";
    case Belarusian: return "ru";
    case Chinese: return "zh-CH";
    case Czech: return "cs";
    case Dutch: return "nl";
    case Estonian: return "tl";
    case Faroese: return "fa";
    case French: return "fr";
    case German: return "de";
    case Greek: return "el";
    case Hebrew: return "hi";
    case Hungarian: return "hu";
    case Indonesian: return "id";
    case Italian: return "it";
    case Japanese: return "ja";
    case Korean: return "ko";
    case Norwegian: return "nb";
    case Polish: return "pl";
    case Portuguese: return "pt";
    case Romanian: return "ro";
    case Russian: return "ru";
    case Spanish: return "es";
    case Swedish: return "sv";
    case Thai: return "th";
    case Vietnamese: return "vi";
    case Turkish: return "tr";
    case ChineseSimplified: return "zh-CH";
    case ChineseTraditional: return "zh-TW";
    default: return "en";
    }
}

static constexpr int64_t Thousand = 1000, Million = 1000000, Billion = 1000000000;

static std::string Whole(int64_t value, int64_t unit, const char* name) { return std::to_string(value / unit) + name; }

// The limits `k` and `m` only choose the unit; the division is by 1000 or 1000000. With `k` at
// 10000, 9999 stays "9999", while 12500 gives "12K", or "13K" if not floored. Negative values are
// below a positive `k` and are written in full.
std::string GetNumString(int64_t value, int64_t k, int64_t m, bool bFloor) {
    auto shorten = [&](int64_t unit, const char* name) {
        const bool isRoundedUp = !bFloor && value % unit > 0;
        return std::to_string(value / unit + isRoundedUp) + name;
    };
    return value < k ? std::to_string(value) : value < m ? shorten(Thousand, "K") : shorten(Million, "M");
}

std::string SetNum(int64_t left, int64_t right, bool bShowRed) {
    std::string text = GetNumString(left, 10000, 10000000, false);
    // Compares the exact amounts, not the texts: 11999 of 12500 reads "12K/12K", but the first is
    // still red.
    if (left < right && bShowRed) text = "<color=#FF8C8C>" + text + "</color>";
    return text + "/" + GetNumString(right, 10000, 10000000);
}

std::string GetShortNum(int64_t value) {
    // The comparisons are strict, so exactly 1000 stays "1000" and 1001 becomes "1K".
    if (value > Billion) return Whole(value, Billion, "B");
    if (value > Million) return Whole(value, Million, "M");
    if (value > Thousand) return Whole(value, Thousand, "K");
    return std::to_string(value);
}

std::string GetNumFormat(int64_t value, int64_t k, int64_t m) {
    auto shorten = [&](int64_t unit, const char* name) {
        std::string text = FormatFixed(static_cast<float>(value) / static_cast<float>(unit), 1);
        if (text.ends_with(".0")) text.resize(text.size() - 2);
        return text + name;
    };

    // Goes from the largest limit down, so the first match decides. With the default limits,
    // 123456 gives "123.5K", 200000 drops its ".0" and gives "200K", and 1234567 is past ten times
    // `k` and gives "1234K".
    if (value >= 10 * m) return Whole(value, Million, "M");
    if (value >= m) return shorten(Million, "M");
    if (value >= 10 * k) return Whole(value, Thousand, "K");
    if (value >= k) return shorten(Thousand, "K");
    return std::to_string(value);
}

std::string FormBytes(int64_t count) {
    if (count < 0) return "Unknown";

    static constexpr const char* Units[] = {" B", " KB", " MB", " GB"};
    int unit = 0;
    // Moves to the next unit from 512 on, not 1024, so 512 bytes read "0.50 KB" and 300 KB stay
    // "300.00 KB". The last unit is GB, however large the count.
    for (int64_t rest = count; rest >= 512 && unit < 3; rest >>= 10) ++unit;
    // Shifts to one unit below the chosen one, and the division by 1024 then yields the decimals:
    // 614400 bytes become 600 and then "0.59 MB".
    const int64_t part = unit > 1 ? count >> 10 * (unit - 1) : count;
    return FormatFixed(static_cast<double>(part) / (unit ? 1024 : 1), 2) + Units[unit];
}

// ---- Geometry

bool rayHitTriangle(const Ray& ray, const Vector3& v0, const Vector3& v1, const Vector3& v2) {
    const Vector3 edge1 = v1 - v0, edge2 = v2 - v0, p = Cross(ray.direction, edge2);
    // The determinant of the intersection. Near zero, the ray runs parallel to the triangle or the
    // triangle has almost no area.
    const float side = Dot(edge1, p), size = std::abs(side);
    if (size < 0.0001f) return false;

    // Flipping the offset for the other face makes the signs of `u` and `v` alike for both faces.
    // They aren't divided by the determinant, so they are compared with `size` instead of 1.
    const Vector3 offset = side > 0 ? ray.origin - v0 : v0 - ray.origin;
    const float u = Dot(offset, p), v = Dot(ray.direction, Cross(offset, edge1));
    return u >= 0 && u <= size && v >= 0 && u + v <= size;
}

bool rayHitTriangle(const Ray& ray, const Vector3& v0, const Vector3& v1, const Vector3& v2, Vector3& hit) {
    hit = {};
    const Vector3 normal = Normalize(Cross(v1 - v0, v2 - v0));
    const float approach = Dot(ray.direction, normal);
    // The first check also protects the division by `approach` below.
    if (IsNear(approach, 0) || !rayHitTriangle(ray, v0, v1, v2)) return false;

    hit = ray.At(Dot(v0 - ray.origin, normal) / approach);
    return true;
}

bool rayHitPlaneLimitBounds(const Ray& ray, const Plane& plane, const engine::Bounds& bounds, Vector3& hit) {
    const auto distance = plane.Raycast(ray);
    // The box is only a condition. The point returned is where the ray meets the plane, and it may
    // lie outside the box.
    const bool isHit = distance && bounds.Raycast(ray);
    hit = isHit ? ray.At(*distance) : Vector3();
    return isHit;
}

bool IsPointInPolygon(const Vector3& point, std::vector<Vector3>& polygon, float fExtern) {
    if (polygon.size() < 3) return false;
    // The caller's polygon stays grown, so a second call with the same vector and `fExtern` grows
    // it again.
    if (std::abs(fExtern) > 0.001f) ExternPolygon(polygon, fExtern);
    return PolygonUtil::ContainsConvexPolygonPoint(polygon, point);
}

// ---- Objects

void SetActive(SceneObject* pObject, bool bActive) {
    if (pObject) pObject->SetActive(bActive);
}

void ResetGameObject(Transform* pTransform, EResetType type) {
    if (!pTransform) return;

    // With All, the local reset comes last and decides the result: a child ends up at its parent's
    // origin.
    if (type == EResetType::World || type == EResetType::All) {
        pTransform->SetPosition({});
        pTransform->SetRotation({});
    }
    if (type == EResetType::Local || type == EResetType::All) {
        pTransform->SetLocalPosition({});
        pTransform->SetLocalRotation({});
    }
}
void ResetGameObject(SceneObject* pObject, EResetType type) {
    if (pObject) ResetGameObject(&pObject->GetTransform(), type);
}

void Desytroy(EngineObject* pObject) { DestroyLater(pObject); }
void DesytroyDelay(EngineObject* pObject, float fDelay) { DestroyLater(pObject, fDelay); }
void DestroyImmediate(EngineObject* pObject) { DestroyLater(pObject); }

void DestroyChilds(SceneObject* pObject) { DestroyChildsDelay(pObject, 0); }
void DestroyChildsDelay(SceneObject* pObject, float fDelay) {
    if (!pObject) return;
    // The children must be visited before they are detached, as the object no longer lists them
    // afterwards.
    for (SceneObject* child : pObject->Children()) DestroyLater(child, fDelay);
    pObject->DetachChildren();
}
void DestroyChildsImmediate(SceneObject* pObject) {
    if (!pObject) return;
    // Destruction is deferred, so without the move the children could still be seen until then. It
    // must come before DestroyChilds, which detaches them.
    for (SceneObject* child : pObject->Children()) child->GetTransform().SetPosition({-100000, -100000, -100000});
    DestroyChilds(pObject);
}

}
