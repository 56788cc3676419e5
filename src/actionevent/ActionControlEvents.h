/*
 * Plain records for events that switch action states, change how actors move, or scale time and
 * objects. EVENT ties each to its event type and FIELDS names its stored members. The lists of
 * ActionEventCore own such records, and an ActionEvent refers to one while it runs.
 */
#pragma once

#include "actionevent/ActionStatePropertyData.h"
#include "actionevent/BaseEventParameter.h"
#include "core/EActionStateType.h"
#include "world/EActorType.h"

namespace morvane {

// Starts or stops an action state.
struct ActionSwitchEventParameter : BaseEventParameter {
    EVENT(ActionSwitchEventParameter, ActionSwitch)

    enum class EState : int32_t { ForcePlay = 0, Play = 1, Stop = 2 };

    EActionStateType actionType = EActionStateType::Idle;
    EState state = EState::ForcePlay;
    int32_t tag = 0;
    bool applayAll = false; // on all actors of the kind `actorType`
    EActorType actorType = EActorType::Player;
    FIELDS(actionType, state, tag, applayAll, actorType)
};

// Changes how actors move.
struct ActionStatePropertyEventParameter : BaseEventParameter {
    EVENT(ActionStatePropertyEventParameter, ActionStateProperty)

    ActionStatePropertyData property;
    bool bApplayLockTarget = false;
    FIELDS(property, bApplayLockTarget)

    bool Copy(const BaseEventParameter* from) override;
};

struct TimeScaleEventParamenter : BaseEventParameter {
    EVENT(TimeScaleEventParamenter, TimeScale)

    float timeScale = 1;
    float fDuration = 0;
    bool bUsedCurve = false;
    // Starts unset, whereas the curve of ObjScaleEventParameter starts as an empty AnimationCurve,
    // so `bUsedCurve` alone does not guarantee a curve here.
    SharedCurve timeCurve;
    FIELDS(timeScale, fDuration, bUsedCurve, timeCurve)
};

struct ObjScaleEventParameter : BaseEventParameter {
    EVENT(ObjScaleEventParameter, ObjScale)

    SharedCurve curve = std::make_shared<AnimationCurve>();
    bool bKeep = false;
    FIELDS(curve, bKeep)
};

}
