#pragma once

#include "agenttree/Variable.h"
#include "core/UserData.h"
#include "engine/animation/Animator.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/math/Matrix.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace engine {
class Renderer;
}

// The 35 variable types. This file defines what they hold; their operations are implemented once, in Variable.cpp.
//
//     VariableFloat speed = 2.5f;
//     if (auto* target = VariableAs<VariableObject>(variable)) Attack(target->ToObject<SceneObject>());
namespace morvane::AT {

class AgentTreeTask;

// Lists and curves are shared between variables, not copied. For these three types, null differs from empty.
template<class T> using List = std::shared_ptr<std::vector<T>>;
using Curve = std::shared_ptr<const AnimationCurve>;
using Text = std::optional<std::string>;

// The equality used to search lists. A destroyed engine object equals null.
template<class T> bool Equals(const T& a, const T& b) { return a == b; }
template<class T> bool Equals(const Ref<T>& a, const Ref<T>& b) { return a.Get() == b.Get(); }
inline bool Equals(const Curve& a, const Curve& b) { return a == b || (a && b && *a == *b); }

// The result of CompareTo for values that are not numbers.
template<class T> int Compare(const T& a, const T& b) { return Equals(a, b) ? 0 : 1; }
inline int Compare(const Text& a, const Text& b) { return a && b ? a->compare(*b) : 1; }
int Compare(const Curve& a, const Curve& b); // 0 if the keys of b start with those of a

template<class T> bool IsMissing(const T&) { return false; }
template<class T> bool IsMissing(const std::shared_ptr<T>& shared) { return !shared; }
template<class T> bool IsMissing(const Ref<T>& object) { return !object; }
inline bool IsMissing(const UserData& data) { return !data; }
inline bool IsMissing(const Text& text) { return !text || text->empty(); }

template<class T> class AbsVariable : public Variable {
public:
    using Base = Variable;
    using Value = T;

    T mValueDef{}; // as authored
    T mValue{};

    bool isNull() const override { return IsMissing(mValue); }
    Elements Values() const override {
        return {reinterpret_cast<char*>(const_cast<T*>(&mValue)), 1, static_cast<uint32_t>(sizeof(T))};
    }

    template<class Table> void ListFields(Table& table) {
        if constexpr (!std::is_same_v<T, UserData> && !std::is_same_v<T, List<UserData>>) // user data is not serialized
            table.Add("mValueDef", mValueDef);
    }

protected:
    using Variable::Variable;
    static const AbsVariable& Cast(const Variable& same) { return static_cast<const AbsVariable&>(same); }

    void TakeDefault() override { mValue = mValueDef; }
    void TakeValue(const Variable& same) override { mValue = Cast(same).mValue; }
    void CopyValues(const Variable& same) override {
        mValue = Cast(same).mValue;
        mValueDef = Cast(same).mValueDef;
    }
    int CompareValue(const Variable& same) const override { return Compare(mValue, Cast(same).mValue); }
};

template<EVariableType TypeCode, class T> class ValueVariable : public AbsVariable<T> {
public:
    using Base = AbsVariable<T>;
    static constexpr EVariableType Code = TypeCode;

    ValueVariable(T value = {}) : Base(TypeCode) { this->mValue = std::move(value); }
};

template<class T> using ListOf = List<std::conditional_t<std::is_same_v<T, bool>, uint8_t, T>>;

// A list whose elements are values of the variable type `Single`.
template<class Single> class ListVariable : public AbsVariable<ListOf<typename Single::Value>> {
public:
    using Base = AbsVariable<ListOf<typename Single::Value>>;
    using Elements = Variable::Elements;
    static constexpr EVariableType Code = static_cast<EVariableType>(static_cast<int>(Single::Code) + 1);

    ListVariable(typename Base::Value list = nullptr) : Base(Code) { this->mValue = std::move(list); }

    Elements Values() const override {
        if (!this->mValue) return {};
        auto& list = *this->mValue;
        return {reinterpret_cast<char*>(list.data()), list.size(), static_cast<uint32_t>(sizeof(list[0]))};
    }

protected:
    static const auto& ValueOf(const Variable& single) { return static_cast<const Single&>(single).mValue; }

    void CopyValues(const Variable& same) override {
        Base::CopyValues(same);
        if (auto& list = this->mValue; list && !list->empty()) list = std::make_shared<std::vector<Element>>(*list);
    }
    int CompareValue(const Variable& same) const override {
        auto &own = *this->mValue, &other = *Base::Cast(same).mValue;
        for (size_t i = 0; i < own.size(); ++i) // in both directions, as curves compare by prefix
            if (Compare(own[i], other[i]) != 0 || Compare(other[i], own[i]) != 0) return 1;
        return 0;
    }
    void AppendElement(const Variable* single) override {
        this->mValue->push_back(single ? ValueOf(*single) : Element());
    }
    void ReadElement(size_t index, Variable& single) const override {
        static_cast<Single&>(single).mValue = (*this->mValue)[index];
    }
    int FindElement(const Variable& single) const override { return Find(*this->mValue, ValueOf(single)); }
    void RemoveElement(size_t index) override { this->mValue->erase(this->mValue->begin() + index); }
    void CombineLists(const Variable& first, const Variable& second, bool isUnion) override {
        auto result = &first == this ? this->mValue : std::make_shared<std::vector<Element>>(*Base::Cast(first).mValue);
        auto other = Base::Cast(second).mValue; // may be the same list
        size_t count = other->size();

        if (isUnion) {
            result->reserve(result->size() + count);
            for (size_t i = 0; i < count; ++i) result->push_back((*other)[i]);
        } else if (result == other) {
            result->clear();
        } else {
            for (const Element& element : *other)
                if (int index = Find(*result, element); index >= 0) result->erase(result->begin() + index);
        }
        this->mValue = result;
    }

private:
    using Element = typename Base::Value::element_type::value_type;
    static int Find(const std::vector<Element>& list, const Element& wanted) {
        auto found = std::find_if(list.begin(), list.end(), [&](auto& element) { return Equals(element, wanted); });
        return found == list.end() ? -1 : static_cast<int>(found - list.begin());
    }
};

using VariableBool = ValueVariable<EVariableType::Bool, bool>;
using VariableByte = ValueVariable<EVariableType::Byte, uint8_t>;
using VariableInt = ValueVariable<EVariableType::Int, int32_t>; // also holds class hashes
using VariableLong = ValueVariable<EVariableType::Long, int64_t>;
using VariableFloat = ValueVariable<EVariableType::Float, float>;
using VariableVector2 = ValueVariable<EVariableType::Vector2, Vector2>;
using VariableVector2Int = ValueVariable<EVariableType::Vector2Int, Vector2Int>;
using VariableVector3 = ValueVariable<EVariableType::Vector3, Vector3>;
using VariableVector3Int = ValueVariable<EVariableType::Vector3Int, Vector3Int>;
using VariableVector4 = ValueVariable<EVariableType::Vector4, Vector4>;
using VariableQuaternion = ValueVariable<EVariableType::Quaternion, Quaternion>;
using VariableColor = ValueVariable<EVariableType::Color, Color>;
using VariableString = ValueVariable<EVariableType::String, Text>;
using VariableCurve = ValueVariable<EVariableType::Curve, Curve>;

using VariableBoolList = ListVariable<VariableBool>;
using VariableByteList = ListVariable<VariableByte>;
using VariableIntList = ListVariable<VariableInt>;
using VariableLongList = ListVariable<VariableLong>;
using VariableFloatList = ListVariable<VariableFloat>;
using VariableVector2List = ListVariable<VariableVector2>;
using VariableVector2IntList = ListVariable<VariableVector2Int>;
using VariableVector3List = ListVariable<VariableVector3>;
using VariableVector3IntList = ListVariable<VariableVector3Int>;
using VariableVector4List = ListVariable<VariableVector4>;
using VariableQuaternionList = ListVariable<VariableQuaternion>;
using VariableColorList = ListVariable<VariableColor>;
using VariableStringList = ListVariable<VariableString>;
using VariableCurveList = ListVariable<VariableCurve>;

// Any engine object. A scene object (type Instance) is never destroyed by the variable.
class VariableObject : public ValueVariable<EVariableType::Object, Ref<EngineObject>> {
public:
    using Base = ValueVariable<EVariableType::Object, Ref<EngineObject>>;
    EObjType type = EObjType::Object;
    FIELDS(type)

