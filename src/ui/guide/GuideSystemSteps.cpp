// How the guide system walks the nodes of the running group, by time and by the player's input.
#include "engine/base/Scoped.h"
#include "ui/guide/GuideSystem.h"

#include <algorithm>

namespace morvane::Guide {

static void Track(TrackedNodes& path, BaseNode* node) {
    // A second visit keeps the first place: A, B, A stays A, B. If both have an argument,
    // GetDummyArgv still prefers that of B.
    if (std::ranges::find(path, node) == path.end()) path.push_back(node);
}

// ---- Callbacks

void GuideSystem::RaiseEvents(BaseNode::EventList events) {
    for (const UserData& event : std::vector(events.begin(), events.end())) // a forced Init rebuilds the list
        m_vCallbacks.FirstTrue(&IGuideSystemCallback::OnTriggerGuideEvent, event, UserData());
}

void GuideSystem::Begin(BaseNode& node) {
    // Taken before the events, because one of them may already move the guide on. OnGuideNode is
    // then not sent for the old node.
    const Epoch::Mark step = m_Step.Now();
    RaiseEvents(node.GetBeginEvents());
    m_vCallbacks.Each([&](IGuideSystemCallback& callback) {
        if (step) callback.OnGuideNode(node);
    });
}

void GuideSystem::CarryOut(ExcudeNode& node) {
    RaiseEvents(node.GetBeginEvents());
    m_vCallbacks.Each([&](IGuideSystemCallback& callback) { callback.OnGuideNode(node); });
    RaiseEvents(node.GetEndEvents());
}

// ---- Finding nodes

// Execution nodes marked bFireCheck run at once, as long as an operation or another execution node follows.
SeqNode* GuideSystem::CheckStart(BaseNode* node, TrackedNodes& path) {
    for (int passed = 0; passed < MaxChain; ++passed) {
        SeqNode* next = CheckNext(node, path);
        auto* execution = dynamic_cast<ExcudeNode*>(next);
        if (!execution) return next;

        Track(path, execution);
        const bool isMoreToDecide = !execution->vOps.empty() || dynamic_cast<ExcudeNode*>(execution->pNext);
        if (!execution->bFireCheck || !isMoreToDecide) return execution;

        // CheckNext carries the node out again when the search passes it. If a trigger leads to
        // execution node E and E to execution node F, and only E is marked, E runs here and F
        // becomes the start.
        CarryOut(*execution);
        node = execution;
    }
    return nullptr;
}

// Passes `node` and returns what follows it. An operation that is reached from another one passes its target too.
SeqNode* GuideSystem::CheckNext(BaseNode* node, TrackedNodes& path) {
    for (int passed = 0; node && passed < MaxChain; ++passed) {
        Track(path, node);

        auto* sequence = dynamic_cast<SeqNode*>(node);
        if (!sequence) {
            const auto* operation = dynamic_cast<GuideOperate*>(node);
            node = operation && operation->Operate(path) ? operation->pNext : nullptr;
            continue;
        }

        if (auto* execution = dynamic_cast<ExcudeNode*>(sequence)) {
            const Epoch::Mark step = m_Step.Now();
            CarryOut(*execution);
            if (!step && &path == &m_vTracking) return nullptr; // the group has gone on, or the path is another's
        }
        if (sequence->vOps.empty()) return sequence->pNext;

        // The first branch that passes wins, and later ones are not asked. If none passes, there
        // is no next node, and GotoNode ends the group.
        const auto taken = std::ranges::find_if(sequence->vOps, [&](auto* branch) { return branch->Operate(path); });
        node = taken == sequence->vOps.end() ? nullptr : (*taken)->pNext;
        // If the branch leads to step T, T is returned. If it leads to a second operation that
        // leads to T, the loop passes T as well and returns what follows it.
        if (!dynamic_cast<GuideOperate*>(node)) return dynamic_cast<SeqNode*>(node);
    }
    return nullptr;
}

// ---- Going on

Epoch::Mark GuideSystem::SetDoingNod(SeqNode& node) {
    const Epoch::Mark step = m_Step.Next();
    m_pDoingNode = &node;
    Track(m_vTracking, &node);
    m_fDeltaDelta = node.GetDeltaTime();
    m_fDeltaSign = node.GetDeltaSignTime();
    m_fAutoNextDelta = node.GetAutoNextTime();
    // Raised last, because a listener may already move the guide on and must find the new node
    // fully set up. The returned mark tells the caller whether that has happened.
    if (node.IsOption()) OnGuideNoForce.Raise();
    return step;
}

void GuideSystem::BeginIfDue() {
    if (IsBegun()) Begin(*m_pDoingNode);
}

void GuideSystem::GotoNode(BaseNode* pGo, bool bCallAutoNext) {
    // While a group ends, callbacks cannot move it on.
    if (m_bEnding) return;

    const Epoch::Mark step = m_Step.Now();
    SeqNode* next = Leave(pGo, bCallAutoNext);
    if (!step) return;

    if (next) {
        if (SetDoingNod(*next)) BeginIfDue();
    } else {
        Trace("当前引导节点没有满足触发条件,或者没有下一个节点,,开始结束当前引导:",
            m_pDoingNode ? m_pDoingNode->guideGroupGUID() : 0);
        OverGuide(true);
    }
}

// Ends the current node, and returns the one that follows it or `pGo`.
SeqNode* GuideSystem::Leave(BaseNode* pGo, bool bCallAutoNext) {
    const Epoch::Mark step = m_Step.Now();
    // Input caused by the callbacks below must not complete the same step a second time.
    const Scoped leaving(m_pLeavingNode, m_pDoingNode);
    SeqNode* current = m_pDoingNode;
    Hold(pGo);

    if (current) {
        if (bCallAutoNext || current->IsAutoNext() || current->GetAutoNextTime() > 0)
            m_vCallbacks.Each([&](IGuideSystemCallback& callback) { callback.OnNodeAutoNext(*current); });
        RaiseEvents(current->GetEndEvents());
    }
    // pGo is passed, not entered: the node behind it becomes the current one.
    return step ? CheckNext(pGo ? pGo : current, m_vTracking) : nullptr;
}

void GuideSystem::Update(float fFrame) {
    // A search in progress also counts as busy, since its trigger and path are raw pointers into
    // the held groups.
    if (!bDoing() && !m_pDoingNode && !m_pStartingTrigger) m_vHeld.clear();
    if (!m_bEnableSystem || !bDoing()) return;

    const Epoch::Mark step = m_Step.Now();
    if (m_fDeltaDelta > 0) {
        // With a delay of 0.5 and frames of 0.25, the node begins in the second frame. That frame
        // then counts in full against the timers below.
        m_fDeltaDelta -= fFrame;
        if (m_fDeltaDelta > 0) return;
        BeginIfDue();
        if (!step) return;
    }
    if (m_fDeltaSign > 0) m_fDeltaSign = std::max(m_fDeltaSign - fFrame, 0.0f);

    if (m_pDoingNode->GetAutoNextTime() > 0) {
        m_fAutoNextDelta -= fFrame;
        if (m_fAutoNextDelta > 0) return;
        RunAutoChain();
        if (step) DoNext();
    } else if (m_pDoingNode->IsAutoNext()) DoNext();
    else UpdateWaitingStep();
}

void GuideSystem::RunAutoChain() {
    const Epoch::Mark step = m_Step.Now();
    ExcudeNode* node = m_pDoingNode->GetAutoExcudeNode();
    for (int passed = 0; node && passed < MaxChain; ++passed) {
        CarryOut(*node);
        // CheckNext adds these nodes to the path, so they can affect which argument is compared
        // later. The first node of another kind ends the chain and is not entered, so Update still
        // goes on from the current node.
        node = step ? dynamic_cast<ExcudeNode*>(CheckNext(node, m_vTracking)) : nullptr;
    }
}

// If the step completes itself, its successor is already asked whether it may stay.
void GuideSystem::UpdateWaitingStep() {
    // If the run is over, m_pDoingNode may be null, so this mark must be tested before the node is
    // used again.
    const Epoch::Mark run = m_Run.Now();
    if (m_pDoingNode->IsAutoSignCheck()) CompleteIfSigned();
    if (!run || !m_pDoingNode->IsSuccessedListenerBreak()) return;

    const Epoch::Mark step = m_Step.Now();
    SeqNode& node = *m_pDoingNode;
    bool mayStay = true;
    m_vCallbacks.Each(
        [&](IGuideSystemCallback& callback) { mayStay = mayStay && callback.OnGuideSuccssedListener(node); });
    if (mayStay || !step) return;

    const auto* waiting = dynamic_cast<StepNode*>(&node);
    BaseNode* target = waiting ? waiting->pSuccessedListenerBreakNode : nullptr;
    // With a break target, the step is reported as left without an input, and the guide goes on
    // behind that target. Without one, it goes on as after a completed step.
    GotoNode(target, target != nullptr);
}

// ---- Input

// Asks whether the recorded input completes the current node, and goes on if so.
bool GuideSystem::CompleteIfSigned() {
    // An input that comes too early stays in m_CallbackParam, so a step with IsAutoSignCheck can
    // still be completed by it later.
    if (m_fDeltaSign > 0) return false;

    const Epoch::Mark step = m_Step.Now();
    SeqNode& node = *m_pDoingNode;
    auto giveBack = [this](CallbackParam* copy) { m_ParamCopies.Return(*copy); };
    const std::unique_ptr<CallbackParam, decltype(giveBack)> input(&m_ParamCopies.Take(), giveBack);
    *input = m_CallbackParam; // a callback may cause another input

    bool isSigned = false;
    m_vCallbacks.Each(
        [&](IGuideSystemCallback& callback) { isSigned = isSigned || callback.OnGuideSign(node, *input); });
    // If a callback has moved the guide on itself, another DoNext would skip the new node.
    if (isSigned && step) DoNext();
    return isSigned;
}

void GuideSystem::OnUIWidgetTrigger(
    int widgetGuid, int listIndex, EUIWidgetTriggerType type, std::span<const UserData> argvs) {
    if (!TakesInput()) return;

    // One record serves all kinds of input, so the leftovers of the last one must go first.
    m_CallbackParam.Clear();
    m_CallbackParam.Argvs.assign(argvs.begin(), argvs.end());
    m_CallbackParam.widgetGuid = widgetGuid;
    m_CallbackParam.listIndex = listIndex;
    m_CallbackParam.triggerType = type;

    const SeqNode* asked = m_pDoingNode;
    // A click that does not complete an optional step ends its group, also during the sign delay.
    // The comparison spares a different node that a callback has made current meanwhile.
    if (!CompleteIfSigned() && type == EUIWidgetTriggerType::Click && m_pDoingNode == asked) OverOptionState();
}

void GuideSystem::OnCustomCallback(int customType, int userData, std::span<const UserData> argvs) {
    if (!TakesInput()) return;

    m_CallbackParam.Clear();
    m_CallbackParam.Argvs.assign(argvs.begin(), argvs.end());
    m_CallbackParam.customType = customType;
    m_CallbackParam.userData = userData;
    CompleteIfSigned();
}

void GuideSystem::OnTouchBegin(int touchId, const Vector2& position, const Vector2& deltaPosition) {
    if (!TakesInput()) return;

    // The newest touch takes over: if touch 1 begins after touch 0, the moves and the end of touch
    // 0 are ignored.
    m_nTouchID = touchId;
    ExamineTouch(ETouchType::Begin, touchId, position, deltaPosition);
}

void GuideSystem::OnTouchMove(int touchId, const Vector2& position, const Vector2& deltaPosition) {
    if (TakesInput() && touchId == m_nTouchID) ExamineTouch(ETouchType::Move, touchId, position, deltaPosition);
}

void GuideSystem::OnTouchEnd(int touchId, const Vector2& position, const Vector2& deltaPosition) {
    if (!TakesInput() || touchId != m_nTouchID) return;

    ExamineTouch(ETouchType::End, touchId, position, deltaPosition);
    m_nTouchID = NoTouch;
}

void GuideSystem::ExamineTouch(ETouchType type, int touchId, const Vector2& position, const Vector2& deltaPosition) {
    if (!bDoing()) return;

    m_CallbackParam.Clear();
    m_CallbackParam.touchType = type;
    m_CallbackParam.touchId = touchId;
    m_CallbackParam.mousePos = position;
    m_CallbackParam.deltaMose = deltaPosition;
    CompleteIfSigned();
}

}
