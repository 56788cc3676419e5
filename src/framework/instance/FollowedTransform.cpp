#include "framework/instance/FollowedTransform.h"

#include "framework/instance/InstancePools.h"

namespace morvane {

// While the pool hands an instance out, its hooks already run, though it still counts as recycled.
static bool IsIdle(const AInstanceAble& instance) {
    InstancePools* pools = InstancePools::Current();
    return instance.IsRecyled() && pools && instance.Owner().IsBelow(pools->GetPoolRoot()->Owner());
}

void FollowedTransform::Set(Transform* transform) {
    const AInstanceAble* instance = transform ? AInstanceAble::PooledInstanceOf(transform->Owner()) : nullptr;
    m_pTransform = transform;
    m_bPooled = instance;
    m_Use = instance && !IsIdle(*instance) ? &instance->CurrentUse() : nullptr;
}

}
