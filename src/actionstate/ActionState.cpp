/*
 * Runs one action state through its life. Begin chooses the animation and duration, asks the
 * callbacks, activates events and properties and makes a first update; ForceUpdate then advances
 * the time, processes the window between the last and the current time, and loops or ends the
 * state. Callbacks may end, restart or free the state at many points, so code that calls out takes
 * a mark of m_Start first and stops once the mark is out of date. A hit-stop holds the time still,
 * and a queue keeps the successors drawn for relays. A core must be set before Begin, which
 * otherwise does nothing.
 */
#include "actionstate/ActionState.h"

#include "actionevent/ActionEvent.h"
#include "engine/base/Assign.h"
#include "framework/module/AFramework.h"

#include <numeric>

namespace morvane {

REGISTER(ActionState)

namespace {
constexpr FFloat MaxAnimationSpeed = 4;
constexpr FFloat ShortestHitStop = 0.01f; // a hit-stop must be longer than this
constexpr int DoCountLimit = 65535;
}

ActionState::~ActionState() {
    for (ActionEvent* event : m_vActionEvents) delete event;
    for (ActionStateProperty* property : m_vActionStateProperty) delete property;
}

// ---- Callbacks. Once one of them has ended or restarted the state, the remaining ones are skipped.

void ActionState::RegisterCB(ActionStateCB* pCallback) {
    if (pCallback) m_vActionStateCB.Add(pCallback);
}

template<auto Method, class... Args> void ActionState::NotifyCallbacks(Args... args) {
    // m_bRunning is compared with its value at the call and not with true, because End notifies
    // after it has cleared the flag.
    auto isCurrent = [this, start = m_Start.Now(), wasRunning = m_bRunning] {
        return start && m_bRunning == wasRunning;
    };
    Notify(isCurrent, [&](ActionStateCB& callback) { (callback.*Method)(this, args...); });
}

// Returns false once a callback does, or has ended or restarted the state. One that fails has no say.
template<auto Method, class... Args> bool ActionState::Ask(Args... args) {
    bool isAccepted = true;
    auto isCurrent = [&, start = m_Start.Now(), wasRunning = m_bRunning] {
        return isAccepted && start && m_bRunning == wasRunning;
    };
    Notify(isCurrent, [&](ActionStateCB& callback) { isAccepted = (callback.*Method)(this, args...); });
    return isCurrent();
}

// ---- Starting

void ActionState::Begin(FFloat fDelta, FFloat fSpeed, FFloat fAnimationBlend, FFloat fAnimationTransOffset,
    bool bClearOnhitActotSet, StateParam* param) {
    if (!m_pCore) return;

    // Stopping events may run code that starts or resets this state. The mark is then out of date,
    // and the newer call must not be overwritten.
    const Epoch::Mark last = m_Start.Now();
    StopActingEvents();
    if (!last) return;

    const Epoch::Mark start = m_Start.Next();
    m_bRunning = true;
    m_bEnding = false;
    m_nStuckLimit = 1;
    m_fDuration = m_pCore->GetDuration();
    m_fOverrideDuration = 0;
    std::ranges::fill(m_SequenceIndexPlayCnts, 0);
    m_fStateDelta = m_fLastStateDelta = m_fRunningTime = fDelta;
    m_fSpeed = fSpeed;
    m_fAnimationBlend = fAnimationBlend;
    m_fAnimationTransOffset = fAnimationTransOffset;
    // An override of the loop count has to be set before Begin; End removes it, so it lasts for
    // one run.
    m_nRemainLoop = m_nOverrideLoop >= 0 ? m_nOverrideLoop : m_pCore->loop;

    EndStuck();
    if (!IsStillRunning(start)) return;

    // This must come before PrepareStart, which raises m_nDoCnt: a CountSwitch state chooses by
    // the count from before this start.
    ExcudeAnimIndex();
    PrepareStart(param);

    bool isAccepted = Ask<&ActionStateCB::BeforeStateBegin>();
    if (!IsStillRunning(start)) return;

    ClearEventTriggerCnts();
    FinishStart(isAccepted, bClearOnhitActotSet);
    if (!IsStillRunning(start)) return;

    // A state without a duration lives for one step.
    ForceUpdate(GetDuration() > 0 ? FFloat::zero : FFloat::FRAMEFPS30);
    // If the step above was the last pass, End has already run. With more passes left it only
    // looped, so the state is switched off here without the end callbacks.
    if (start && GetDuration() <= 0) m_bRunning = false;
}

// Jumps a running state back to its second animation, as if the first had just finished. Works
// only for a Sequence of at least three animations that has already left the first.
void ActionState::ReBeginIndex(FFloat, bool bClearOnhitActotSet, StateParam* param) {
    if (!m_bRunning || m_nAniIndex < 1) return;
    if (m_pCore->GetAnimationCount() < 3 || m_pCore->seqType != EAnimSeqType::Sequence) return;

    const Epoch::Mark start = m_Start.Next();
    m_fRunningTime = 0;
    EndStuck();
    if (!IsStillRunning(start)) return;

    PrepareStart(param);
    m_nAniIndex = 1;
    m_fStateDelta = m_pCore->GetDuration(0);
    // The last time lies one FRAMEFPS30 earlier, so that the next window still contains the moment
    // at which the second animation begins.
    m_fLastStateDelta = m_fStateDelta - FFloat::FRAMEFPS30;

    bool isAccepted = Ask<&ActionStateCB::BeforeStateBegin>();
    if (!IsStillRunning(start)) return;

    FinishStart(isAccepted, bClearOnhitActotSet);
}

void ActionState::PrepareStart(StateParam* param) {
    m_bHitStiff = m_bHitNonStiff = false;
    m_vCurFrameID.clear();
    m_pProperty = nullptr;
    m_pStateParam = param;
    // Counts the starts from 0 to 65534 and then begins again at 0.
    m_nDoCnt = m_nDoCnt >= DoCountLimit - 1 ? 0 : m_nDoCnt + 1;
}

// A refusal doesn't cancel the start: events and properties become active and the state keeps
// running. Only the clearing of the hit actors, AfterStateBegin and the frame update here are left
// out.
void ActionState::FinishStart(bool isAccepted, bool bClearOnhitActotSet) {
    ActiveEvent();
    ActiveProperty();
    if (!isAccepted) return;

    const Epoch::Mark start = m_Start.Now();
    if (bClearOnhitActotSet) m_vOnHitActorLayerMap.Clear();
    NotifyCallbacks<&ActionStateCB::AfterStateBegin>();
    if (start) UpdateActionFrame();
}

// ---- Stepping

void ActionState::ForceUpdate(FFloat fDelta) {
    if (!m_bRunning) return;

    const Epoch::Mark start = m_Start.Now();
    NotifyCallbacks<&ActionStateCB::BeforeStateUpdate>();
    if (!IsStillRunning(start)) return;

    // The step counts as stuck even if the hit-stop runs out within it, so no pass can end in it.
    // The window is still processed.
    const bool wasStuck = IsStuck();
    if (wasStuck) {
        UpdateStuck(fDelta);
    } else {
        const FFloat step = fDelta * GetAnimationSpeed();
        // A free step resets the divisor, so only hit-stops that follow each other without one get
        // shorter.
        m_nStuckLimit = 1;
        m_fRunningTime += step;
        SetDelta(m_fStateDelta + step, false);
        if (IsStillRunning(start)) NotifyCallbacks<&ActionStateCB::AfterStateUpdate>();
    }
    if (!IsStillRunning(start)) return;

    const bool isPassOver = !wasStuck && m_fStateDelta >= GetDuration();
    const bool isCounted = isPassOver && m_pCore->loop != 0; // a loop count of 0 repeats without end
    const bool isLastPass = isCounted && m_nRemainLoop == 1;
    // With a loop count of 3, the first two passes lower the count to 1 and loop, and the third
    // ends. The last pass stops exactly at the duration, while the others keep their overshoot for
    // Loop.
    if (isLastPass) m_fStateDelta = GetDuration();
    else if (isCounted) m_nRemainLoop = static_cast<int16_t>(m_nRemainLoop - 1);

    if (!ProcessWindow()) return;
    m_fLastStateDelta = m_fStateDelta;

    if (!isPassOver || !m_bRunning) return;
    if (isLastPass) End(0);
    else Loop();
}

// Returns false if a callback has restarted or reset the state.
bool ActionState::ProcessWindow() {
    const Epoch::Mark start = m_Start.Now();
    UpdateActionFrame();
    ProcessFrameEvent();
    if (start) ProcessActionStateProperty();
    return static_cast<bool>(start);
}

void ActionState::Loop() {
    const Epoch::Mark start = m_Start.Now();
    m_fRunningTime = m_fLastStateDelta = 0;
    // Carries the overshoot into the new pass: with a duration of 1, a time of 1.02 becomes 0.02,
    // and the window from 0 to 0.02 is processed below.
    m_fStateDelta -= GetDuration();
    NotifyCallbacks<&ActionStateCB::OnLoopState>();
    if (!IsStillRunning(start)) return;

    m_vOnHitActorLayerMap.Clear();
    StopEvent();
    if (!IsStillRunning(start)) return;

    ActiveEvent(); // properties apply once for each start
    ProcessWindow();
}

// ---- Ending

void ActionState::End(float endFadeTime) {
    if (m_bEnding) return;

    const Epoch::Mark start = m_Start.Now();
    // Makes a call of End from one of the callbacks below return at once.
    m_bEnding = true;
    m_bRunning = false;
    m_nOverrideLoop = -1;
    m_fOverrideDuration = m_fRunningTime = 0;

    bool isAccepted = Ask<&ActionStateCB::BeforeStateEnd>(endFadeTime);
    if (isAccepted) NotifyCallbacks<&ActionStateCB::AfterStateEnd>(endFadeTime);
    // A callback has started or reset the state, so the cleanup below would hit the new run.
    if (!start) return;

    // A refused end leaves the effects alone, unless the state has run its course.
    if (isAccepted || m_fLastStateDelta >= GetDuration()) StopEvent();
    if (!start) return;

    m_bEnding = false;
    ClearEventTriggerCnts();
    m_pStateParam = nullptr;
}

void ActionState::ResetRuntime() {
    // Puts all earlier marks out of date, so that methods of this state further up the stack stop.
    m_Start.Next();
    m_bRunning = m_bEnding = false;

    // Clearing an event reaches game code too, which may free this state or start it again.
    {
        // While the count is raised, FreeActionState sets this state aside instead of returning it
        // to the pool in the middle of this method.
        const Scoped notifying(m_nNotifying, m_nNotifying + 1);
        for (size_t i = 0; i < m_vActionEvents.size(); ++i) m_vActionEvents[i]->Clear();
        EndStuck();
    }
    // Comes after the calls into game code, so that values they have changed are reset too.
    static_cast<ActionStateValues&>(*this) = {};

    ClearEventTriggerCnts();
    m_vOnHitActorLayerMap.Clear();
    std::ranges::fill(m_SequenceIndexPlayCnts, 0);
    m_vCurFrameID.clear();
    ClearRelaySucceeds();
}

void ActionState::Reset() {
    ResetRuntime();
    // The callbacks go last, since ResetRuntime may still have to tell them that a hit-stop ended.
    m_vActionStateCB.Clear();
}

void ActionState::Recyle() {
    Reset();
    m_fAnimationBlend = m_fAnimationTransOffset = 0;
    FreeProperties();
    FreeEvents();

    // Whether these exist changes how a state starts, so the next user must not inherit them.
    m_SequenceIndexPlayCnts.clear();
    m_vRelaySucceeds = nullptr;
}

// ---- The core

void ActionState::SetCore(const ActionStateCore* pCore) {
    m_pCore = pCore;
    if (!pCore) m_bRunning = false;
    // The copy made by EditCore is destroyed unless it is the core being set, so references from
    // EditCore don't outlast a change of core.
    if (pCore != m_pOwnCore.get()) m_pOwnCore = nullptr;
    BindFrames(nullptr);
}

ActionStateCore& ActionState::EditCore() {
    // The first edit copies the core, which other states may share, so that changes stay in this
    // state. Later calls return the same copy.
    if (!m_pOwnCore) {
        m_pOwnCore = m_pCore ? std::make_unique<ActionStateCore>(*m_pCore) : std::make_unique<ActionStateCore>();
        m_pCore = m_pOwnCore.get();
    }
    return *m_pOwnCore;
}

bool ActionState::NeedTurningTime() const {
    EActionStateType type = GetActionStateType();
    return type == EActionStateType::Idle || type == EActionStateType::Run || type == EActionStateType::FastRun;
}

// ---- Time

FFloat ActionState::GetClampPlayDelta(int index) const {
    bool isSequence = m_pCore && m_pCore->seqType == EAnimSeqType::Sequence;
    return isSequence ? m_fStateDelta - m_pCore->GetTotalDuration(index) : m_fStateDelta;
}

void ActionState::SetDelta(FFloat fDelta, bool bAutoClamp) {
    // Wraps around instead of stopping at the end: with a duration of 2, a time of 5 becomes 1. A
    // time equal to the duration stays as it is.
    if (bAutoClamp && GetDuration() > 0 && fDelta > GetDuration()) fDelta %= GetDuration();

    const Epoch::Mark start = m_Start.Now();
    // A new index notifies callbacks. If one restarts the state, the time of the new run must
    // stand.
    UpdateSequenceIndex(fDelta);
    if (start) m_fStateDelta = fDelta;
}

void ActionState::SetNormalDelta(FFloat fNormal) {
    FFloat progress = std::clamp(fNormal, FFloat::zero, FFloat::one);

    const Epoch::Mark start = m_Start.Now();
    UpdateSequenceIndex(progress * GetDuration());
    if (!start) return;

    if (m_pCore && m_pCore->seqType == EAnimSeqType::Sequence)
        progress += std::clamp(m_nAniIndex, 0, m_pCore->GetAnimationCount());
    m_fStateDelta = progress * GetDuration();
}

// Sets both ends of the window and processes it at once. Unlike SetDelta, this doesn't search for
// the animation that belongs to the new time.
void ActionState::ResetDelta(FFloat fDelta, FFloat fLastDelta) {
    m_fStateDelta = m_fRunningTime = fDelta;
    m_fLastStateDelta = fLastDelta;
    if (ProcessWindow()) NotifyCallbacks<&ActionStateCB::OnResetDelta>();
}

// ---- Speed and animation

void ActionState::SetSpeed(FFloat fSpeed) {
    m_fSpeed = fSpeed;
    NotifyCallbacks<&ActionStateCB::OnSetSpeed>();
}

FFloat ActionState::GetSpeedScale(int index) const {
    return m_pCore && m_pCore->scale_animation_speed ? m_pCore->GetSpeedScale(index) : FFloat::one;
}

FFloat ActionState::GetAnimationSpeed() const {
    // Only the upper end is limited: a speed of 3 with a scale of 2 gives 4, not 6.
    return std::min(m_fSpeed * GetSpeedScale(m_nAniIndex), MaxAnimationSpeed);
}

void ActionState::SetIndex(int index) {
    if (!Assign(m_nAniIndex, index)) return;

    // m_fRunningTime counts within one animation, while m_fStateDelta goes on.
    m_fRunningTime = 0;
    NotifyCallbacks<&ActionStateCB::OnIndexState>();
}

// Chooses the first animation sequence of a start, and with it the duration.
void ActionState::ExcudeAnimIndex() {
    const std::vector<AnimationSeq>& sequences = m_pCore->animations;
    const int count = m_pCore->GetAnimationCount();
    m_nAniIndex = 0;
    m_fDuration = m_pCore->GetDuration();
    if (count < 2) return;

    if (m_pCore->seqType == EAnimSeqType::Sequence) {
        m_fDuration = PrepareSequence();
        return;
    }

    // Stays at the end if the weights add up to less than 1 or no externParam matches; the state
    // then plays animation 0.
    auto chosen = sequences.end();
    if (m_pCore->seqType == EAnimSeqType::Random) {
        uint32_t weights = 0; // unsigned, so that it may wrap
        for (const AnimationSeq& sequence : sequences) weights += sequence.externParam;
        if (static_cast<int>(weights) >= 1) {
            int64_t rest = m_pFramework->GetRamdom(0, static_cast<int>(weights));
            chosen = std::ranges::find_if(
                sequences, [&](const AnimationSeq& sequence) { return (rest -= sequence.externParam) <= 0; });
        }
    } else if (m_pCore->seqType == EAnimSeqType::CountSwitch) {
        // externParam numbers the choices from 1: with 3 animations and a count of 4, 4 % 3 + 1
        // looks for the one marked 2.
        chosen = std::ranges::find(sequences, m_nDoCnt % count + 1, &AnimationSeq::externParam);
    }

    if (chosen != sequences.end()) m_nAniIndex = static_cast<int>(chosen - sequences.begin());
    m_fDuration = m_pCore->GetDuration(m_nAniIndex);
}

// Creates the play counts at the first start. Returns the duration that holds until the first update.
FFloat ActionState::PrepareSequence() {
    // Animations with a positive externParam count only at the first start. With durations 1
    // (externParam 1) and 2 (externParam 0), that gives 3 at first and 2 later, until
    // SearchSequence adds them up anew.
    const bool isFirstStart = m_SequenceIndexPlayCnts.empty();
    FFloat duration;
    for (const AnimationSeq& sequence : m_pCore->animations)
        if (isFirstStart || sequence.externParam <= 0) duration += sequence.duration;

    if (m_SequenceIndexPlayCnts.size() != m_pCore->animations.size()) {
        m_SequenceIndexPlayCnts.assign(m_pCore->animations.size(), 0);
        m_SequenceIndexPlayCnts[0] = 1;
    }
    return duration;
}

void ActionState::UpdateSequenceIndex(FFloat fDelta) {
    if (!m_pCore || m_pCore->seqType != EAnimSeqType::Sequence || m_pCore->isNullAnimation()) return;
    if (m_pCore->GetAnimationCount() > 1) return SearchSequence(fDelta);

    m_fDuration = m_pCore->animations[0].duration;
    if (m_fDuration >= fDelta) SetIndex(std::max(m_nAniIndex, 0));
}

// Finds the sequence that plays at a time. One with a positive externParam drops out once it has played more often.
void ActionState::SearchSequence(FFloat fDelta) {
    const std::vector<AnimationSeq>& sequences = m_pCore->animations;
    if (m_SequenceIndexPlayCnts.size() != sequences.size()) m_SequenceIndexPlayCnts.assign(sequences.size(), 0);

    int found = -1;
    m_fDuration = 0;
    for (size_t i = 0; i < sequences.size(); ++i) {
        const int limit = sequences[i].externParam;
        // A dropped animation leaves the total as well, and later ones move forward: with
        // durations 1, 2 and 1 and the second dropped, a time of 1.5 finds the third and the
        // duration is 2.
        if (limit >= 1 && m_SequenceIndexPlayCnts[i] > limit) continue;

        m_fDuration += sequences[i].duration;
        if (found < 0 && m_fDuration >= fDelta) found = static_cast<int>(i);
    }
    if (found < 0 || found == m_nAniIndex) return;

    ++m_SequenceIndexPlayCnts[found];
    // The index can only grow here; Begin is what sets it back to 0.
    SetIndex(std::max(found, m_nAniIndex));
}

void ActionState::SetActionValue(int nParamID, float fValue) {
    if (m_pCore && nParamID == m_pCore->GetActionParameterID()) UpdateActionValues(fValue);
}

void ActionState::SetActionValue(std::string_view strParamID, float fValue) {
    if (m_pCore && !strParamID.empty() && strParamID == m_pCore->actionParameter) UpdateActionValues(fValue);
}

void ActionState::UpdateActionValues(float fValue) {
    NotifyCallbacks<&ActionStateCB::OnActionStateParameterValue>(fValue);
}

// ---- Hit-stop

void ActionState::Stuck(FFloat fDuration, int nStuckLimit) {
    if (fDuration <= ShortestHitStop) return;

    const Epoch::Mark start = m_Start.Now();
    if (nStuckLimit >= 1) m_nStuckLimit = nStuckLimit;
    EndStuck();
    if (!start) return;

    // Hit-stops in a row shrink: from a limit of 1, three requests of 0.2 last 0.2, 0.1 and 0.05,
    // as the limit doubles each time. A caller's limit of 1 or more replaces the current one.
    m_fStuckDuration = fDuration / m_nStuckLimit;
    m_nStuckLimit = static_cast<int>(static_cast<uint32_t>(m_nStuckLimit) * 2);
    NotifyCallbacks<&ActionStateCB::OnStuckBegin>();
}

void ActionState::UpdateStuck(FFloat fDelta) {
    // The cap makes the two values exactly equal at the end, which the test below relies on.
    m_fStuckDelta = std::min(m_fStuckDelta + fDelta, m_fStuckDuration);
    if (m_fStuckDelta == m_fStuckDuration) NotifyCallbacks<&ActionStateCB::OnStuckEnd>();
}

void ActionState::EndStuck() {
    const bool wasSet = m_fStuckDuration > 0;
    // Cleared before the callbacks run, so that a new hit-stop begun by one of them is not wiped
    // out.
    m_fStuckDuration = m_fStuckDelta = 0;
    if (wasSet) NotifyCallbacks<&ActionStateCB::OnStuckEnd>();
}

// ---- Relay successors

void ActionState::SetRelaySucceeds(const SucceedAction::Items* vList, bool, int ingoreIndex) {
    if (!vList || vList->empty()) return;
    if (!m_vRelaySucceeds) m_vRelaySucceeds = std::make_shared<RelayQueue::element_type>();

    static std::vector<int> remaining; // its allocation is reused; nothing calls out while it is in use
    remaining.resize(vList->size());
    std::iota(remaining.begin(), remaining.end(), 0);

    while (!remaining.empty()) {
        // Drawing without putting back adds the successors in random order, behind those already
        // queued.
        auto drawn = remaining.begin() + m_pFramework->GetRamdom(0, static_cast<int>(remaining.size()));
        const int index = *drawn;
        remaining.erase(drawn);
        if (index == ingoreIndex) continue;

        const SucceedAction::Item& item = (*vList)[index];
        // A random of 30 drops the item on rolls 0 to 29. With 0 no roll is low enough, and from
        // 100 up there is no roll, so the item stays in both cases.
        const bool isDropped = item.random < 100 && m_pFramework->GetRamdom(0, 100) < item.random;
        if (!isDropped) m_vRelaySucceeds->push_back(item.pState);
    }
}

ActionState* ActionState::PopRelaySucceed() {
    if (!m_vRelaySucceeds || m_vRelaySucceeds->empty()) return nullptr;

    ActionState* next = m_vRelaySucceeds->front();
    m_vRelaySucceeds->pop_front();
    return next;
}

void ActionState::ClearRelaySucceeds() {
    // Empties the queue but keeps the object for the next relay; Recyle lets go of it.
    if (m_vRelaySucceeds) m_vRelaySucceeds->clear();
}

}
