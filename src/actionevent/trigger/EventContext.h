#pragma once

#include "core/FVector.h"
#include "core/UserData.h"
#include "engine/base/Event.h"

namespace engine {
class SceneObject;
class Transform;
}

namespace morvane {

class ActionEvent;
class ActionState;
class Actor;
class AInstanceAble;
class AWorldNode;
class StateParam;
struct BaseEventParameter;

// Spawns the objects of instance events on behalf of their sender, such as a timeline track.
struct IInstanceSpawner {
    virtual void Spawn(const std::string& strFile, bool bAbs, Vector3 offset, Vector3 euler, Transform* parent) = 0;
};

// Who fires action events, from where and against whom. The caller fills it between AEventSystemTrigger::Begin and End;
// the handlers read it.
struct EventContext {
    // Bits of the used-flag mask. Clearing one hides that part of the context from the handler of one record.
    enum EUsedFlag : uint32_t { UseActor = 1, UseInstance = 2, UseAll = 0xFFFFFFFF };
    using OnEventDelegage = Callback<BaseEventParameter& /*param*/, uint32_t& /*useFlag*/>;

    OnEventDelegage OnEventCallback; // called before each handler

    Ref<ActionState> TriggerActorActionState;
    Ref<StateParam> TriggerActorActionStateParam;
    int nTriggerActorID = 0;
    int nAttackGroup = 0;
    uint32_t nAttackGroupFiler = 0xFFFFFFFF; // a bit for each attack group that the event may hit

    FVector3 TriggerEventPos;
    FVector3 TriggerEventRealPos; // where position-based handlers start, before the event offset
    FVector3 TriggerActorDir = FVector3::right;
    bool bUsedEventOffset = true; // false: the positions include the record's offset already
    bool bCalcAxisOffset = false; // turns the record's offset into the axes of TriggerActorDir

    Ref<AInstanceAble> pInstnaceAble; // the instance that fires when no world node does
    Ref<SceneObject> pGameObject;     // the binder of events that a timeline fires
    Ref<IInstanceSpawner> InstanceSpawner;

protected:
    Ref<IUserData> m_ATuserData;
    Ref<Actor> m_pTriggerActor;
    Ref<ActionEvent> m_pActionEvent;
    Ref<AWorldNode> m_pParentNode, m_pTargetNode;

    // These two belong to the record that is being executed.
    FVector3 m_EventOffset;
    uint32_t m_nUsedFlag = UseAll;
};

}
