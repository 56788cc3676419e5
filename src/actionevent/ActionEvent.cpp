#include "actionevent/ActionEvent.h"

#include "actionevent/EffectEvents.h"
#include "core/SortUtility.h"
#include "framework/instance/AParticleController.h"
#include "framework/instance/InstanceOperiaon.h"
#include "world/AWorldNode.h"

#include <utility>

namespace morvane {

REGISTER(ActionEvent)

void ActionEvent::Clear() {
    m_nRenderLayer = -1;
    bStoped = true;
    bSkip = false;
    bSpawnTransform = false;
    sound = 0;
    sound3D = false;
    if (AInstanceAble* able = std::exchange(pObject, nullptr).Get()) able->RecyleDestroy(2);
    SetRuntimeBind({}, true);
    m_bTriggered = false;
    m_bFreezed = false;
}

void ActionEvent::Reset(BaseEventParameter* parameter) {
    Clear();
    m_pCore = parameter;
}

void ActionEvent::SetRuntimeBind(UserData bind, bool bDestroyOld) {
    UserData old = std::exchange(m_pRuntimeBind, std::move(bind));
    if (Object* object = bDestroyOld ? old.GetObject() : nullptr) object->Destroy();
}

void ActionEvent::OnFreezed(bool bFreezed) {
    if (std::exchange(m_bFreezed, bFreezed) != bFreezed && pObject) pObject->OnFreezed(bFreezed);
}

void ActionEvent::OnSign(InstanceOperiaon& request) {
    if (pObject && pObject->AssetFile() == request.strFile) return request.SetUsed(false);
    bSpawnTransform = false;
    request.SetUsed(m_pCore && !bStoped && m_bTriggered);
}

void ActionEvent::OnSpawnObject(InstanceOperiaon& request) {
    if (pObject) pObject->RecyleDestroy(2);
    pObject = request.pPoolAble;
    if (!pObject) return;
    bSpawnTransform = true;
    pObject->RegisterCallback(this);
    auto* particles = As<AParticleController>(pObject);
    if (auto* effect = particles ? As<ParticleEventParameter>(m_pCore) : nullptr) {
        if (effect->speed >= 0) particles->SetSpeed(effect->speed);
        particles->SetLifeTime(effect->lifeTime < 0 ? 10 : effect->lifeTime);
    }
    pObject->OnFreezed(m_bFreezed);
    if (particles) particles->SetOwner(request.GetUserData<AWorldNode>(0));
}

// Another event may have taken it over meanwhile.
void ActionEvent::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    bool isGone = eType == EInstanceCallbackType::Recyled || eType == EInstanceCallbackType::Destroy;
    if (isGone && pAble == pObject.Get()) pObject = nullptr;
}

int ActionEvent::CompareTo(int, const ActionEvent& other) const {
    return SortUtility::Order(GetTriggerTime(), other.GetTriggerTime());
}

void ActionEventPool::FreeActionEvent(ActionEvent* event) {
    if (!event) return;
    event->Recyle();
    m_vEventPool.Return(*event);
}

}