    using Base::Base;
    template<class T> T* ToObject() const { return As<T>(mValue); }
    // Components of an Instance. The animator is cached until a Reset or until the object changes.
    Animator* pAnimator();
    Renderer* render() const;
    Transform* pTransform() const;

    void Destroy() override;
    void Reset() override;

protected:
    EObjType ObjectType() const override { return type; }

private:
    Ref<EngineObject> m_pChecked; // the object that m_pAnimator was looked up for
    Ref<Animator> m_pAnimator;
};

class VariableScriptRef : public ValueVariable<EVariableType::ScriptRef, Ref<Component>> {
public:
    using Base = ValueVariable<EVariableType::ScriptRef, Ref<Component>>;
    int hashCode = 0; // of the component's class
    FIELDS(hashCode)

    using Base::Base;
    template<class T> T* ToObject() const { return As<T>(mValue); }

    int GetClassHashCode() const override { return hashCode; }
    void SetClassHashCode(int hashCode) override { this->hashCode = hashCode; }
    void Destroy() override;
};

// An object or record of the game.
class VariableUser : public ValueVariable<EVariableType::UserData, UserData> {
public:
    using Base = ValueVariable<EVariableType::UserData, UserData>;
    int hashCode = 0;          // of the data's class
    bool bAutoDestroy = false; // owns the data
    FIELDS(hashCode, bAutoDestroy)

