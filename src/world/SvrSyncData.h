#pragma once

#include "core/FVector.h"

namespace morvane {

class ActionState;
class Skill;

// One thing that happened to a node, as it travels to the server. Vectors travel in hundredths, truncated.
struct SvrSyncData {
    enum Kind : int32_t {
        Position,
        EulerAngle,
        Scale,
        ActionStarted, // the state's type and tag
        Freeze,        // 1 frozen, 0 free
        Flag,          // the EWorldNodeFlag; 1 set, 0 cleared
        SkillAdded,    // this and the next two: the skill's config id, level, tag and guid
        SkillRemoved,
        SkillBegun,
    };

    int32_t type = 0;
    int32_t data0 = 0, data1 = 0, data2 = 0, data3 = 0;

    SvrSyncData() = default;
    SvrSyncData(int type, int data0, int data1 = 0, int data2 = 0, int data3 = 0)
        : type(type), data0(data0), data1(data1), data2(data2), data3(data3) {}
    SvrSyncData(int type, const ActionState& state);
    SvrSyncData(int type, const Skill& skill);
    SvrSyncData(int type, const FVector3& va) : SvrSyncData(type, static_cast<Vector3>(va)) {}
    SvrSyncData(int type, const Vector3& va);

    Vector3 ToVector3() const;
    FVector3 ToFVector3() const;
    bool ToBool() const { return data0 != 0; }

    bool operator==(const SvrSyncData&) const = default;
};

}
