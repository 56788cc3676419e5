#pragma once

#include "core/FVector.h"
#include "core/UserData.h"
#include "engine/math/Color.h"
#include "engine/math/Matrix.h"

namespace morvane {

// Small value records to pass as UserData. The fields of a union overlay the same bytes, so a value written as a float
// can be read as an integer. Objects need no record: UserData holds them directly.
union Variable1 {
    uint32_t uintVal = 0;
    int32_t intVal;
    float floatVal;
    uint8_t boolVal; // true unless 0
    struct {
        uint16_t shortVal0, shortVal1;
    };
    struct {
        uint16_t lowerHalf;
        uint8_t byteVal0, byteVal1; // the two bytes of the upper half
    };
};

union Variable2 {
    int64_t longValue = 0;
    struct {
        int32_t intVal0, intVal1;
    };
    struct {
        float floatVal0, floatVal1;
    };
    struct {
        int16_t shortVal0, shortVal1, shortVal2, shortVal3;
    };

    Vector2 ToVector2() const { return {floatVal0, floatVal1}; }
    Vector2Int ToVector2Int() const { return {intVal0, intVal1}; }
};

union Variable3 {
    int64_t longValue;
    struct {
        int32_t intVal0, intVal1, intVal2;
    };
    struct {
        float floatVal0, floatVal1, floatVal2;
    };

    Variable3() : intVal0(0), intVal1(0), intVal2(0) {}
    Variable3(const Vector3& v) : floatVal0(v.x), floatVal1(v.y), floatVal2(v.z) {}
    Variable3(const FVector3& v) : Variable3(static_cast<Vector3>(v)) {}

    Vector3 ToVector3() const { return {floatVal0, floatVal1, floatVal2}; }
    Vector3Int ToVector3Int() const { return {intVal0, intVal1, intVal2}; }
};

union Variable4 {
    struct {
        int64_t longValue0, longValue1;
    };
    struct {
        int32_t intVal0, intVal1, intVal2, intVal3;
    };
    struct {
        float floatVal0, floatVal1, floatVal2, floatVal3;
    };

    Variable4() : longValue0(0), longValue1(0) {}

    Vector2 ToVector2_0() const { return {floatVal0, floatVal1}; }
    Vector4 ToVector2_1() const { return {floatVal2, floatVal3, 0, 0}; }
    Vector3 ToVector3() const { return {floatVal0, floatVal1, floatVal2}; }
    Vector4 ToVector4() const { return {floatVal0, floatVal1, floatVal2, floatVal3}; }
    Quaternion ToQuaternion() const { return {floatVal0, floatVal1, floatVal2, floatVal3}; }
    Color ToColor() const { return {floatVal0, floatVal1, floatVal2, floatVal3}; }
};

union VariableByte {
    uint8_t byteVal = 0;
    uint8_t boolVal;
};

struct VariableString {
    std::string strValue;
};

struct VariableMultiData {
    UserData pData1, pData2, pData3, pData4;
};

// Reads a value from user data without knowing its record type. Each function accepts the records listed beside it and
// returns zero for anything else.
namespace VariableUtil {
bool ToBool(const UserData& data);          // VariableByte, Variable1
int16_t ToShort(const UserData& data);      // Variable1, Variable2
int32_t ToInt(const UserData& data);        // Variable1, Variable2, Variable3
uint32_t ToUInt(const UserData& data);      // as ToInt, but the default is 4294967295
float ToFloat(const UserData& data);        // Variable1, Variable2, Variable3
float ToLong(const UserData& data);         // Variable2, Variable3
Vector2 ToVec2(const UserData& data);       // Variable2, Variable3
Vector2 ToVec2Int(const UserData& data);    // Variable2, Variable3
Vector3 ToVec3(const UserData& data);       // Variable3
Vector3Int ToVec3Int(const UserData& data); // Variable3
std::string ToString(const UserData& data); // VariableString
}

}
