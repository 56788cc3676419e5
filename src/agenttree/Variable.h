#pragma once

#include "agenttree/BaseNode.h"

namespace morvane::AT {

// A typed value of a tree, read and written by the nodes whose ports name its GUID. The kinds are in Variables.h.
//
// The value operations are lenient: a null operand, an operand of the wrong type or a constant as the target changes
// nothing. The result goes to `refTo` if that has a suitable type, otherwise into the variable itself.
class Variable : public BaseNode, public Tracked {
public:
    using Base = BaseNode;
    using Elements = ValueType::Elements;
    static constexpr EVariableType Code = EVariableType::Null; // any kind

    int bindVarGuid = 0;         // the variable copied at each Reset and DoFill; 0: unbound
    Ref<Variable> pBindVariable; // has the same type and is never written to
    FIELDS(bindVarGuid)

    EVariableType Kind() const { return kind; }

    void Copy(const BaseNode& pOther, bool bIncludeID) override;
    void Reset() override;
    void Init(AgentTree& tree) override; // takes the default value once; resolves the binding every time
    void DoFill();

    // The hash of the held value's class, as given by the action callbacks or by TypeInfo.
    virtual int GetClassHashCode() const;
    virtual void SetClassHashCode(int hashCode);

    void EqualTo(const Variable* oth);        // takes the value of `oth`
    int CompareTo(const Variable* oth) const; // 0 if equal; numbers and strings are also ordered
    void AddTo(const Variable* oth, Variable* refTo);
    void SubTo(const Variable* oth, Variable* refTo);
    void MulTo(const Variable* oth, Variable* refTo);
    void DevTo(const Variable* oth, Variable* refTo); // divides; a zero divisor changes nothing
    void Min(const Variable* oth, Variable* refTo);
    void Max(const Variable* oth, Variable* refTo);
    void Reverse(); // negates the value, or each element of a list
    void Clamp(const Variable* left, const Variable* right, Variable* refTo);
    void Lerp(const Variable* oth, float fValue, Variable* refTo);  // a curve is evaluated at fValue instead
    void Slerp(const Variable* oth, float fValue, Variable* refTo); // quaternions only
    virtual bool isNull() const = 0;

    // Each applies this scalar to every component of the vector, quaternion or colour `refP`, in place.
    void VarAdd(Variable& refP) const;
    void VarSub(Variable& refP) const;
    void VarMul(Variable& refP) const;
    void VarDev(Variable& refP) const;

    // ---- Lists. EqualTo, Reset and DoFill share a list between variables; only Copy duplicates it.

    bool IsList() const { return IsListKind(kind); }
    EVariableType GetListElementType() const;
    Elements GetList() const { return IsList() ? Values() : Elements{}; }
    void AddToList(const Variable* item);
    void GetListItem(int index, Variable* refTo) const;
    int IndexofList(const Variable* item) const;
    void RemoveListAt(int index);
    // SetUnion stores `first` followed by `second`. SetCull stores `first` minus one occurrence of each element of
    // `second`. If `first` is this variable, its list is modified in place.
    void SetUnion(const Variable* first, const Variable* second) { Combine(first, second, true); }
    void SetCull(const Variable* first, const Variable* second) { Combine(first, second, false); }

    // The raw memory of the value: all elements of a list, or the single value.
    virtual Elements Values() const = 0;

protected:
    explicit Variable(EVariableType kind) : kind(kind) {}

    // Per-type hooks. `same` is a variable of the same type.
    virtual void TakeDefault() = 0;
    virtual void TakeValue(const Variable& same) = 0;
    virtual void CopyValues(const Variable& same) = 0;
    virtual int CompareValue(const Variable& same) const = 0;
    // Object variables with different object types cannot be assigned to each other.
    virtual EObjType ObjectType() const { return EObjType::Object; }

    // List hooks, called only while the list is not null.
    virtual void AppendElement(const Variable* /*single*/) {} // null appends a default element
    virtual void ReadElement(size_t /*index*/, Variable& /*single*/) const {}
    virtual int FindElement(const Variable& /*single*/) const { return -1; }
    virtual void RemoveElement(size_t /*index*/) {}
    virtual void CombineLists(const Variable& /*first*/, const Variable& /*second*/, bool /*isUnion*/) {}

private:
    void Combine(const Variable* first, const Variable* second, bool isUnion);

    EVariableType kind;
};

// Returns the variable if it has exactly the type T, otherwise null. T = Variable matches any type.
template<class T> T* VariableAs(Variable* variable) {
    bool fits = variable && (T::Code == EVariableType::Null || T::Code == variable->Kind());
    return fits ? static_cast<T*>(variable) : nullptr;
}
template<class T> const T* VariableAs(const Variable* variable) {
    return VariableAs<T>(const_cast<Variable*>(variable));
}

}
