#pragma once

#include "agenttree/BaseNode.h"

namespace morvane::AT {

// A typed value of a tree, read and written by the nodes whose ports name its GUID. The kinds are in Variables.h.
//
// The value operations are lenient: a missing operand, one of a kind that does not fit or a constant in the result's
// place changes nothing, so that no graph has to check. A result goes to `refTo` if that is of a fitting kind, else
// into the variable itself.
class Variable : public BaseNode, public Tracked {
public:
    using Base = BaseNode;
    using Elements = ValueType::Elements;
    static constexpr EVariableType Code = EVariableType::Null; // any kind

    int bindVarGuid = 0;         // where its value comes from at each Reset and DoFill; 0: from itself
    Ref<Variable> pBindVariable; // that variable, of the same kind; nothing is ever written back to it
    FIELDS(bindVarGuid)

    EVariableType Kind() const { return kind; }

    void Copy(const BaseNode& pOther, bool bIncludeID) override;
    void Reset() override;
    void Init(AgentTree& tree) override; // takes the default value the first time, and looks its binding up every time
    void DoFill();

    // The class of what it holds, as the callbacks or TypeInfo number classes.
    virtual int GetClassHashCode() const;
    virtual void SetClassHashCode(int hashCode);

    void EqualTo(const Variable* oth);        // takes the value of `oth`
    int CompareTo(const Variable* oth) const; // 0: equal; numbers and texts also tell which is greater
    void AddTo(const Variable* oth, Variable* refTo);
    void SubTo(const Variable* oth, Variable* refTo);
    void MulTo(const Variable* oth, Variable* refTo);
    void DevTo(const Variable* oth, Variable* refTo); // divides; by zero nothing changes
    void Min(const Variable* oth, Variable* refTo);
    void Max(const Variable* oth, Variable* refTo);
    void Reverse(); // the opposite: of a list, that of each element
    void Clamp(const Variable* left, const Variable* right, Variable* refTo);
    void Lerp(const Variable* oth, float fValue, Variable* refTo);  // a curve is evaluated at fValue instead
    void Slerp(const Variable* oth, float fValue, Variable* refTo); // of a quaternion, at an even speed
    virtual bool isNull() const = 0;

    // Lists. Variables share a list after EqualTo, a Reset and a DoFill; only Copy separates them.
    bool IsList() const { return IsListKind(kind); }
    EVariableType GetListElementType() const;
    Elements GetList() const { return IsList() ? Values() : Elements{}; }
    void AddToList(const Variable* item);
    void GetListItem(int index, Variable* refTo) const;
    int IndexofList(const Variable* item) const;
    void RemoveListAt(int index);
    // Holds the elements of `first`, and then those of `second`; or without those of `second`, one for one. If `first`
    // is the variable itself, its list is changed and not replaced.
    void SetUnion(const Variable* first, const Variable* second) { Combine(first, second, true); }
    void SetCull(const Variable* first, const Variable* second) { Combine(first, second, false); }

    // The value as it lies in memory: of a list all its elements, else one.
    virtual Elements Values() const = 0;

protected:
    explicit Variable(EVariableType kind) : kind(kind) {}

    // What a kind does with the value of another variable of the same kind.
    virtual void TakeDefault() = 0;
    virtual void TakeValue(const Variable& same) = 0;
    virtual void CopyValues(const Variable& same) = 0;
    virtual int CompareValue(const Variable& same) const = 0;
    // What it holds may be of several types, which do not mix.
    virtual EObjType ObjectType() const { return EObjType::Object; }

    // Of a list that is there.
    virtual void AppendElement(const Variable* /*single*/) {} // its value, or a default one
    virtual void ReadElement(size_t /*index*/, Variable& /*single*/) const {}
    virtual int FindElement(const Variable& /*single*/) const { return -1; }
    virtual void RemoveElement(size_t /*index*/) {}
    virtual void CombineLists(const Variable& /*first*/, const Variable& /*second*/, bool /*isUnion*/) {}

private:
    void Combine(const Variable* first, const Variable* second, bool isUnion);

    EVariableType kind;
};

// The variable if it is of exactly this kind; T may be Variable itself.
template<class T> T* VariableAs(Variable* variable) {
    bool fits = variable && (T::Code == EVariableType::Null || T::Code == variable->Kind());
    return fits ? static_cast<T*>(variable) : nullptr;
}
template<class T> const T* VariableAs(const Variable* variable) {
    return VariableAs<T>(const_cast<Variable*>(variable));
}

}
