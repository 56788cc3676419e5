#pragma once

#include "core/BaseUtil.h"
#include "core/PolygonUtil.h"

#include <array>
#include <string>

namespace morvane {

enum class EActionStateType : uint8_t;

// What the boxes of an attack frame are for.
enum class EVolumeType : uint8_t {
    Target,
    Attack,
    AttackInvert,
    AttackPre,
    PartTarget,
    GrabTarget,
    GrabAttack,
    AttackGrabingTarget,
    Count,
};

// The elements of attacks and armour. In a mask of elements each has the bit of its number.
enum class EElementType : int16_t { None, Water, Fire, Wood, Soil, Thunder, Count };

// Helpers and constants of the battle; all of BaseUtil and PolygonUtil is found here too.
namespace CommonUtility {
using namespace BaseUtil;
using PolygonUtil::ContainsConvexPolygonPoint;

inline constexpr FFloat STEP_HEIGHT_LOWER = 0.5f;
inline constexpr FFloat JUMP_HEIGHT_LOWER = 1;         // from here on an actor is in the air,
inline constexpr FFloat AUTO_JUMP_HEIGHT_LOWER = 1.5f; // and from here on jumps by itself
inline constexpr FFloat RAY_HIT_OFFSET_UP = 5;
inline constexpr FFloat GTRAVITY_VALUE = 9.8f;
inline constexpr float INVALD_HEIGHT = -2147483648.0f;
inline constexpr int INVAILD_GUID = 0;
inline constexpr float WAN_RATE = 0.0001f; // rates are stored in ten-thousandths
inline constexpr int WAN_VALUE = 10000;
inline constexpr float ACTION_BLEND_TIME = 0.2f;

bool IsJumpState(EActionStateType stateType);
EElementType GetFirstElementType(uint32_t element); // of a mask
int GetRandomInt(int min, int max);                 // max excluded; never for battle logic
size_t Strlen(std::string_view pChar);              // without the zeros at its end

// The planes that bound a view: left, right, bottom, top, near, far. Stops at a plane without direction.
void CalculateFrustumPlanes(const Matrix4x4& culling, std::array<Plane, 6>& outPlanes);

// Debug colours of boxes, "#RRGGBBAA" and as drawn.
std::string GetVolumeColor(EVolumeType type);
Color GetVolumeToColor(EVolumeType type);
// Debug lines: one, and the edges of a box.
void DrawLine(const Vector3& start, const Vector3& end, const Color& dwColor);
void DrawBoundingBox(const Vector3& vCenter, const Vector3& vHalf, const Matrix4x4& mWorld, const Color& dwColor);
}

}
