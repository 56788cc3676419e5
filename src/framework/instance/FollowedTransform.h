#pragma once

#include "framework/instance/AInstanceAble.h"

namespace morvane {

// A weak reference to a transform that may belong to a pooled instance, such as a bone. Unlike a Ref, it also reads
// null once that instance has been recycled.
class FollowedTransform : public Tracked, public IInstanceAbleCallback {
public:
    virtual ~FollowedTransform() = default;

    Transform* Get() const { return m_pTransform.Get(); }
    void Set(Transform* transform);

private:
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

    Ref<Transform> m_pTransform;
    Ref<AInstanceAble> m_pInstance;
};

}
