/*
 * Manages what reference variables hold: scene objects, scripts, user data, delegates and lists of
 * objects. Destroy leaves a constant's value alone, and a single variable destroys its object only
 * if it is marked for auto-destroy. A delegate works with the last task given to SetTreeTask:
 * DoCall hands its data to callback nodes and starts its actions there, until Forget drops the
 * task and the parameters.
 */
#include "agenttree/AgentTreeTask.h"
#include "agenttree/Variables.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Destroy.h"

namespace morvane::AT {

// Seconds until an owned object is destroyed; other code may still be using it.
static constexpr double DestroyDelay = 0.1;

int Compare(const Curve& a, const Curve& b) {
    // The size test keeps std::equal from reading past the end of `b`. The result is 0 or 1 and
    // gives no order; a missing curve differs even from another missing one.
    if (!a || !b || a->keys.size() > b->keys.size()) return 1;
    return std::equal(a->keys.begin(), a->keys.end(), b->keys.begin()) ? 0 : 1;
}

// Empties the variable first, so that code called from Destroy does not see the dying object.
static void DestroyData(UserData& data) {
    if (IUserData* object = std::exchange(data, {}).GetObject()) object->Destroy();
}

static SceneObject* InstanceOf(const VariableObject& variable) {
    return variable.type == EObjType::Instance ? variable.ToObject<SceneObject>() : nullptr;
}

Animator* VariableObject::pAnimator() {
    // The lookup is repeated only when the held object changes or Reset clears m_pChecked, so an
    // Animator added to the same object later goes unnoticed until then.
    if (m_pChecked != mValue) {
        SceneObject* object = InstanceOf(*this);
        m_pAnimator = object ? object->Get<Animator>() : nullptr;
        m_pChecked = mValue;
    }
    return m_pAnimator.Get();
}

Renderer* VariableObject::render() const {
    SceneObject* object = InstanceOf(*this);
    return object ? object->Get<Renderer>() : nullptr;
}

Transform* VariableObject::pTransform() const {
    SceneObject* object = InstanceOf(*this);
    return object ? &object->GetTransform() : nullptr;
}

void VariableObject::Destroy() {
    if (IsFlag(EFlag::Const) || type == EObjType::Instance) return;
    if (IsFlag(EFlag::AutoDestroy)) DestroyLater(mValue.Get(), DestroyDelay);
    mValue = nullptr;
}

// Reference variables return to their default even when locked or bound, so no object survives from an earlier run.
void VariableObject::Reset() {
    Base::Reset();
    if (IsFlag(EFlag::Const)) return;
    TakeDefault();
    m_pChecked = nullptr;
}

void VariableScriptRef::Destroy() {
    if (IsFlag(EFlag::Const) || !IsFlag(EFlag::AutoDestroy)) return;
    hashCode = 0;
    DestroyNow(std::exchange(mValue, nullptr).Get());
}

void VariableUser::Destroy() {
    if (!IsFlag(EFlag::Const) && bAutoDestroy) DestroyData(mValue);
}

// Shared by the two kinds that hold user data.
template<class V> static void ResetData(V& variable) {
    // Kept because the steps below can replace it. The base call is qualified, as
    // `variable.Reset()` would come back here without end. Held data equal to the default is
    // spared, since the variable holds it again.
    UserData held = variable.mValue;
    variable.Variable::Reset();
    if (variable.IsFlag(EFlag::Const)) return;

    variable.mValue = variable.mValueDef;
    if (variable.bAutoDestroy && !(held == variable.mValueDef)) DestroyData(held);
}

void VariableUser::Reset() { ResetData(*this); }

// Output port 0 gets the delegate's own data and ports 2 to 5 the four parameters; any other
// index, 1 included, gives empty data.
UserData VariableDelegate::GetData(int index) const {
    switch (index) {
    case 0: return mValue;
    case 2: return param1;
    case 3: return param2;
    case 4: return param3;
    case 5: return param4;
    default: return {};
    }
}

void VariableDelegate::SetTreeTask(AgentTreeTask* pTreeTask) { m_pTreeTask = pTreeTask; }

void VariableDelegate::DoCall() {
    AgentTreeTask* task = m_pTreeTask.Get();
    if (!task) return;

    for (int guid : Actions) {
        ExcudeNode* node = task->GetExcudeNode(guid);
        if (!node) continue;
        if (node->GetExcudeHash() == static_cast<int>(EActionType::DelegateCallback))
            for (size_t i = 0; i < node->outArgvs.size(); ++i)
                if (auto* output = node->outArgvs[i].GetVariable<VariableUser>(task))
                    output->mValue = GetData(static_cast<int>(i));
        // The outputs are filled first, so that the started node finds the data of this call.
        task->StartAction(*node);
    }
}

void VariableDelegate::Forget() {
    m_pTreeTask = nullptr;
    param1 = param2 = param3 = param4 = {};
}

void VariableDelegate::Destroy() {
    Forget();
    if (!IsFlag(EFlag::Const) && bAutoDestroy) DestroyData(mValue);
}

void VariableDelegate::Reset() {
    Forget();
    ResetData(*this);
}

template<class V> static void DestroyElements(V& variable) {
    if (variable.IsFlag(EFlag::Const) || !variable.mValue || variable.mValue->empty()) return;
    // Takes the elements out first, which leaves an existing but empty list for code that runs
    // during the destruction.
    auto elements = std::exchange(*variable.mValue, {});
    for (auto& element : elements)
        if constexpr (std::is_same_v<V, VariableUserList>) DestroyData(element);
        else DestroyLater(element.Get(), DestroyDelay);
}

void VariableObjectList::Destroy() { DestroyElements(*this); }
template<class Single> void HashedListVariable<Single>::Destroy() { DestroyElements(*this); }
template class HashedListVariable<VariableScriptRef>;
template class HashedListVariable<VariableUser>;

}
