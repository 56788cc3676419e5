#include "core/CommonUtility.h"
#include "core/EActionStateType.h"
#include "engine/render/DebugLines.h"
#include "engine/scene/Random.h"

namespace morvane::CommonUtility {

bool IsJumpState(EActionStateType stateType) {
    using enum EActionStateType;
    return (stateType >= JumpStartLeft && stateType <= JumpEndRight) || stateType == JumpTopLeft ||
        stateType == JumpTopRight;
}

EElementType GetFirstElementType(uint32_t element) {
    for (int type = 1; type < static_cast<int>(EElementType::Count); ++type)
        if (element >> type & 1) return static_cast<EElementType>(type);
    return EElementType::None;
}

int GetRandomInt(int min, int max) { return theRandom.Range(min, max); }

size_t Strlen(std::string_view pChar) { return pChar.find_last_not_of('\0') + 1; }

void CalculateFrustumPlanes(const Matrix4x4& culling, std::array<Plane, 6>& outPlanes) {
    for (int i = 0; i < 6; ++i) {
        Vector4 row = culling.Row(3) + culling.Row(i / 2) * (i % 2 ? -1.0f : 1.0f);
        Vector3 normal{row.x, row.y, row.z};
        float length = Length(normal);
        if (length <= 0.00001f) return;

        outPlanes[i].normal = normal / length;
        outPlanes[i].distance = row.w / length;
    }
}

std::string GetVolumeColor(EVolumeType type) {
    static constexpr const char* colors[] = {
        "#00ff00ff", "#ff0000ff", "#ff8800ff", "#88ff00ff", "#f9a70aff", "#829322ff", "#84314Eff", "#B8214Aff"};
    return type < EVolumeType::Count ? colors[static_cast<int>(type)] : "#ffffffff";
}

Color GetVolumeToColor(EVolumeType type) {
    // AttackInvert is drawn violet, to tell it from PartTarget, although its string is orange.
    return Color::FromHtml(type == EVolumeType::AttackInvert ? "#8800ffff" : GetVolumeColor(type)).value();
}

void DrawLine(const Vector3& start, const Vector3& end, const Color& dwColor) {
    theDebugLines.lines.push_back({start, end, dwColor});
}

void DrawBoundingBoxLine(const Vector3& vCenter, const Vector3& vHalf, const Matrix4x4& mWorld, const Vector3& vStart,
    const Vector3& vEnd, const Color& dwColor) {
    auto place = [&](const Vector3& corner) { return mWorld.MultiplyPoint(vCenter + Scale(vHalf, corner)); };
    DrawLine(place(vStart), place(vEnd), dwColor);
}

void DrawBoundingBox(const Vector3& vCenter, const Vector3& vHalf, const Matrix4x4& mWorld, const Color& dwColor) {
    // The four corners of the top or bottom face, in order around it.
    auto corner = [](int i, float y) { return Vector3{i == 1 || i == 2 ? -1.0f : 1.0f, y, i >= 2 ? -1.0f : 1.0f}; };
    auto edge = [&](Vector3 from, Vector3 to) { DrawBoundingBoxLine(vCenter, vHalf, mWorld, from, to, dwColor); };

    for (float y : {1.0f, -1.0f})
        for (int i = 0; i < 4; ++i) edge(corner(i, y), corner((i + 1) % 4, y));
    for (int i = 0; i < 4; ++i) edge(corner(i, 1), corner(i, -1));
}

std::array<Matrix4x4, 1023>& InstancingStacks() {
    static std::array<Matrix4x4, 1023> matrices;
    return matrices;
}

}
