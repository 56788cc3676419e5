/*
 * Ties the transform to the current use of its pooled instance. If that instance is already
 * recycled, no use is stored and Get returns null from the start.
 */
#include "framework/instance/FollowedTransform.h"

#include "framework/instance/AInstanceAble.h"

namespace morvane {

void FollowedTransform::Set(Transform* transform) {
    const AInstanceAble* instance = transform ? AInstanceAble::PooledInstanceOf(transform->Owner()) : nullptr;
    m_pTransform = transform;
    m_bPooled = instance;
    m_Use = instance && !instance->IsRecyled() ? &instance->CurrentUse() : nullptr;
}

}
