#pragma once

#include "actionstate/ActionStateCB.h"
#include "actionstate/ActionStateCore.h"
#include "actionstate/ActionStateProperty.h"
#include "actionstate/HitMemory.h"
#include "actionstate/StateParam.h"
#include "actionstate/SucceedAction.h"
#include "engine/base/Epoch.h"
#include "engine/base/Event.h"
#include "engine/base/Scoped.h"

#include <deque>

namespace morvane {

class ActionStateGraph;

// The plain values of an ActionState; ResetRuntime restores these defaults. What every update reads comes first.
struct ActionStateValues {
    bool m_bRunning = false;
    bool m_bEnding = false; // End is notifying
    bool m_bMirrorVolume = false;
    bool m_bHitStiff = false, m_bHitNonStiff = false;
    bool m_bRevertComplete = false; // the actor has turned round after this state
    int16_t m_nOverrideLoop = -1, m_nRemainLoop = 0;
    int m_nAniIndex = 0;
    int m_nDoCnt = 0;
    int m_nStuckLimit = 1;
    FFloat m_fStateDelta, m_fLastStateDelta, m_fRunningTime;
    FFloat m_fDuration, m_fOverrideDuration;
    FFloat m_fSpeed = 1;
    FFloat m_fStuckDuration, m_fStuckDelta;
    FFloat m_fTotallCoolDownTime, m_fRemainCoolDownTime;
    ActionStateProperty* m_pProperty = nullptr;
    HeldStateParam m_pStateParam;
};

// One action of one actor at run time: the clock that plays an authored ActionStateCore. It steps through the animation
// sequences, counts loops, pauses for hit-stops, fires the events and properties whose time has come, and reports each
// step to its callbacks. States belong to an ActionStateGraph.
//
//     state->RegisterCB(agent);
//     state->Begin(0, 1, 0, 0, true, skill);
//     state->Update(step);                        // every frame, until !state->IsRunning()
//
// An update covers the window from the previous state time (included) to the new one (excluded). A callback may end,
// restart or free the state; what was under way for the earlier run then stops.
class ActionState : public Object, private ActionStateValues {
    TYPE(ActionState, Object)
public:
    // Shared along a chain of successors, so that an interrupted combo resumes where it stopped.
    using RelayQueue = std::shared_ptr<std::deque<ActionState*>>;

    ActionState() = default;
    ~ActionState() override;

    using ActionStateValues::m_bRevertComplete;

    // ---- Life cycle

    void Begin(FFloat fDelta, FFloat fSpeed, FFloat fAnimationBlend, FFloat fAnimationTransOffset,
        bool bClearOnhitActotSet, StateParam* param);
    // Restarts the middle part of a running begin-loop-end state. `fSpeed` is not applied.
    void ReBeginIndex(FFloat fSpeed, bool bClearOnhitActotSet, StateParam* param);
    void Update(FFloat fFrame) { ForceUpdate(fFrame); }
    void ForceUpdate(FFloat fDelta);
    void End(float endFadeTime); // also notifies when the state is not running

    void ResetRuntime();
    void Reset(); // also drops the callbacks
    void Destroy() override { Reset(); }
    void Recyle(); // also returns the events and properties to the pool

    bool IsRunning() const { return m_bRunning; }
    StateParam* GetStateParam() const { return m_pStateParam.Get(); }

    void RegisterCB(ActionStateCB* pCallback);
    void UnRegisterCB(ActionStateCB* pCallback) { m_vActionStateCB.Remove(pCallback); }

    // ---- The core. It must outlive the state; a graph keeps its data alive.

    void SetCore(const ActionStateCore* pCore);
    const ActionStateCore* GetCore() const { return m_pCore; }
    // For editing tools: replaces the shared core by this state's own copy. Refresh whatever is changed in it.
    ActionStateCore& EditCore();

