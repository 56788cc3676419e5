#pragma once

#include "core/Engine.h"
#include "engine/base/Fields.h"
#include "engine/math/Vector.h"

namespace morvane {

// The fields that a key frame may have. A mask has the bit 1 << type for each field that its keys store.
enum class eDeclareType : int { Time, Pos, Euler, LookAt, Scale, InTag, OutTag, Fov, Count };

// Reads and writes key frames that are packed as floats: the declared fields, in the order of their types. A field that
// is not declared, or that the list is too short for, cannot be read or written.
namespace DeclareKit {

using Floats = std::vector<float>;

inline constexpr int Time_InTag_OutTag_Pos_LookAt = 107, Time_InTag_OutTag_Pos_Euler = 103,
                     Time_InTag_OutTag_Pos_LookAt_Fov = 235, Time_InTag_OutTag_Pos_Euler_Fov = 231,
                     InTag_OutTag_Pos_Euler = 102;

int GetTypeSize(eDeclareType type); // in floats
bool HasDeclare(eDeclareType type, int mask);
int CalcTotalSize(int mask);
int CalcBoundIndex(eDeclareType type, int mask); // the field's position, or -1

[[nodiscard]] bool GetFloat(eDeclareType type, int mask, const Floats& list, float& value);
[[nodiscard]] bool GetVector3(eDeclareType type, int mask, const Floats& list, Vector3& value);
void SetFloat(eDeclareType type, int mask, Floats& list, float value);
void SetVector3(eDeclareType type, int mask, Floats& list, const Vector3& value);

// Both leave the result alone if the mask declares nothing.
void InitDeclare(int mask, Floats& resultPropertys, float defaultValue);
void ReDeclare(int oldFalg, int newFlag, const Floats& propertys, Floats& resultPropertys); // new fields are 0

}

// Key frames of integers, packed by the same scheme.
struct DeclareKeyFrame {
    static const DeclareKeyFrame DEFAULT;

    int bits = 0;
    std::vector<std::vector<int>> frames;

    bool isValid() const { return bits > 0 && !frames.empty(); }
    int totalSize() const { return DeclareKit::CalcTotalSize(bits); }
    DeclareKeyFrame NewClone() const { return isValid() ? *this : DeclareKeyFrame{bits, {}}; }

    FIELDS(bits, frames)
};

}
