#pragma once

#include "core/Engine.h"
#include "engine/scene/Transform.h"

namespace morvane {

// A weak reference to a transform that may belong to a pooled instance, such as a bone. Unlike a Ref, it also reads
// null once that instance has been recycled.
class FollowedTransform {
public:
    FollowedTransform() = default;
    FollowedTransform(Transform* transform) { Set(transform); }

    void Set(Transform* transform);
    Transform* Get() const { return m_bPooled && !m_Use ? nullptr : m_pTransform.Get(); }
    Transform* operator->() const { return Get(); }
    explicit operator bool() const { return Get(); }
    bool IsLost() const { return m_pTransform.Life().slot != 0 && !Get(); } // it was set, and is gone

private:
    Ref<Transform> m_pTransform;
    Ref<const Tracked> m_Use; // see AInstanceAble::CurrentUse
    bool m_bPooled = false;
};

}
