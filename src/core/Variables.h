#pragma once

#include "core/FVector.h"
#include "core/UserData.h"
#include "engine/math/Color.h"
#include "engine/math/Matrix.h"

namespace morvane {

// The small records that travel as UserData. Their fields are views of the same few bytes: what is written as a float
// can be read as a whole number. An object needs no record: UserData holds it as it is.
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
        uint8_t byteVal0, byteVal1; // of the upper half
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

// Reads user data without knowing which record it is. What has no such value gives 0.
namespace VariableUtil {
bool ToBool(const UserData& data);       // VariableByte, Variable1
int16_t ToShort(const UserData& data);   // Variable1, Variable2
int32_t ToInt(const UserData& data);     // Variable1, Variable2, Variable3
uint32_t ToUInt(const UserData& data);   // likewise; 4294967295 if there is none
float ToFloat(const UserData& data);     // likewise
float ToLong(const UserData& data);      // Variable2, Variable3
Vector2 ToVec2(const UserData& data);    // likewise
Vector2 ToVec2Int(const UserData& data); // likewise
Vector3 ToVec3(const UserData& data);    // Variable3
Vector3Int ToVec3Int(const UserData& data);
std::string ToString(const UserData& data); // VariableString
}

}
