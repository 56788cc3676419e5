#pragma once

#include "actionevent/BaseEventParameter.h"
#include "core/UserData.h"
#include "engine/base/Pool.h"
#include "framework/instance/AInstanceAble.h"

namespace morvane {

class InstanceOperiaon;

// One event of one running action state: the record that all share, and what belongs to this run. The instance that it
// shows, like the effect of a particle event, is asked for by whoever fires it:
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
    bool m_bTriggered = false;
    int m_nTriggerCnt = 0;        // firings since its state was started
    bool m_bStopReported = false; // its state has reported the stop of this pass
    Ref<AInstanceAble> pObject;
    uint32_t sound = 0; // the sound effect that it plays
    bool sound3D = false;
    bool bStoped = false;
    bool bSkip = false;           // the actor's agent has dealt with this firing itself
    bool bSpawnTransform = false; // the spawned instance still has to be placed
    bool m_bFreezed = false;
    int m_nRenderLayer = -1; // none

    ActionEvent() = default;
    explicit ActionEvent(BaseEventParameter* parameter) : m_pCore(parameter) {}
    ~ActionEvent() override { Clear(); }

    void Clear(); // unfired again, with the same record; what it shows is given back
    void Reset(BaseEventParameter* parameter);
    void Recyle() { Reset(nullptr); }

    // What a handler leaves for the event's end: an object that is destroyed then, if it still lives, or a record.
    void SetRuntimeBind(UserData bind, bool bDestroyOld);
    const UserData& GetRuntimeBind() const { return m_pRuntimeBind; }
    bool HasCatchData() const { return pObject || sound || m_pRuntimeBind; }

    void SetInstanceOperiaon(InstanceOperiaon* pCb); // what it waits for; the last one is given up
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
