/*
 * Runs the built-in action codes that map to one variable operation. OpAction resolves a node's
 * ports to variables through the task, handles the codes that need one input in a first switch,
 * and those with a second operand in another. The result is written by the variable's own method
 * or, for plain numbers, by SetNumber. The function returns true on each path, so the node
 * completes in the same tick even when operands are missing or of the wrong kind.
 */
#include "agenttree/AgentTreeTask.h"
#include "agenttree/Operations.h"
#include "agenttree/Variables.h"

namespace morvane::AT {

// Calls `work` with two vectors of the same kind, 2D or 3D.
template<class Work> static void WithVectors(Variable* a, Variable* b, Work work) {
    // A 2D and a 3D vector fit neither pair, so `work` is not called and the output keeps its
    // value.
    if (auto* first = VariableAs<VariableVector2>(a), *second = VariableAs<VariableVector2>(b); first && second)
        work(first->mValue, second->mValue);
    if (auto* first = VariableAs<VariableVector3>(a), *second = VariableAs<VariableVector3>(b); first && second)
        work(first->mValue, second->mValue);
}

// Writes the output directly, even if it is constant.
template<class T> static void SetNumber(Variable* output, T value) {
    // The type of `value` picks the variable kind: an int goes only into a VariableInt, a float
    // only into a VariableFloat. A null output or one of another kind drops the result.
    if (auto* number = VariableAs<std::conditional_t<std::is_same_v<T, int>, VariableInt, VariableFloat>>(output))
        number->mValue = value;
}

bool OpSwitcher::OpAction(AgentTreeTask& task, ActionNode& node) {
    using enum EActionType;
    Variable* value = node.GetInVariableByIndex(0, &task);
    Variable* output = node.GetOutVariableByIndex(0, &task);
    if (!value) return true;

    auto forAll = [&](auto work) { // visits the variables of all ports
        for (auto* ports : {&node.inArgvs, &node.outArgvs})
            for (const Port& port : *ports)
                if (Variable* variable = port.GetVariable(&task)) work(*variable);
    };
    auto action = static_cast<EActionType>(node.actionType);
    switch (action) {
    case Op_Reverse: value->Reverse(); return true;
    case Op_ListCount:
        if (value->IsList()) SetNumber(output, static_cast<int>(value->GetList().count));
        return true;
    case Op_Clear: forAll([](Variable& variable) { variable.Reset(); }); return true;
    case Op_Destroy: forAll([](Variable& variable) { variable.Destroy(); }); return true;
    default: break;
    }

    Variable* other = node.GetInVariableByIndex(1, &task);
    if (!other) return true;
    Variable* third = node.GetInVariableByIndex(2, &task);
    auto* amount = VariableAs<VariableFloat>(third);
    auto* number = VariableAs<VariableFloat>(other);
    auto* index = VariableAs<VariableInt>(other);
    auto* curve = VariableAs<VariableCurve>(value);
    const AnimationCurve* keys = curve ? curve->mValue.get() : nullptr;
    // Variable::Lerp can fall back to changing its own value when the output is of a kind that it
    // cannot write, so the kinds are compared here first.
    bool isSameKind = output && output->Kind() == value->Kind();

    switch (action) {
    case Op_Add:
        // A null output would make AddTo store the sum in `value`, as Op_AddEqualTo does, so the
        // four operations with a separate output test it first.
        if (output) value->AddTo(other, output);
        break;
    case Op_Sub:
        if (output) value->SubTo(other, output);
        break;
    case Op_Mul:
        if (output) value->MulTo(other, output);
        break;
    case Op_Dev:
        if (output) value->DevTo(other, output);
        break;
    case Op_Dot: WithVectors(value, other, [&](auto& a, auto& b) { SetNumber(output, Dot(a, b)); }); break;
    case Op_Distance: WithVectors(value, other, [&](auto& a, auto& b) { SetNumber(output, Distance(a, b)); }); break;
    case Op_Cross: {
        auto *a = VariableAs<VariableVector3>(value), *b = VariableAs<VariableVector3>(other);
        auto* result = VariableAs<VariableVector3>(output);
        if (a && b && result) result->mValue = Cross(a->mValue, b->mValue);
        break;
    }
    case Op_CurveValue:
        if (keys && number) SetNumber(output, keys->Evaluate(number->mValue));
        break;
    case Op_CurveLenth:
        if (keys) SetNumber(output, static_cast<float>(keys->keys.size()));
        break;
    case Op_CurveDuration:
        if (keys && !keys->keys.empty()) SetNumber(output, keys->Length());
        break;
    case Op_EqualTo: value->EqualTo(other); break;
    case Op_AddEqualTo: value->AddTo(other, nullptr); break;
    case Op_SubEqualTo: value->SubTo(other, nullptr); break;
    case Op_MulEqualTo: value->MulTo(other, nullptr); break;
    case Op_DevEqualTo: value->DevTo(other, nullptr); break;
    case Op_MinValue: value->Min(other, output); break;
    case Op_MaxValue: value->Max(other, output); break;
    case Op_Clamp: value->Clamp(other, third, output); break;
    case Op_ClampEqualTo: value->Clamp(other, third, nullptr); break;
    case Op_Lerp:
        if (isSameKind && amount) value->Lerp(other, amount->mValue, output);
        break;
    case Op_LerpEqualTo:
        // With `value` as its own target, 0 moved towards 10 by 0.25 becomes 2.5.
        if (isSameKind && amount) value->Lerp(other, amount->mValue, value);
        break;
    case Op_ListUnion: value->SetUnion(value, other); break;
    case Op_ListCull: value->SetCull(value, other); break;
    case Op_ListUnionTo:
        if (output) output->SetUnion(value, other);
        break;
    case Op_ListCullTo:
        if (output) output->SetCull(value, other);
        break;
    case Op_RemoveListAt:
        if (index) value->RemoveListAt(index->mValue);
        break;
    // IndexofList gives -1 for an absent item, which RemoveListAt ignores.
    case Op_RemoveItem: value->RemoveListAt(value->IndexofList(other)); break;
    case Op_AddList: value->AddToList(other); break;
    case Op_GetElementAt:
        if (index) value->GetListItem(index->mValue, output);
        break;
    case Op_IndexOfList:
        // Tested because IndexofList also returns -1 for a variable that is not a list; for a
        // list, -1 is written as the result of a failed search.
        if (value->IsList()) SetNumber(output, value->IndexofList(other));
        break;
    default: break;
    }
    return true;
}

}
