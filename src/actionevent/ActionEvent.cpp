/*
 * Runs one event of an action state from firing to release. A spawn request first asks OnSign
 * whether its instance is still wanted, then hands it over in OnSpawnObject, and
 * OnInstanceCallback forgets it once it is gone. Clear gives back whatever the run holds, which
 * lets ActionEventPool reuse the object.
 */
#include "actionevent/ActionEvent.h"

#include "actionevent/EffectEvents.h"
#include "config/sound/AudioUtil.h"
#include "core/SortUtility.h"
#include "engine/base/Assign.h"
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

    if (sound) AudioUtil::StopEffect(static_cast<int>(std::exchange(sound, 0)));
    sound3D = false;
    SetInstanceOperiaon(nullptr);
    // The member is emptied before the instance is recycled, so a callback that arrives during the
    // recycling finds nothing to clear.
    if (AInstanceAble* able = std::exchange(pObject, nullptr).Get()) able->RecyleDestroy(2);
    SetRuntimeBind({}, true);

    m_bTriggered = m_bActing = m_bFiredByStop = false;
    m_nTriggerCnt = 0;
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
    if (!Assign(m_bFreezed, bFreezed)) return;

    if (pObject) pObject->OnFreezed(bFreezed);
    if (sound && bFreezed) AudioUtil::PauseEffect(static_cast<int>(sound));
    else if (sound) AudioUtil::ResumeEffect(static_cast<int>(sound));
}

// ---- The instance

void ActionEvent::SetInstanceOperiaon(InstanceOperiaon* pCb) { InstanceOperiaon::Replace(m_pInstanceOperiaon, pCb); }

void ActionEvent::OnSign(InstanceOperiaon& pCb) {
    // An instance of the same file is kept and the new one refused; `bSpawnTransform` is left as
    // it was.
    if (pObject && pObject->AssetFile() == pCb.strFile) return pCb.SetUsed(false);
    bSpawnTransform = false;
    // Loading may outlast the run. An event that was triggered and then stopped refuses the
    // instance, unless the stop itself fired it.
    pCb.SetUsed(m_pCore && (m_bFiredByStop || (m_bTriggered && !bStoped)));
}

void ActionEvent::OnSpawnObject(InstanceOperiaon& pCb) {
    // The request has finished, so it is only forgotten; SetInstanceOperiaon would cancel it.
    m_pInstanceOperiaon = nullptr;
    AInstanceAble* able = pCb.GetAble();
    if (!able) return; // the present instance stays

    if (AInstanceAble* old = std::exchange(pObject, able).Get()) old->RecyleDestroy(2);
    bSpawnTransform = true;
    able->RegisterCallback(this);

    auto* controller = As<AParticleController>(able);
    if (auto* particle = As<ParticleEventParameter>(m_pCore.Get()); particle && controller) {
        if (particle->speed >= 0) controller->SetSpeed(particle->speed);
        // A negative life time becomes 10, while 0 is passed on as 0. A negative speed, by
        // contrast, leaves the controller's own speed.
        controller->SetLifeTime(particle->lifeTime < 0 ? 10 : particle->lifeTime);
    }

    // The event may have been frozen while the instance was loading, when OnFreezed had no object
    // to reach.
    able->OnFreezed(m_bFreezed);
    if (controller) controller->SetOwner(pCb.GetUserData<AWorldNode>(0));
}

void ActionEvent::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    // The comparison keeps a late callback of a replaced instance from dropping its successor.
    if (IsGone(eType) && pObject == pAble) pObject = nullptr;
}

int ActionEvent::CompareTo(int, const ActionEvent& other) const {
    return SortUtility::Order(GetTriggerTime(), other.GetTriggerTime());
}

void ActionEventPool::FreeActionEvent(ActionEvent* event) {
    // An event that is already in the pool is ignored, otherwise two callers could later be given
    // the same one.
    if (!event || m_vEventPool.Has(*event)) return;

    event->Recyle();
    m_vEventPool.Return(*event);
}

}