    EActionStateType GetActionStateType() const { return m_pCore ? m_pCore->type : EActionStateType::None; }
    bool IsActionOverride() const { return m_pCore && m_pCore->bOverride; }
    bool IsDummy() const { return m_pCore && m_pCore->bDummy; }
    bool IsAttack() const {
        const EActionStateType type = GetActionStateType();
        return type == EActionStateType::AttackAir || type == EActionStateType::AttackGround;
    }
    bool IsGroundOnHitType() const {
        const EActionStateType type = GetActionStateType();
        return type == EActionStateType::HurtGroup || type == EActionStateType::BackHurt;
    }
    bool IsAirOnHitType() const {
        const EActionStateType type = GetActionStateType();
        return type >= EActionStateType::Fly01Hurt && type <= EActionStateType::Fly03Hurt;
    }
    bool IsOnHitType() const { return IsGroundOnHitType() || IsAirOnHitType(); }
    bool NeedTurningTime() const;
    bool CanCancle() const { // includes the end of the cancel window, unlike the graph's decision
        if (!m_pCore || !m_pCore->HasCancleWindow()) return true;
        return m_fStateDelta >= m_pCore->cancle_begin && m_fStateDelta <= m_pCore->cancle_end;
    }
    bool IsInvisibleByAction() const {
        return m_pCore && m_fStateDelta >= m_pCore->invisible_begin && m_fStateDelta < m_pCore->invisible_end;
    }

    // ---- Time

    FFloat GetDelta() const { return m_fStateDelta; }
    FFloat GetLastDelta() const { return m_fLastStateDelta; }
    FFloat GetRunningTime() const { return m_fRunningTime; } // in the current pass or sequence
    FFloat GetDuration() const {
        FFloat duration = GetDuration(m_nAniIndex);
        return duration > 0 || !m_pCore ? duration : m_pCore->GetDuration();
    }
    FFloat GetDuration(int /*index*/) const { return m_fOverrideDuration > 0 ? m_fOverrideDuration : m_fDuration; }
    FFloat GetStateProgress() const { return m_fStateDelta / GetDuration(); }
    FFloat GetClampPlayDelta(int index) const; // the time since that sequence began

    void SetDelta(FFloat fDelta, bool bAutoClamp);
    void SetNormalDelta(FFloat fNormal);
    void ResetDelta(FFloat fDelta, FFloat fLastDelta); // fires what lies between the two
    void ClampDeltaToFirstFrameByType(EVolumeType) {}

    // Both last until End. Set the loop count before Begin and the duration after it.
    void SetOverrideLoop(int16_t nLoop) { m_nOverrideLoop = nLoop; }
    void SetOverrideDuration(FFloat fDuration) { m_fOverrideDuration = fDuration; }
    FFloat GetOverrideDuration() const { return m_fOverrideDuration; }
    int16_t GetLoop() const { return m_nRemainLoop; }

    // Stored for the callers; the state does not count them down.
    FFloat GetTotallCoolDownTime() const { return m_fTotallCoolDownTime; }
    void SetTotallCoolDownTime(FFloat fTime) { m_fTotallCoolDownTime = fTime; }
    FFloat GetRemainCoolDownTime() const { return m_fRemainCoolDownTime; }
    void SetRemainCoolDownTime(FFloat fTime) { m_fRemainCoolDownTime = fTime; }

    // ---- Speed and animation

    FFloat GetSpeed() const { return m_fSpeed; }
    void SetSpeed(FFloat fSpeed);
    FFloat GetSpeedScale(int index) const;
    FFloat GetAnimationSpeed() const;

    int GetIndex() const { return m_nAniIndex; }
    void SetIndex(int index);
    const std::string& GetAnimation(int index) const { return m_pCore->GetAnimation(index); }
    int GetAnimationHash(int index) const { return m_pCore->GetAnimationHash(index); }
    uint8_t GetLayer(int index) const { return m_pCore->GetLayer(index); }
    FFloat GetAnimationBlend() const { return m_fAnimationBlend; }
    FFloat GetAnimationTransOffset() const { return m_fAnimationTransOffset; }

