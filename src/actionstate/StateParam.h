#pragma once

#include "core/Engine.h"
#include "engine/base/Type.h"

#include <utility>
#include <vector>

namespace morvane {

class AWorldNode;

// The nodes that a skill, buff or agent aims at. Entries become null when their node is freed.
using LockTargets = std::vector<Ref<AWorldNode>>;

// The skill or buff on whose behalf an action state runs. States, projectiles and hit records still ask it for its
// damage id and targets after its owner has removed it, so they keep it in a HeldStateParam, and the owner calls Retire
// instead of freeing it.
class StateParam : public Object {
    TYPE(StateParam, Object)
public:
    virtual uint32_t GetDamageID() const = 0;
    // May return null. With `isEmptyReLock`, an empty list is searched again.
    virtual LockTargets* GetLockTargets(AWorldNode* pOwner, bool isEmptyReLock) = 0;
    virtual void AddLockTarget(AWorldNode* pActor, bool bClear) = 0;
    virtual void ClearLockTargets() = 0;

    // The owner is done with it: OnUnused is called now, or when the last holder lets go.
    void Retire();
    bool IsRetired() const { return m_bRetired; }

protected:
    // Clears the record and returns it to its pool.
    virtual void OnUnused() {}

private:
    friend class HeldStateParam;
    void Release();

    int m_nHolders = 0;
    bool m_bRetired = false;
};

// A counted reference that keeps a retired StateParam out of its pool. It reads null if the object is deleted outright.
class HeldStateParam {
public:
    HeldStateParam() = default;
    HeldStateParam(StateParam* param) : m_pParam(param) {
        if (param) ++param->m_nHolders;
    }
    HeldStateParam(const HeldStateParam& other) : HeldStateParam(other.Get()) {}
    HeldStateParam& operator=(HeldStateParam other) {
        std::swap(m_pParam, other.m_pParam);
        return *this;
    }
    ~HeldStateParam() {
        if (StateParam* param = Get()) param->Release();
    }

    StateParam* Get() const { return m_pParam.Get(); }
    StateParam* operator->() const { return m_pParam.operator->(); }
    explicit operator bool() const { return Get() != nullptr; }
    bool operator==(const HeldStateParam&) const = default;

private:
    Ref<StateParam> m_pParam;
};

// A HeldStateParam of a known class.
template<class T> class Held : public HeldStateParam {
public:
    Held(T* param = nullptr) : HeldStateParam(param) {}

    T* Get() const { return static_cast<T*>(HeldStateParam::Get()); }
    T* operator->() const { return static_cast<T*>(HeldStateParam::operator->()); }
    T& operator*() const { return *operator->(); }
};

}
