#pragma once

#include "agenttree/Variables.h"
#include "engine/base/OrderedMap.h"

namespace morvane::AT {

// All variable types by class name, in their serialized order.
// clang-format off
#define AT_VARIABLE_KINDS(KIND) \
    KIND(Bool) KIND(BoolList) KIND(Byte) KIND(ByteList) KIND(Color) KIND(ColorList) KIND(Curve) KIND(CurveList) KIND(Delegate) \
    KIND(Float) KIND(FloatList) KIND(Int) KIND(IntList) KIND(Long) KIND(LongList) KIND(ScriptRef) KIND(ScriptRefList) \
    KIND(Object) KIND(ObjectList) KIND(Quaternion) KIND(QuaternionList) KIND(String) KIND(StringList) KIND(User) KIND(UserList) \
    KIND(Vector2) KIND(Vector2List) KIND(Vector2Int) KIND(Vector2IntList) \
    KIND(Vector3) KIND(Vector3List) KIND(Vector3Int) KIND(Vector3IntList) KIND(Vector4) KIND(Vector4List)
// clang-format on

using VariableMap = OrderedMap<int, Variable*>; // by GUID

// The variables of a tree as they are stored: {"varVariableInt": [{"GUID": 1, "mValueDef": 5}], ...}
class VariableSerializes {
public:
#define KIND(Name) std::vector<Variable##Name> varVariable##Name;
    AT_VARIABLE_KINDS(KIND)
#undef KIND

    template<class Table> void ListFields(Table& table) {
#define KIND(Name) table.Add("varVariable" #Name, varVariable##Name);
        AT_VARIABLE_KINDS(KIND)
#undef KIND
    }

    template<class Visit> void ForEach(Visit visit) {
        auto visitAll = [&](auto& variables) {
            for (auto& variable : variables) visit(variable);
        };
#define KIND(Name) visitAll(varVariable##Name);
        AT_VARIABLE_KINDS(KIND)
#undef KIND
    }

    void Clear() { *this = {}; }
    // Adds the variables to the map and raises `maxInstance` to the largest GUID. Returns the first variable with a
    // duplicate GUID, or null.
    const Variable* InitRuntime(VariableMap& vMap, int& maxInstance);
    // Returns copies made by the factory, with the same GUIDs or with new ones.
    std::vector<std::unique_ptr<Variable>> CloneNew(bool bIncludeGuid);
};

}