    int GetDoCnt() const { return m_nDoCnt; } // how often the state was started
    void ResetDoCnt() { m_nDoCnt = 0; }
    void ReplaceDoCnt(int nDoCnt) { m_nDoCnt = nDoCnt; }

    // Passes the value to the callbacks if the core has that animator parameter.
    void SetActionValue(int nParamID, float fValue);
    void SetActionValue(std::string_view strParamID, float fValue);
    void UpdateActionValues(float fValue);

    // ---- Hit-stop. Each further one before a normal update lasts half as long.

    void Stuck(FFloat fDuration, int nStuckLimit);
    bool IsStuck() const { return m_bRunning && m_fStuckDelta < m_fStuckDuration; }
    FFloat GetStuckDuration() const { return m_fStuckDuration; }
    FFloat GetStuckDelta() const { return m_fStuckDelta; }
    int GetStuckLimit() const { return m_nStuckLimit; }

    // ---- Frames, highest body-part priority first

    void RefreshVolume(const ActionStateGraph* pGraph); // binds them to the graph's state frames
    void UpdateActionFrame();
    void UpdateActionFrameByTime(FFloat fTime);
    void GetCurrentFrameArray(std::vector<const BoundFrame*>& vFrames) const;
    void GetCurrentFrameByTypeArray(EVolumeType eType, std::vector<const BoundFrame*>& vFrames) const;
    const BoundFrame* GetFirstFrame() const { return m_vCurFrameID.empty() ? nullptr : &m_vFrames[m_vCurFrameID[0]]; }
    const BoundFrame* GetFirstFrameByType(EVolumeType eType) const;
    // The same for an attack volume, but null if that frame has hit already and has no `multiple_hit`.
    const BoundFrame* GetHittingFrame(EVolumeType eAttackVolume) const;
    const BoundFrame* FindFrameById(uint32_t nFrameID) const;

    void MirrorVolume(bool bMirror) { m_bMirrorVolume = bMirror; }
    bool IsMirrorVolume() const { return m_bMirrorVolume; }
    // Whether the axis-aligned boxes of two states' first active frames overlap; facing backward mirrors x.
    static bool IsIntersect(const ActionState* pAttacker, EVolumeType eAttacker, Vector3 vAttacker, bool bAttackForward,
        const ActionState* pTarget, EVolumeType eTarget, Vector3 vTarget, bool bTargetForward);

    // ---- Hits

    HitMemory& GetOnHitActorLayerMapArray() { return m_vOnHitActorLayerMap; }
    int GetHitActorCount() const { return m_vOnHitActorLayerMap.Count(); }
    void SetHitStiff() { m_bHitStiff = true; }
    bool IsHitStiff() const { return m_bHitStiff; }
    void SetHitNonStiff() { m_bHitNonStiff = true; }
    bool IsHitNonStiff() const { return m_bHitNonStiff; }

    // ---- Events and properties, in the order of their trigger times

    void RefreshEvent(const std::vector<BaseEventParameter*>* vExternEvents);
    void ActiveEvent(); // re-arms them
    void ProcessFrameEvent();
    void StopEvent();
    bool CanEventTrigger(const ActionEvent* pEvent) const;
    void AddEventTriggerCnt(ActionEvent* pEvent);
    bool HasEvent(EEventType eType) const;
    const std::vector<ActionEvent*>& GetActiveEvents() const { return m_vActionEvents; }
    void CollectPreload(std::vector<std::string>& vList, std::set<std::string>& vAssets) const;

    void RebuildActionStatePropertyMap();
    void ActiveProperty(); // re-arms them
    void ProcessActionStateProperty();
    void SetActionStateProperty(ActionStateProperty* pProperty, AWorldNode* pTrigger);
    ActionStateProperty* GetActionStateProperty() const { return m_pProperty; } // the one applied last
    ActionStateProperty* FindActionStateProperty(int dwOnHitPropertyID) const;  // ids count from 1

