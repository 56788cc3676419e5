/*
 * Implements the value operations of Variable for single values and lists through one table of
 * rules. A typical operation finds its row with Of, tests the operands with Has, lets Target or
 * TargetList choose a destination that is not constant, and then works on raw components through
 * Numbers, in the type that ComputeIn selects. Operands of an unfit kind leave the variables
 * unchanged, in some cases with a call to Complain. Work on lists and texts is charged to
 * Walk::Spend in proportion to its size, and CanGrow limits results that get longer.
 */
#include "agenttree/Variable.h"

#include "agenttree/AgentTree.h"
#include "agenttree/Variables.h"
#include "agenttree/Walk.h"
#include "core/Wrapping.h"

#include <typeinfo>

namespace morvane::AT {

// The rules of the value operations for each variable type. Integers are computed in 64 bits and truncated when stored;
// everything else is computed in single precision.
namespace {
namespace rules {

using enum EVariableType;
using Kinds = uint64_t; // a set of EVariableType
// Kind n becomes bit n, so the values of EVariableType must stay below 64.
constexpr Kinds Set(auto... kinds) { return ((Kinds(1) << static_cast<int>(kinds)) | ...); }

// One row serves a single kind and its list. An empty set turns the operation off for that kind.
struct Rule {
    // The order counts: `number >= Long` is how Choose and Clamp send Long and Float to the float
    // computation.
    enum Number : uint8_t { None, Byte, Int, Long, Float };

    Number number = None;
    int components = 0;
    // The operand types that each operation accepts:
    Kinds compare = 0;  // CompareTo
    Kinds minMax = 0;   // Min, Max
    Kinds bounds = 0;   // Clamp, both bounds of one kind
    Kinds lerp = 0;     // Lerp, the other end
    Kinds same = 0;     // arithmetic, component by component
    Kinds scalars = 0;  // arithmetic, one number for all components
    Kinds elements = 0; // AddToList and GetListItem of a list of this type
};

// Real leaves out Long, so MulTo and Clamp do not take a Long for a vector, while ApplyScalar
// accepts both sets.
constexpr Kinds SmallIntegers = Set(Byte, Int), Integers = SmallIntegers | Set(Long), Real = SmallIntegers | Set(Float);

// `partner` is a type with the same number of components. Lists accept it as an element and, except for colours,
// arithmetic accepts it as an operand.
constexpr Rule VectorRule(Rule::Number number, int components, EVariableType kind, Kinds partner = 0) {
    Kinds own = Set(kind);
    return {number, components, own, own, own | Real, number == Rule::Float ? own : 0,
        kind == Color ? own : own | partner, Real, own | partner};
}

constexpr Rule table[] = {
    // in the order of EVariableType
    {Rule::Byte, 1, Set(Bool) | SmallIntegers, 0, 0, 0, 0, 0, Set(Bool)},
    {Rule::Byte, 1, SmallIntegers, SmallIntegers, SmallIntegers, Set(Byte), Set(Byte), 0, SmallIntegers},
    {Rule::Int, 1, SmallIntegers, SmallIntegers, SmallIntegers, Set(Float), Set(Int), 0, SmallIntegers},
    {Rule::Long, 1, Integers, Integers, Integers, Set(Float), Set(Long), 0, Integers},
    {Rule::Float, 1, Set(Float), Real, Real, Set(Float), Set(Float), 0, Real},
    VectorRule(Rule::Float, 2, Vector2),
    VectorRule(Rule::Int, 2, Vector2Int),
    VectorRule(Rule::Float, 3, Vector3),
    VectorRule(Rule::Int, 3, Vector3Int),
    VectorRule(Rule::Float, 4, Vector4, Set(Quaternion)),
    VectorRule(Rule::Float, 4, Quaternion, Set(Vector4)),
    VectorRule(Rule::Float, 4, Color, Set(Vector4)),
    {.compare = Set(String), .elements = Set(String)},
    {.compare = Set(Curve), .elements = Set(Curve)},
    {.compare = Set(UserData), .elements = Set(UserData)},
    {.compare = Set(ScriptRef), .elements = Set(ScriptRef)},
    {.compare = Set(Object), .elements = Set(Object)},
    {.compare = Set(DelegateV)},
};

// A single kind has an odd value and its list the next even one: 3 and 4 both give row 1.
const Rule& Of(const Variable& variable) { return table[(static_cast<int>(variable.Kind()) - 1) / 2]; }
// Null counts as an unfit operand, so a successful test also proves that the pointer can be used.
bool Has(Kinds kinds, const Variable* variable) { return variable && (kinds & Set(variable->Kind())); }

// The limit on a variable's Size, so that a loop that keeps growing a string or list cannot exhaust the memory.
constexpr size_t MaxSize = 1 << 20;

// Returns the number of list elements plus the number of characters that the variable holds.
size_t Size(const Variable& variable) {
    auto length = [](const Text& text) { return text ? text->size() : 0; };
    if (auto* text = VariableAs<VariableString>(&variable)) return length(text->mValue);

    size_t size = variable.GetList().count;
    if (auto* texts = VariableAs<VariableStringList>(&variable); texts && texts->mValue) {
        for (const Text& text : *texts->mValue) size += length(text);
        Walk::Spend(texts->mValue->size());
    }
    return size;
}

// Returns false, and ends the walk, if `target` would exceed the limit.
bool CanGrow(const Variable& target, size_t size) {
    // A size of exactly 1048576 still passes.
    if (size > MaxSize) Walk::Abort(target, "would become too long");
    return size <= MaxSize;
}

// A view of the scalar components of a value, or of all elements of a list.
struct Numbers {
    Rule::Number type;
    // The view points into the variable's own storage, so it must be created after the list has
    // changed its length.
    char* first;
    // A list of three Vector3 has a count of 9; a kind without numbers has 0, so loops over it do
    // nothing.
    size_t count;

