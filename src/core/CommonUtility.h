#pragma once

#include "core/BaseUtil.h"
#include "core/PolygonUtil.h"

#include <array>
#include <string>

namespace morvane {

enum class EActionStateType : uint8_t;

// The purposes of the boxes in an action frame.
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

// The elements of attacks and armour. An element mask has bit `1 << element` set for each.
enum class EElementType : int16_t { None, Water, Fire, Wood, Soil, Thunder, Count };

// Battle helpers and constants. The namespace also includes all of BaseUtil.
namespace CommonUtility {
using namespace BaseUtil;
using PolygonUtil::ContainsConvexPolygonPoint;

inline constexpr FFloat STEP_HEIGHT_LOWER = 0.5f;
inline constexpr FFloat JUMP_HEIGHT_LOWER = 1;         // the height from which an actor counts as airborne
inline constexpr FFloat AUTO_JUMP_HEIGHT_LOWER = 1.5f; // the height from which an actor jumps automatically
inline constexpr FFloat RAY_HIT_OFFSET_UP = 5;
inline constexpr FFloat GTRAVITY_VALUE = 9.8f;
inline constexpr float INVALD_HEIGHT = -2147483648.0f;
inline constexpr int INVAILD_GUID = 0;
inline constexpr float WAN_RATE = 0.0001f; // rates are stored in ten-thousandths
inline constexpr int WAN_VALUE = 10000;
inline constexpr float ACTION_BLEND_TIME = 0.2f;

bool IsJumpState(EActionStateType stateType);
EElementType GetFirstElementType(uint32_t element); // the lowest element in a mask
int GetRandomInt(int min, int max);                 // max excluded; never for battle logic
size_t Strlen(std::string_view pChar);              // the length without trailing zero bytes

// Extracts the frustum planes in the order left, right, bottom, top, near, far. Stops at the first degenerate plane.
void CalculateFrustumPlanes(const Matrix4x4& culling, std::array<Plane, 6>& outPlanes);

// The debug colour of a volume type, as an "#RRGGBBAA" string or as a Color.
std::string GetVolumeColor(EVolumeType type);
Color GetVolumeToColor(EVolumeType type);

// Debug drawing. `vStart` and `vEnd` are box corners in units of `vHalf`.
void DrawLine(const Vector3& start, const Vector3& end, const Color& dwColor);
void DrawBoundingBox(const Vector3& vCenter, const Vector3& vHalf, const Matrix4x4& mWorld, const Color& dwColor);
void DrawBoundingBoxLine(const Vector3& vCenter, const Vector3& vHalf, const Matrix4x4& mWorld, const Vector3& vStart,
    const Vector3& vEnd, const Color& dwColor);
// Accepted from scripts, but circles are not drawn.
inline void DrawCircle(
    const Vector3& /*position*/, const Quaternion& /*rotate*/, float /*size*/, bool /*bHandle*/ = true) {}

// Scratch matrices for one instanced draw call.
std::array<Matrix4x4, 1023>& InstancingStacks();
}

}
