#include "framework/instance/FollowedTransform.h"

#include "engine/scene/Transform.h"

namespace morvane {

void FollowedTransform::Set(Transform* transform) {
    if (m_pInstance) m_pInstance->UnRegisterCallback(this);
    m_pInstance = nullptr;
    m_pTransform = transform;

    for (Transform* above = transform; above && !m_pInstance; above = above->Parent())
        m_pInstance = above->Owner().Get<AInstanceAble>();
    if (m_pInstance) m_pInstance->RegisterCallback(this);
}

void FollowedTransform::OnInstanceCallback(AInstanceAble*, EInstanceCallbackType eType) {
    if (IsGone(eType)) Set(nullptr);
}

}
