#pragma once

#include <cstdint>

// The enumerations of agent trees. Their values are stored in tree data.
namespace morvane::AT {

// The built-in action codes, with their ports: inputs -> output. None, FieldVariable, Condition_End and all codes not
// listed here are passed to the game's script modules.
enum class EActionType : int {
    None = 0,
    NewVariable = 1,
    FieldVariable = 2,
    CastVariable = 3,     // object -> object, both with a class
    ATFunction = 4,       // the function's arguments; `custumeValue` is its GUID times 2^32
    DelegateCallback = 5, // -> value, unused, up to four parameters; see VariableDelegate
    Op_Add = 10,          // a, b -> a + b; likewise the next three
    Op_Sub = 11,
    Op_Mul = 12,
    Op_Dev = 13,
    Op_Reverse = 14,       // a, which changes
    Op_Dot = 20,           // vector, vector -> number
    Op_Cross = 21,         // vector, vector -> vector
    Op_Distance = 22,      // vector, vector -> number
    Op_CurveValue = 23,    // curve, time -> number
    Op_CurveLenth = 24,    // curve, any -> number of keys
    Op_CurveDuration = 25, // curve, any -> seconds
    Op_EqualTo = 30,       // a, b: a takes the value of b
    Op_AddEqualTo = 31,    // a, b: adds b to a; likewise the next three
    Op_SubEqualTo = 32,
    Op_MulEqualTo = 33,
    Op_DevEqualTo = 34,
    Op_MinValue = 40,     // a, b -> the smaller one
    Op_MaxValue = 41,     // a, b -> the larger one
    Op_Clamp = 42,        // a, least, most -> a within them
    Op_ClampEqualTo = 43, // the same, into a
    Op_Lerp = 44,         // a, b, share -> a value between them
    Op_LerpEqualTo = 45,  // the same, into a; still needs an output of a's type
    Op_LerpColor = 46,    // curves of alpha, red, green and blue, time -> colour
    Op_LerpVector2 = 47,  // a curve for each axis, time -> vector
    Op_LerpVector3 = 48,
    Op_LerpVector4 = 49,
    Op_ListCount = 50, // list -> count
    Op_ListUnion = 51, // list, list: the first one changes
    Op_ListCull = 52,
    Op_ListUnionTo = 53, // list, list -> list
    Op_ListCullTo = 54,
    Op_RemoveListAt = 55,    // list, index
    Op_RemoveItem = 56,      // list, element
    Op_AddList = 57,         // list, element
    Op_GetElementAt = 58,    // list, index -> element
    Op_IndexOfList = 59,     // list, element -> index
    Op_Clear = 60,           // any: back to their initial values
    Op_Destroy = 61,         // any: the objects that they own
    Op_Delta = 62,           // seconds, as a float: waits
    Op_Random = 63,          // least, most -> number of the same type; an integer is below `most`
    Condition_Begin = 70,    // The conditions compare their input with the `argv` of each branch.
    Condition_IfElse = 70,   // runs the first branch that passes; waits until one does
    Condition_Switch = 71,   // the same, but goes on if none passes
    Condition_Where = 72,    // runs its one branch in every tick while that passes
    Condition_Parallel = 73, // runs all branches that pass
    Condition_Sync = 74,     // -> any; runs each branch that passes once, until no further one completes
    Condition_FrameDo = 75,  // seconds -> time passed; runs all branches in every tick
    Condition_IfOr = 76,     // an input for each branch; waits until one passes
    Condition_IfAnd = 77,    // the same, until all pass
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