    explicit Numbers(const Variable& variable) : Numbers(Of(variable), variable.Values()) {}
    Numbers(const Rule& rule, Variable::Elements values)
        : type(rule.number), first(values.first), count(values.count * rule.components) {
        Walk::Spend(count);
    }

    template<class T> T& At(size_t i) const { return reinterpret_cast<T*>(first)[i]; }

    // W is float or int64_t.
    template<class W> W Get(size_t i) const {
        switch (type) {
        case Rule::Byte: return At<uint8_t>(i);
        case Rule::Int: return static_cast<W>(At<int32_t>(i));
        case Rule::Long: return static_cast<W>(At<int64_t>(i));
        default:
            if constexpr (std::is_same_v<W, float>) return At<float>(i);
            else return ToInteger<int32_t>(At<float>(i));
        }
    }
    // Integers keep only their low bits: 300 stored in a Byte becomes 44. A float bound for an Int
    // or Byte is made an int32_t first and then cut the same way.
    template<class W> void Set(size_t i, W value) const {
        if (type == Rule::Float) At<float>(i) = static_cast<float>(value);
        else if constexpr (std::is_same_v<W, float>) {
            if (type == Rule::Long) At<int64_t>(i) = ToInteger<int64_t>(value);
            else Set<int64_t>(i, ToInteger<int32_t>(value));
        } else if (type == Rule::Long) At<int64_t>(i) = value;
        else if (type == Rule::Int) At<int32_t>(i) = static_cast<int32_t>(value);
        else At<uint8_t>(i) = static_cast<uint8_t>(value);
    }
    // Reading integers as int64_t keeps the digits of a Long that a float would lose. `other` must
    // have at least `count` components.
    void Take(const Numbers& other) const {
        for (size_t i = 0; i < count; ++i)
            if (other.type == Rule::Float) Set(i, other.Get<float>(i));
            else Set(i, other.Get<int64_t>(i));
    }
    // Tests the stored type, because 0.5 read as an integer would pass for zero.
    bool IsZero(size_t i) const { return type == Rule::Float ? At<float>(i) == 0 : Get<int64_t>(i) == 0; }
};

// Calls `work` with a float or an int64_t, to select the type that the operation computes in.
template<class Work> void ComputeIn(bool isFloat, Work work) {
    if (isFloat) work(float());
    else work(int64_t());
}

// Returns the variable that receives the result, or null if that variable is constant.
Variable* Target(Variable& self, Variable* refTo, Kinds results) {
    // A null or unsuitable `refTo` means that the variable itself is changed. A constant `refTo`
    // of a suitable kind gives null instead, and a constant variable can still be computed into
    // another one.
    Variable* target = Has(results, refTo) ? refTo : &self;
    return target->IsFlag(EFlag::Const) ? nullptr : target;
}
// The result of a Long operation can also be stored in an Int.
Kinds ResultsOf(const Variable& self) { return self.Kind() == Long ? Set(Int, Long) : Set(self.Kind()); }

enum class Arithmetic { Add, Subtract, Multiply, Divide };

float Calculate(Arithmetic operation, float a, float b) {
    switch (operation) {
    case Arithmetic::Add: return a + b;
    case Arithmetic::Subtract: return a - b;
    case Arithmetic::Multiply: return a * b;
    default: return a / b;
    }
}

int64_t Calculate(Arithmetic operation, int64_t a, int64_t b) {
    switch (operation) {
    // Plain signed arithmetic would be undefined on overflow, also for the lowest value divided by
    // -1.
    case Arithmetic::Add: return WrapAdd(a, b);
    case Arithmetic::Subtract: return WrapSub(a, b);
    case Arithmetic::Multiply: return WrapMul(a, b);
    default: return b ? WrapDiv(a, b) : 0; // a non-zero float divisor may truncate to 0
    }
}

void Calculate(Arithmetic operation, Variable& self, const Variable* oth, Variable* refTo) {
    const Rule& rule = Of(self);
    if (self.IsList() || !rule.minMax) return self.Complain("is of a kind that cannot be calculated with");
    bool isScalar = Has(rule.scalars, oth), isDivision = operation == Arithmetic::Divide;
    // Component-wise division wants the very same kind: a Quaternion can be added to a Vector4 but
    // cannot divide it.
    if (!isScalar && !Has(isDivision ? Set(self.Kind()) : rule.same, oth)) return;
    // Without this test, Target would pass over a constant `refTo` of a third kind, such as Float,
    // and the Long itself would change.
    if (self.Kind() == Long && operation != Arithmetic::Add && refTo && refTo->IsFlag(EFlag::Const)) return;

    Variable* target = Target(self, refTo, ResultsOf(self));
    if (!target) return;

    Numbers a(self), b(*oth), to(*target);
    // An integer vector computes in integers even with a Float scalar: (4, 6) times 2.5 gives (8,
    // 12).
    ComputeIn(rule.number == Rule::Float, [&](auto real) {
        using W = decltype(real);
        for (size_t i = 0; i < a.count; ++i) {
            // (6, 8) divided by (2, 0) writes 3 and leaves the target's second component as it
            // was; divided by the number 0 it is written as (6, 8).
            size_t j = isScalar ? 0 : i;
            if (!isDivision || !b.IsZero(j)) to.Set(i, Calculate(operation, a.Get<W>(i), b.Get<W>(j)));
            else if (isScalar) to.Set(i, a.Get<W>(i));
        }
    });
}

// The number is the right-hand operand: `vector` becomes `vector / scalar`, so VarDev divides its
// argument by the variable, the reverse of DevTo.
void ApplyScalar(Arithmetic operation, const Variable& scalar, Variable& vector) {
    if (!Has(Integers | Real, &scalar) || vector.IsList()) return;
    Numbers value(scalar), components(vector);
    if (operation == Arithmetic::Divide && value.IsZero(0)) return;

    for (size_t i = 0; i < components.count; ++i) {
        if (components.type == Rule::Float) {
            components.Set(i, Calculate(operation, components.Get<float>(i), value.Get<float>(0)));
        } else {
            // Only the low 32 bits of a Long count: 4294967298 acts as 2, and 4294967296 becomes
            // 0, which Calculate answers with 0 when dividing.
            int64_t lowBits = static_cast<int32_t>(value.Get<int64_t>(0));
            components.Set(i, Calculate(operation, components.Get<int64_t>(i), lowBits));
        }
    }
}

void Choose(Variable& self, const Variable* oth, Variable* refTo, bool isMin) {
    const Rule& rule = Of(self);
    if (self.IsList() || !Has(rule.minMax, oth)) return;
    // Other kinds write into themselves if `refTo` does not fit; a Long then does nothing.
    if (self.Kind() == Long && refTo && !Has(ResultsOf(self), refTo)) return;
    Variable* target = Target(self, refTo, ResultsOf(self));
    if (!target) return;

    Numbers a(self), b(*oth), to(*target);
    ComputeIn(rule.number >= Rule::Long, [&](auto real) {
        using W = decltype(real);
        for (size_t i = 0; i < a.count; ++i) {
            W own = a.Get<W>(i), other = b.Get<W>(i);
            to.Set(i, (isMin ? other < own : other > own) ? other : own);
        }
    });
}

// Returns the list that receives the results: `refTo` or the list itself. Null if it is constant or of another length.
Variable* TargetList(Variable& self, Variable* refTo) {
    Variable* target = Target(self, refTo, Set(self.Kind()));
    // Lists are not resized here: three elements do not go into a list of four.
    if (target && target->GetList().count != self.GetList().count) return nullptr;
    return target;
}

// Distance up to which two floats count as equal, per component: 1.0 equals 1.005.
constexpr float Tolerance = 0.01f;

// Compares component i of two single values or lists.
int CompareNumbers(const Variable& self, const Numbers& a, const Numbers& b, size_t i) {
    if (a.type == Rule::Float) {
        float own = a.Get<float>(i), other = b.Get<float>(i), distance = std::abs(own - other);
        // Of the float kinds, only a single Float reports an order; a NaN gives 1.
        if (self.Kind() == Float) return distance <= Tolerance ? 0 : own < other ? -1 : 1;
        // NaN counts as a difference only in colours.
        return self.Kind() == Color ? !(distance <= Tolerance) : distance > Tolerance;
    }

    int64_t own = a.Get<int64_t>(i), other = b.Get<int64_t>(i);
    // Any non-zero number equals true, so a true Bool and an Int of 5 match.
    if (self.Kind() == Bool) return (own != 0) != (other != 0);
    bool isOrdered = self.Kind() == ByteList || (!self.IsList() && Of(self).components == 1);
    // 7 against 10 gives -3; kinds without an order give 0 or 1.
    return isOrdered ? static_cast<int32_t>(WrapSub(own, other)) : own != other;
}

// Lerp on a curve evaluates it at `time`; on a curve list it evaluates each curve.
void Evaluate(const Variable& self, const Variable* oth, float time, Variable* refTo) {
    if (!refTo || refTo->IsFlag(EFlag::Const)) return;
    if (auto* curve = VariableAs<VariableCurve>(&self); curve && VariableAs<VariableCurve>(oth)) {
        auto* result = VariableAs<VariableFloat>(refTo);
        if (result && curve->mValue) result->mValue = curve->mValue->Evaluate(time);
    } else if (auto* curves = VariableAs<VariableCurveList>(&self)) {
        auto* results = VariableAs<VariableFloatList>(refTo);
        if (!results || self.isNull() || results->isNull() || self.Values().count != refTo->Values().count) return;
        for (size_t i = 0; i < results->mValue->size(); ++i)
            if (const AT::Curve& one = (*curves->mValue)[i]) (*results->mValue)[i] = one->Evaluate(time);
    }
}

}
}

void Variable::Copy(const BaseNode& pOther, bool bIncludeID) {
    BaseNode::Copy(pOther, bIncludeID);
    // The exact type must match, or the cast below would be invalid. A node of another type passes
    // on only its base part.
    if (typeid(pOther) != typeid(*this)) return;

    auto& same = static_cast<const Variable&>(pOther);
    CopyValues(same);
    bindVarGuid = same.bindVarGuid;
    pBindVariable = same.pBindVariable;
}

void Variable::Init(AgentTree& tree) {
    // Only the first Init takes the default, so a later one keeps the current value and just
    // renews the binding.
    if (!std::exchange(m_bInited, true)) TakeDefault();
    if (bindVarGuid && bindVarGuid != GUID) pBindVariable = tree.FindVariable(bindVarGuid, kind);
}

void Variable::Reset() {
    // A locked variable keeps its value and ignores its binding here. Otherwise DoFill comes last,
    // so a bound value replaces the default.
    if (IsFlag(EFlag::Locked)) return;
    TakeDefault();
    DoFill();
}

void Variable::DoFill() {
    if (Variable* source = pBindVariable.Get()) TakeValue(*source);
}

int Variable::GetClassHashCode() const {
    auto* number = VariableAs<VariableInt>(this);
    return number ? number->mValue : 0;
}

void Variable::SetClassHashCode(int hashCode) {
    if (auto* number = VariableAs<VariableInt>(this)) number->mValue = hashCode;
}

void Variable::EqualTo(const Variable* oth) {
    if (!oth || IsFlag(EFlag::Const)) return;
    // With equal kinds the object types must match too. The one conversion is from Byte or Int to
    // Long; a Long is not narrowed into an Int.
    if (oth->kind == kind && oth->ObjectType() == ObjectType()) TakeValue(*oth);
    else if (kind == EVariableType::Long && rules::Has(rules::SmallIntegers, oth))
        rules::Numbers(*this).Take(rules::Numbers(*oth));
}

int Variable::CompareTo(const Variable* oth) const {
    const rules::Rule& rule = rules::Of(*this);
    // 1 stands for "cannot be compared" as well as for "different". A list takes only its own
    // kind, and two lists that do not exist are unequal.
    if (!rules::Has(IsList() ? rules::Set(kind) : rule.compare, oth)) return 1;
    if (IsList() && (isNull() || oth->isNull() || Values().count != oth->Values().count)) return 1;
    if (rule.number == rules::Rule::None) return CompareValue(*oth);

    rules::Numbers own(*this), other(*oth);
    for (size_t i = 0; i < own.count; ++i)
        if (int difference = rules::CompareNumbers(*this, own, other, i)) return difference;
    return 0;
}

void Variable::AddTo(const Variable* oth, Variable* refTo) {
    if (kind != EVariableType::String) return rules::Calculate(rules::Arithmetic::Add, *this, oth, refTo);
    auto* other = VariableAs<VariableString>(oth);
    Variable* target = rules::Target(*this, refTo, rules::Set(kind));
    if (!other || !target) return;

    // The length is checked before the text is built. The sum is complete before it is stored, so
    // the target may be either operand.
    size_t size = rules::Size(*this) + rules::Size(*other);
    if (!rules::CanGrow(*target, size)) return;
    Walk::Spend(size);
    static_cast<VariableString*>(target)->mValue =
        static_cast<VariableString*>(this)->mValue.value_or("") + other->mValue.value_or("");
}

void Variable::SubTo(const Variable* oth, Variable* refTo) {
    rules::Calculate(rules::Arithmetic::Subtract, *this, oth, refTo);
}

void Variable::MulTo(const Variable* oth, Variable* refTo) {
    rules::Calculate(rules::Arithmetic::Multiply, *this, oth, refTo);
}

void Variable::DevTo(const Variable* oth, Variable* refTo) {
    rules::Calculate(rules::Arithmetic::Divide, *this, oth, refTo);
}

void Variable::VarAdd(Variable& refP) const { rules::ApplyScalar(rules::Arithmetic::Add, *this, refP); }
void Variable::VarSub(Variable& refP) const { rules::ApplyScalar(rules::Arithmetic::Subtract, *this, refP); }
void Variable::VarMul(Variable& refP) const { rules::ApplyScalar(rules::Arithmetic::Multiply, *this, refP); }
void Variable::VarDev(Variable& refP) const { rules::ApplyScalar(rules::Arithmetic::Divide, *this, refP); }

void Variable::Min(const Variable* oth, Variable* refTo) { rules::Choose(*this, oth, refTo, true); }
void Variable::Max(const Variable* oth, Variable* refTo) { rules::Choose(*this, oth, refTo, false); }

void Variable::Reverse() {
    const rules::Rule& rule = rules::Of(*this);
    if (rule.number == rules::Rule::None || IsFlag(EFlag::Const)) return;
    if (IsList() && isNull()) return Complain("has no list to reverse");

    rules::Numbers numbers(*this);
    // A list kind minus true gives its element kind, so a list is reversed by the rule for its
    // elements.
    auto kind = static_cast<EVariableType>(static_cast<int>(this->kind) - IsList());
    if (kind == EVariableType::Quaternion) {
        // Four floats form one rotation, so it is changed as a whole, by 180 degrees on each Euler
        // angle.
        for (size_t i = 0; i < numbers.count / 4; ++i) {
            auto& rotation = numbers.At<Quaternion>(i);
            rotation = Quaternion::Euler(rotation.EulerAngles() + Vector3{180, 180, 180});
        }
        return;
    }

    // Byte 10 becomes 245 and a colour component of 0.25 becomes 0.75, alpha included. The lowest
    // Int wraps back to itself.
    for (size_t i = 0; i < numbers.count; ++i)
        if (kind == EVariableType::Bool) numbers.At<uint8_t>(i) ^= 1;
        else if (kind == EVariableType::Byte) numbers.At<uint8_t>(i) ^= 255;
        else if (kind == EVariableType::Color) numbers.At<float>(i) = 1 - numbers.At<float>(i);
        else if (rule.number == rules::Rule::Float) numbers.At<float>(i) = -numbers.At<float>(i);
        else numbers.Set(i, WrapSub(int64_t(0), numbers.Get<int64_t>(i)));
}

void Variable::Clamp(const Variable* left, const Variable* right, Variable* refTo) {
    const rules::Rule& rule = rules::Of(*this);
    // A list of scalars is clamped by two scalars, and a list of vectors by two lists.
    rules::Kinds bounds = rule.bounds;
    if (bounds && IsList()) bounds = rules::Set(rule.components == 1 ? GetListElementType() : kind);
    if (!rules::Has(bounds, left) || !right || right->kind != left->kind) return;
    if (IsList() && isNull()) return Complain("has no list to clamp");

    Variable* target =
        IsList() ? rules::TargetList(*this, refTo) : rules::Target(*this, refTo, rules::ResultsOf(*this));
    if (!target) return;

    rules::Numbers value(*this), low(*left), high(*right), to(*target);
    bool isOneForAll = !left->IsList() && rules::Of(*left).components == 1;
    // Longer bounds are accepted and their surplus ignored; shorter ones would be read past their
    // end.
    if (!isOneForAll && (low.count < value.count || high.count < value.count))
        return Complain("has more elements than the bounds it is clamped to");

    // Float bounds force float computation even for an integer vector: a component of 5 clamped to
    // 2.5 is stored as 2.
    rules::ComputeIn(rule.number >= rules::Rule::Long || low.type == rules::Rule::Float, [&](auto real) {
        using W = decltype(real);
        for (size_t i = 0; i < value.count; ++i) {
            size_t j = isOneForAll ? 0 : i;
            W own = value.Get<W>(i), least = low.Get<W>(j), most = high.Get<W>(j);
            // The lower bound is tested first: with reversed bounds 5 and 2, a 3 becomes 5 and a 6
            // becomes 2.
            to.Set(i, own < least ? least : own > most ? most : own);
        }
    });
}

void Variable::Lerp(const Variable* oth, float fValue, Variable* refTo) {
    const rules::Rule& rule = rules::Of(*this);
    if (rule.number == rules::Rule::None) return rules::Evaluate(*this, oth, fValue, refTo);
    if (!rule.lerp || !rules::Has(IsList() ? rules::Set(kind) : rule.lerp, oth)) return;

    Variable* target;
    if (IsList()) {
        if (isNull() || oth->isNull()) return Complain("has no list to interpolate");
        if (Values().count != oth->Values().count) return;
        // Target would fall back to this list for a `refTo` of another kind, so such an output is
        // turned away first, as is a constant one.
        if (refTo && refTo->IsFlag(EFlag::Const)) return;
        if (refTo && refTo->kind != kind) return Complain("cannot be interpolated into another kind of variable");
        target = rules::TargetList(*this, refTo);
    } else {
        // A Long can also write to a Float, which keeps the fraction: from 1 towards 2 by 0.5
        // gives 1.5.
        rules::Kinds alsoReal = kind == EVariableType::Long ? rules::Set(EVariableType::Float) : 0;
        target = rules::Target(*this, refTo, rules::ResultsOf(*this) | alsoReal);
    }
    if (!target) return;

    rules::Numbers from(*this), towards(*oth), to(*target);
    if (kind == EVariableType::Quaternion || kind == EVariableType::QuaternionList) {
        // Rotations are blended as a whole, and `fValue` is passed on unclamped, while the loop
        // below treats 1.5 as 1.
        for (size_t i = 0; i < from.count / 4; ++i)
            to.At<Quaternion>(i) = engine::Lerp(from.At<Quaternion>(i), towards.At<Quaternion>(i), fValue);
        return;
    }
    for (size_t i = 0; i < from.count; ++i)
        to.Set(i, engine::Lerp(from.Get<float>(i), towards.Get<float>(i), Clamp01(fValue)));
}

void Variable::Slerp(const Variable* oth, float fValue, Variable* refTo) {
    auto* from = VariableAs<VariableQuaternion>(this);
    auto* towards = VariableAs<VariableQuaternion>(oth);
    if (!from || !towards) return;
    if (Variable* target = rules::Target(*this, refTo, rules::Set(kind)))
        static_cast<VariableQuaternion*>(target)->mValue = engine::Slerp(from->mValue, towards->mValue, fValue);
}

EVariableType Variable::GetListElementType() const {
    return IsList() ? static_cast<EVariableType>(static_cast<int>(kind) - 1) : EVariableType::Null;
}

void Variable::AddToList(const Variable* item) {
    if (!IsList() || IsFlag(EFlag::Const) || !rules::Has(rules::Of(*this).elements, item)) return;
    if (item->ObjectType() != ObjectType()) return;
    if (isNull()) return Complain("has no list to add to");
    if (!rules::CanGrow(*this, rules::Size(*this) + rules::Size(*item) + 1)) return;

    if (item->kind == GetListElementType()) return AppendElement(item);
    // An item of another accepted kind, such as a Byte for an Int list, is converted: a new
    // element is added and its components are then overwritten.
    AppendElement(nullptr);
    // Fetched after the append, since growth can move the elements.
    Elements elements = Values();
    rules::Numbers(rules::Of(*this), {elements[elements.count - 1], 1, elements.size}).Take(rules::Numbers(*item));
}

void Variable::GetListItem(int index, Variable* refTo) const {
    if (!IsList() || index < 0 || !rules::Has(rules::Of(*this).elements, refTo)) return;
    if (refTo->ObjectType() != ObjectType()) return;
    if (isNull()) return Complain("has no list to read from");

    Elements elements = Values();
    if (static_cast<size_t>(index) >= elements.count) return;
    if (refTo->kind == GetListElementType()) return ReadElement(index, *refTo);
    rules::Numbers(*refTo).Take(rules::Numbers(rules::Of(*this), {elements[index], 1, elements.size}));
}

int Variable::IndexofList(const Variable* item) const {
    // Unlike AddToList, the search converts nothing: a Byte is not found in an Int list.
    bool isElement = IsList() && item && item->kind == GetListElementType();
    if (!isElement || isNull()) return -1;

    Walk::Spend(Values().count);
    return FindElement(*item);
}

void Variable::RemoveListAt(int index) {
    if (!IsList() || IsFlag(EFlag::Const) || index < 0) return;
    if (static_cast<size_t>(index) >= Values().count) return;

    // Removing index 1 of 5 elements costs 4.
    Walk::Spend(Values().count - index);
    RemoveElement(index);
}

void Variable::Combine(const Variable* first, const Variable* second, bool isUnion) {
    if (!IsList() || IsFlag(EFlag::Const) || !first || !second) return;
    if (first->kind != kind || second->kind != kind || first->isNull() || second->isNull()) return;

    size_t size = rules::Size(*first) + rules::Size(*second);
    if (isUnion && !rules::CanGrow(*this, size)) return;
    // For number lists of 100 and 50 elements, a union costs 150 and a cull 5000.
    Walk::Spend(isUnion ? size : first->Values().count * second->Values().count);
    CombineLists(*first, *second, isUnion);
}

}