    // Fires all events and properties at once, without running the state.
    void TriggerEventAndActionProperty(bool bReset, StateParam* param);

    // ---- Relay successors

    // Appends the items in random order, whatever `bRandom` says.
    void SetRelaySucceeds(const SucceedAction::Items* vList, bool bRandom, int ingoreIndex);
    void SetRelaySucceeds(RelayQueue vQueue) { m_vRelaySucceeds = std::move(vQueue); }
    const RelayQueue& GetRelaySucceeds() const { return m_vRelaySucceeds; } // may be null
    ActionState* PopRelaySucceed();
    void ClearRelaySucceeds();

private:
    friend class ActionNewPool;

    struct Callbacks : Listeners<ActionStateCB> {
        using Listeners::Walk;
    };
    struct FrameWindow {
        FFloat start, end;
        uint32_t types; // a bit for each EVolumeType that the frame has

        bool Has(EVolumeType type) const {
            return type < EVolumeType::Count && types >> static_cast<uint32_t>(type) & 1;
        }
    };

    // Visits each callback. Tests before each whether the notification is still current, since the one before may have
    // ended or restarted the state, and thrown after that.
    template<class IsCurrent, class Visit> void Notify(IsCurrent isCurrent, Visit visit) {
        const Scoped notifying(m_nNotifying, m_nNotifying + 1);
        m_vActionStateCB.Walk([&](const Ref<ActionStateCB>& callback) {
            if (!isCurrent()) return true;
            CallListener(callback, visit);
            return false;
        });
    }
    template<auto Method, class... Args> void NotifyCallbacks(Args... args);
    template<auto Method, class... Args> bool Ask(Args... args);
    void NotifyEvent(void (ActionStateCB::*method)(ActionState*, ActionEvent*), ActionEvent& event);

    bool IsStillRunning(Epoch::Mark start) const { return m_bRunning && start; }
    void PrepareStart(StateParam* param);
    void FinishStart(bool isAccepted, bool bClearOnhitActotSet);
    void EndStuck();
    void ExcudeAnimIndex();
    FFloat PrepareSequence();
    void UpdateSequenceIndex(FFloat fDelta);
    void SearchSequence(FFloat fDelta);
    void UpdateStuck(FFloat fDelta);
    bool ProcessWindow();
    void Loop();

    void BindFrames(const ActionStateGraph* pGraph);
    bool IsInWindow(FFloat time) const { return m_fLastStateDelta <= time && time < m_fStateDelta; }
    bool IsOnCurrentLayer(const ActionEvent& event) const;
    void FireEvent(ActionEvent& event);
    void StopFiredEvent(ActionEvent& event);
    void StopActingEvents();
    void ApplyOnce(ActionStateProperty& property);
    void ClearEventTriggerCnts();
    void FreeEvents();
    void FreeProperties();

    int m_nNotifying = 0; // callbacks now on the stack
    Epoch m_Start;        // ends with every start and reset
    Epoch m_Stop;         // ends whenever the events are stopped
    const ActionStateCore* m_pCore = nullptr;
    Callbacks m_vActionStateCB;
    std::vector<FrameWindow> m_vFrameWindows; // of m_vFrames
    std::vector<FFloat> m_vEventTimes;        // of m_vActionEvents
    std::vector<FFloat> m_vPropertyTimes;     // of m_vActionStateProperty
    std::vector<int> m_vCurFrameID;           // indices into m_vFrames
    std::vector<int> m_SequenceIndexPlayCnts;

    std::vector<BoundFrame> m_vFrames;
    std::vector<ActionEvent*> m_vActionEvents;                // owned
    std::vector<ActionStateProperty*> m_vActionStateProperty; // owned
    HitMemory m_vOnHitActorLayerMap;
    RelayQueue m_vRelaySucceeds;
    FFloat m_fAnimationBlend, m_fAnimationTransOffset;
    std::unique_ptr<ActionStateCore> m_pOwnCore;
    AFramework* m_pFramework = nullptr; // set by its pool
};

}
