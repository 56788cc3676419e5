/*
 * Maps action codes to functions and implements those that do more than one variable operation:
 * casts, calls of AT functions, curves evaluated per channel, waits and random numbers.
 * FindOperation looks a code up in a table built at compile time; the function it returns gets the
 * task and the node and tells by its result whether the node is done. Bad operands end
 * CastVariable and LerpCurves with a warning and Delta and Random silently, in each case as
 * completed, whereas ATFunction returns false to be run again. Delta leaves its wait in the node.
 */
#include "agenttree/Operations.h"

#include "agenttree/AgentTreeTask.h"
#include "agenttree/AgentTreeUtl.h"
#include "agenttree/Variables.h"
#include "engine/scene/Random.h"

namespace morvane::AT {

Operation FindOperation(int code) {
    static constexpr auto table = [] {
        using enum EActionType;
        // Codes that no `set` call covers stay null. A code of 78 or more needs a larger array;
        // otherwise the constant evaluation fails to compile.
        std::array<Operation, 78> operations{};
        auto set = [&](EActionType first, EActionType last, Operation operation) {
            // Ranges include both ends, so an enumerator inserted between `first` and `last` gets
            // the same operation.
            for (int i = static_cast<int>(first); i <= static_cast<int>(last); ++i) operations[i] = operation;
        };

        set(NewVariable, NewVariable, OpCommon::Nothing);
        set(CastVariable, CastVariable, OpVariable::CastVariable);
        set(ATFunction, ATFunction, OpCommon::ATFunction);
        set(DelegateCallback, DelegateCallback, OpCommon::Nothing);
        set(Op_Add, Op_Reverse, OpSwitcher::OpAction);
        set(Op_Dot, Op_CurveDuration, OpSwitcher::OpAction);
        set(Op_EqualTo, Op_DevEqualTo, OpSwitcher::OpAction);
        set(Op_MinValue, Op_LerpEqualTo, OpSwitcher::OpAction);
        set(Op_LerpColor, Op_LerpColor, OpCommon::LerpCurves<EVariableType::Color, 4>);
        set(Op_LerpVector2, Op_LerpVector2, OpCommon::LerpCurves<EVariableType::Vector2, 2>);
        set(Op_LerpVector3, Op_LerpVector3, OpCommon::LerpCurves<EVariableType::Vector3, 3>);
        set(Op_LerpVector4, Op_LerpVector4, OpCommon::LerpCurves<EVariableType::Vector4, 4>);
        set(Op_ListCount, Op_Destroy, OpSwitcher::OpAction);
        set(Op_Delta, Op_Delta, OpCommon::Delta);
        set(Op_Random, Op_Random, OpCommon::Random);
        set(Condition_IfElse, Condition_Parallel, OpCondition::IfElse);
        set(Condition_Sync, Condition_FrameDo, OpCondition::Sync);
        set(Condition_IfOr, Condition_IfAnd, OpCondition::IfOr);
        return operations;
    }();
    return code >= 0 && static_cast<size_t>(code) < table.size() ? table[code] : nullptr;
}

bool Remark(std::string_view message, bool isDone) {
    AgentTreeUtl::LogWarning(message);
    return isDone;
}

bool OpVariable::CastVariable(AgentTreeTask& task, ActionNode& node) {
    if (node.inArgvs.size() != 1 || node.outArgvs.size() != 1) return Remark("参数个数不匹配");
    auto* from = node.GetInVariableByIndex<VariableUser>(0, &task);
    if (!from || !from->hashCode) return Remark("自定义类型为空");
    auto* to = node.GetOutVariableByIndex<VariableUser>(0, &task);
    if (!to || !to->hashCode) return Remark("转化对象类型为空!");

    // Only the value is copied; the output keeps its own hashCode.
    to->mValue = from->mValue;
    return true;
}

bool OpCommon::Nothing(AgentTreeTask&, ActionNode&) { return true; }

// The node's custom value identifies the function: its GUID in the upper 32 bits, its tree's GUID in the lower.
bool OpCommon::ATFunction(AgentTreeTask& task, ActionNode& node) {
    int64_t name = node.GetCustomValue();
    // The custom value 0x500000007 gives function 5 in tree 7.
    APINode* function = task.GetAPINode(static_cast<int>(name >> 32), static_cast<int>(name));
    if (!function) return Remark("未找到AT 函数", false);

    int count = static_cast<int>(function->inArgvs.size());
    // A function without inputs accepts a node with any number of them.
    if (count && node.inArgvs.size() != function->inArgvs.size()) return Remark("AT 函数参数不匹配", false);
    for (int i = 0; i < count; ++i) {
        Variable *given = node.GetInVariable(i), *taken = function->GetInVariable(i);
        if (given && taken && given->Kind() != taken->Kind()) return Remark("AT 函数参数不匹配", false);
    }

    // Assignment starts only after the kinds of all pairs were checked, so a rejected call leaves
    // the function's inputs as they were. Inputs without the Override flag keep their own value.
    for (int i = 0; i < count; ++i) {
        Variable* taken = function->GetInVariable(i);
        if (taken && taken->IsFlag(EFlag::Override)) taken->EqualTo(node.GetInVariable(i));
    }
    task.StartAction(*function);
    return true;
}

// The inputs are one curve per channel, followed by the time at which to evaluate them.
template<EVariableType Kind, int Channels> bool OpCommon::LerpCurves(AgentTreeTask& task, ActionNode& node) {
    if (node.inArgvs.size() != Channels + 1 || node.outArgvs.size() != 1) return Remark("参数个数不匹配");

    VariableCurve* curves[Channels];
    auto* time = node.GetInVariableByIndex<VariableFloat>(Channels, &task);
    for (int i = 0; i < Channels; ++i) {
        curves[i] = node.GetInVariableByIndex<VariableCurve>(i, &task);
        if (!curves[i] || !time) return Remark("参数为空");
    }
    Variable* output = node.GetOutVariableByIndex(0, &task);
    if (!output || output->Kind() != Kind) return Remark("返回值为空");

    // The writes go through a plain float pointer, so they rely on the Kind test above: a variable
    // of that kind holds `Channels` floats in a row.
    auto* channels = reinterpret_cast<float*>(output->Values().first);
    for (int i = 0; i < Channels; ++i) {
        // Colour curves 0, 1, 2, 3 go to channels 3, 0, 1, 2.
        int channel = Kind == EVariableType::Color ? (i + 3) % 4 : i; // the alpha curve comes first
        if (curves[i]->mValue) channels[channel] = curves[i]->mValue->Evaluate(time->mValue);
    }
    return true;
}

bool OpCommon::Delta(AgentTreeTask& task, ActionNode& node) {
    auto* seconds = node.inArgvs.size() == 1 ? node.GetInVariableByIndex<VariableFloat>(0, &task) : nullptr;
    if (!seconds) return true;

    // Stores the full time at each call and does not count down itself. 2 seconds give bDeltaing
    // true and a result of false; 0 or less completes the node at once.
    node.fDeltaTime = seconds->mValue;
    node.bDeltaing = seconds->mValue > 0;
    return !node.bDeltaing;
}

// Byte and Int exclude `high`; Float and Long include it. A Long is drawn as a float.
template<class V> static void Draw(const Variable& low, const Variable& high, Variable& output) {
    using Value = typename V::Value;
    using Number = std::conditional_t<sizeof(Value) <= sizeof(int) && std::is_integral_v<Value>, int, float>;
    // The casts hold only because Random has compared the kinds of all three variables. A Long of
    // 16777217 becomes 16777216 as a float.
    auto numberOf = [](const Variable& variable) {
        return static_cast<Number>(static_cast<const V&>(variable).mValue);
    };
    Number drawn = theRandom.Range(numberOf(low), numberOf(high));
    // The largest Long rounds up to 2^63 as a float, for which a plain cast to int64_t would be
    // undefined.
    if constexpr (std::is_same_v<Value, int64_t>) static_cast<V&>(output).mValue = ToInteger<int64_t>(drawn);
    else static_cast<V&>(output).mValue = static_cast<Value>(drawn);
}

bool OpCommon::Random(AgentTreeTask& task, ActionNode& node) {
    if (node.inArgvs.size() != 2 || node.outArgvs.size() != 1) return true;
    Variable *low = node.GetInVariableByIndex(0, &task), *high = node.GetInVariableByIndex(1, &task);
    Variable* output = node.GetOutVariableByIndex(0, &task);
    if (!low || !high || !output || low->Kind() != high->Kind() || low->Kind() != output->Kind()) return true;

    switch (output->Kind()) {
    case EVariableType::Byte: Draw<VariableByte>(*low, *high, *output); break;
    case EVariableType::Int: Draw<VariableInt>(*low, *high, *output); break;
    case EVariableType::Long: Draw<VariableLong>(*low, *high, *output); break;
    case EVariableType::Float: Draw<VariableFloat>(*low, *high, *output); break;
    default: break;
    }
    return true;
}

}