    using Base::Base;
    int GetClassHashCode() const override { return hashCode; }
    void SetClassHashCode(int hashCode) override { this->hashCode = hashCode; }
    void Destroy() override;
    void Reset() override;
};

// A callback into a task. A script module keeps the variable, fills in the value and parameters, and calls DoCall. Each
// action that is a DelegateCallback node then receives the value in output port 0 and the parameters in ports 2 to 5.
class VariableDelegate : public ValueVariable<EVariableType::DelegateV, UserData> {
public:
    using Base = ValueVariable<EVariableType::DelegateV, UserData>;
    std::vector<int> Actions;  // GUIDs of the nodes to start
    bool bAutoDestroy = false; // owns the value, not the parameters
    FIELDS(Actions, bAutoDestroy)
    UserData param1, param2, param3, param4;

    using Base::Base;
    void SetTreeTask(AgentTreeTask* pTreeTask); // called by the port that resolves to this variable
    UserData GetData(int index) const;
    void DoCall(); // does nothing once the task has been reset

    void Destroy() override;
    void Reset() override;

private:
    void Forget();
    Ref<AgentTreeTask> m_pTreeTask;
};

// Object lists own their elements: Destroy destroys them all and empties the list.
class VariableObjectList : public ListVariable<VariableObject> {
public:
    using Base = ListVariable<VariableObject>;
    EObjType type = EObjType::Object;
    FIELDS(type)

    using Base::Base;
    void Destroy() override;

protected:
    EObjType ObjectType() const override { return type; }
};

template<class Single> class HashedListVariable : public ListVariable<Single> {
public:
    using Base = ListVariable<Single>;
    int hashCode = 0; // of the elements' class
    FIELDS(hashCode)

    using Base::Base;
    int GetClassHashCode() const override { return hashCode; }
    void SetClassHashCode(int hashCode) override { this->hashCode = hashCode; }
    void Destroy() override;

protected:
    void CopyValues(const Variable& same) override {
        Base::CopyValues(same);
        hashCode = same.GetClassHashCode();
    }
};
using VariableScriptRefList = HashedListVariable<VariableScriptRef>;
using VariableUserList = HashedListVariable<VariableUser>;

}
