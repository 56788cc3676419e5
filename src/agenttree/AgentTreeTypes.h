#pragma once

#include <cstdint>

// The enumerations of agent trees. Their values are stored in tree data.
namespace morvane::AT {

// The built-in action codes. None, FieldVariable, Condition_End and all codes not listed here are passed to the game's
// script modules.
enum class EActionType : int {
    None = 0,
    NewVariable = 1,
    FieldVariable = 2,
    CastVariable = 3,
    ATFunction = 4,
    DelegateCallback = 5,
    Op_Add = 10,
    Op_Sub = 11,
    Op_Mul = 12,
    Op_Dev = 13,
    Op_Reverse = 14,
    Op_Dot = 20,
    Op_Cross = 21,
    Op_Distance = 22,
    Op_CurveValue = 23,
    Op_CurveLenth = 24,
    Op_CurveDuration = 25,
    Op_EqualTo = 30,
    Op_AddEqualTo = 31,
    Op_SubEqualTo = 32,
    Op_MulEqualTo = 33,
    Op_DevEqualTo = 34,
    Op_MinValue = 40,
    Op_MaxValue = 41,
    Op_Clamp = 42,
    Op_ClampEqualTo = 43,
    Op_Lerp = 44,
    Op_LerpEqualTo = 45,
    Op_LerpColor = 46,
    Op_LerpVector2 = 47,
    Op_LerpVector3 = 48,
    Op_LerpVector4 = 49,
    Op_ListCount = 50,
    Op_ListUnion = 51,
    Op_ListCull = 52,
    Op_ListUnionTo = 53,
    Op_ListCullTo = 54,
    Op_RemoveListAt = 55,
    Op_RemoveItem = 56,
    Op_AddList = 57,
    Op_GetElementAt = 58,
    Op_IndexOfList = 59,
    Op_Clear = 60,
    Op_Destroy = 61,
    Op_Delta = 62,
    Op_Random = 63,
    Condition_Begin = 70,
    Condition_IfElse = 70,
    Condition_Switch = 71,
    Condition_Where = 72,
    Condition_Parallel = 73,
    Condition_Sync = 74,
    Condition_FrameDo = 75,
    Condition_IfOr = 76,
    Condition_IfAnd = 77,
    Condition_End = 78,
};

enum class ETaskType : int { Start, Tick, Exit, Custom, Count };

// The test at a branch of a condition node.
enum class ECondOpType : uint8_t {
    None,
    OutView,
    InView,
    PositionDistance,
    ValueGreater,
    ValueLess,
    ValueGreaterEqual,
    ValueLessEqual,
    ValueEqual,
    UnEqual,
    IsNull,
};

enum class EFlag : uint16_t {
    Expanded = 1,
    Debug = 2,
    Locked = 4, // keeps its value when a task restarts
    Global = 8,
    Const = 16,       // never written by an operation
    AutoDestroy = 32, // owns the engine object it holds
    Declaration = 64, // the alternative that a port uses before any producer has run
    Local = 128,
    Override = 256, // an argument of a function: takes the caller's value
};
constexpr EFlag operator|(EFlag a, EFlag b) { return static_cast<EFlag>(static_cast<int>(a) | static_cast<int>(b)); }

enum class EGlobalType : int { None, Module, Single, AlignLamda };

// What an object variable holds. An Instance is a scene object that the variable never owns.
enum class EObjType : uint8_t { Object, Instance, Mould, Texture, Material, Shader, Renderer, Asset };

// The variable types. A single value has an odd code, and its list type has the next even code.
enum class EVariableType : int {
    Null,
    Bool,
    BoolList,
    Byte,
    ByteList,
    Int,
    IntList,
    Long,
    LongList,
    Float,
    FloatList,
    Vector2,
    Vector2List,
    Vector2Int,
    Vector2IntList,
    Vector3,
    Vector3List,
    Vector3Int,
    Vector3IntList,
    Vector4,
    Vector4List,
    Quaternion,
    QuaternionList,
    Color,
    ColorList,
    String,
    StringList,
    Curve,
    CurveList,
    UserData,
    UserDataList,
    ScriptRef,
    ScriptRefList,
    Object,
    ObjectList,
    DelegateV,
};
constexpr bool IsListKind(EVariableType kind) { return kind != EVariableType::Null && static_cast<int>(kind) % 2 == 0; }

}
