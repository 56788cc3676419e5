#pragma once

#include "actionevent/BaseEventParameter.h"
#include "core/UserData.h"
#include "engine/base/Pool.h"
#include "framework/instance/AInstanceAble.h"

namespace morvane {

class InstanceOperiaon;

// The run-time side of one event of an action state: the shared record, plus the instance, sound and binding of this
// run. The caller that fires it requests its instance:
//
//     if (InstanceOperiaon* request = FileSystemUtil::SpawnInstance(particle.partile, true)) {
//         request->OnSign = {event, &ActionEvent::OnSign};
//         request->OnCallback = {event, &ActionEvent::OnSpawnObject};
//         request->SetUserData(0, actor);
//         event->SetInstanceOperiaon(request);
//     }
class ActionEvent : public Object, public IInstanceAbleCallback {
    TYPE(ActionEvent, Object)

    Ref<BaseEventParameter> m_pCore;
    bool m_bTriggered = false;   // in this pass of its state
    bool m_bActing = false;      // it has fired, and its stop has not been reported yet
    int m_nTriggerCnt = 0;       // firings since its state was started
    bool m_bFiredByStop = false; // the stop of its state has fired it
    Ref<AInstanceAble> pObject;
    uint32_t sound = 0; // the id of its sound effect; 0 for none
    bool sound3D = false;
    bool bStoped = false;
    bool bSkip = false;           // the agent has handled this firing itself
    bool bSpawnTransform = false; // the spawned instance still has to be placed
    bool m_bFreezed = false;
    int m_nRenderLayer = -1; // -1 is no layer

    ActionEvent() = default;
    explicit ActionEvent(BaseEventParameter* parameter) : m_pCore(parameter) {}
    ~ActionEvent() override { Clear(); }

    void Clear(); // back to unfired, keeping the record; releases its instance, sound and binding
    void Reset(BaseEventParameter* parameter);
    void Recyle() { Reset(nullptr); }

    // Data that a handler leaves for the event's end. A bound object is destroyed then, if it is still alive.
    void SetRuntimeBind(UserData bind, bool bDestroyOld);
    const UserData& GetRuntimeBind() const { return m_pRuntimeBind; }
    bool HasCatchData() const { return pObject || sound || m_pRuntimeBind; }

    void SetInstanceOperiaon(InstanceOperiaon* pCb); // the pending request; the previous one is cancelled
    void OnSign(InstanceOperiaon& pCb);
    void OnSpawnObject(InstanceOperiaon& pCb);
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

    float GetTriggerTime() const { return m_pCore ? m_pCore->triggetTime : 0; }
    EEventType GetEventType() const { return m_pCore ? m_pCore->GetEventType() : EEventType::Count; }
    bool IsBit(EEventBit bit) const { return m_pCore && m_pCore->IsEventBit(bit); }

    void OnFreezed(bool bFreezed);
    void SetRenderLayer(int layer) { m_nRenderLayer = layer; }

    int CompareTo(int userType, const ActionEvent& other) const; // by time

private:
    UserData m_pRuntimeBind;
    Ref<InstanceOperiaon> m_pInstanceOperiaon;
};

// Action events kept for reuse.
class ActionEventPool {
public:
    ActionEvent* MallocActionEvent() { return &m_vEventPool.Take(); }
    void FreeActionEvent(ActionEvent* event);

private:
    Pool<ActionEvent> m_vEventPool{256};
};

}
