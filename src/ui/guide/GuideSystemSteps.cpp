// How the guide system walks the nodes of the running group, by time and by the player's input.
#include "ui/guide/GuideSystem.h"

#include <algorithm>

namespace morvane::Guide {

static void Track(TrackedNodes& path, BaseNode* node) {
    if (std::ranges::find(path, node) == path.end()) path.push_back(node);
}

// ---- Callbacks

void GuideSystem::RaiseEvents(BaseNode::EventList events) {
    for (const UserData& event : std::vector(events.begin(), events.end())) // a forced Init builds the list anew
        m_vCallbacks.FirstTrue(&IGuideSystemCallback::OnTriggerGuideEvent, event, UserData());
}

void GuideSystem::Begin(BaseNode& node) {
    const uint32_t run = m_nRun;
    RaiseEvents(node.GetBeginEvents());
    if (run == m_nRun) m_vCallbacks.Each([&](IGuideSystemCallback& callback) { callback.OnGuideNode(node); });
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
            const uint32_t run = m_nRun;
            CarryOut(*execution);
            if (run != m_nRun && &path == &m_vTracking) return nullptr; // the path is now another group's
        }
        if (sequence->vOps.empty()) return sequence->pNext;

        const auto taken = std::ranges::find_if(sequence->vOps, [&](auto* branch) { return branch->Operate(path); });
        node = taken == sequence->vOps.end() ? nullptr : (*taken)->pNext;
        if (!dynamic_cast<GuideOperate*>(node)) return dynamic_cast<SeqNode*>(node);
    }
    return nullptr;
}

// ---- Going on

void GuideSystem::SetDoingNod(SeqNode& node) {
    m_pDoingNode = &node;
    Track(m_vTracking, &node);
    m_fDeltaDelta = node.GetDeltaTime();
    m_fDeltaSign = node.GetDeltaSignTime();
    m_fAutoNextDelta = node.GetAutoNextTime();
    if (node.IsOption()) OnGuideNoForce.Raise();
}

void GuideSystem::BeginIfDue() {
    if (TakesInput()) Begin(*m_pDoingNode);
}

void GuideSystem::GotoNode(BaseNode* pGo, bool bCallAutoNext) {
    const uint32_t run = m_nRun;
    TriggerNode* trigger = m_pDoingTriggerNode;
    SeqNode* current = m_pDoingNode;
    Hold(pGo);

    if (current) {
        if (bCallAutoNext || current->IsAutoNext() || current->GetAutoNextTime() > 0)
            m_vCallbacks.Each([&](IGuideSystemCallback& callback) { callback.OnNodeAutoNext(*current); });
        RaiseEvents(current->GetEndEvents());
        if (run != m_nRun) return;
    }

    SeqNode* next = CheckNext(pGo ? pGo : m_pDoingNode, m_vTracking);
    if (!next) {
        Trace("当前引导节点没有满足触发条件,或者没有下一个节点,,开始结束当前引导:",
            current ? current->guideGroupGUID() : 0);
        if (run == m_nRun) OverGuide(true);
        else if (trigger != m_pDoingTriggerNode) OnTriggerNodeEnd(trigger, true);
        return;
    }

    SetDoingNod(*next);
    if (run == m_nRun && m_pDoingNode == next) BeginIfDue();
}

void GuideSystem::Update(float fFrame) {
    if (!bDoing() && !m_pDoingNode && !m_pStartingTrigger) m_vHeld.clear();
    if (!m_bEnableSystem || !bDoing()) return;

    const uint32_t run = m_nRun;
    if (m_fDeltaDelta > 0) {
        m_fDeltaDelta -= fFrame;
        if (m_fDeltaDelta > 0) return;
        BeginIfDue();
        if (run != m_nRun) return;
    }
    if (m_fDeltaSign > 0) m_fDeltaSign = std::max(m_fDeltaSign - fFrame, 0.0f);

    if (m_pDoingNode->GetAutoNextTime() > 0) {
        m_fAutoNextDelta -= fFrame;
        if (m_fAutoNextDelta > 0) return;
        RunAutoChain();
        if (run == m_nRun) DoNext();
    } else if (m_pDoingNode->IsAutoNext()) DoNext();
    else UpdateWaitingStep();
}

void GuideSystem::RunAutoChain() {
    const uint32_t run = m_nRun;
    ExcudeNode* node = m_pDoingNode->GetAutoExcudeNode();
    for (int passed = 0; node && passed < MaxChain; ++passed) {
        CarryOut(*node);
        node = run == m_nRun ? dynamic_cast<ExcudeNode*>(CheckNext(node, m_vTracking)) : nullptr;
    }
}

// If the step completes itself, its successor is already asked whether it may stay.
void GuideSystem::UpdateWaitingStep() {
    const uint32_t run = m_nRun;
    if (m_pDoingNode->IsAutoSignCheck()) CompleteIfSigned();
    if (run != m_nRun || !m_pDoingNode->IsSuccessedListenerBreak()) return;

    SeqNode& node = *m_pDoingNode;
    bool mayStay = true;
    m_vCallbacks.Each(
        [&](IGuideSystemCallback& callback) { mayStay = mayStay && callback.OnGuideSuccssedListener(node); });
    if (mayStay || run != m_nRun) return;

    const auto* step = dynamic_cast<StepNode*>(&node);
    BaseNode* target = step ? step->pSuccessedListenerBreakNode : nullptr;
    GotoNode(target, target != nullptr);
}

// ---- Input

// Asks whether the recorded input completes the current node, and goes on if so.
bool GuideSystem::CompleteIfSigned() {
    if (m_fDeltaSign > 0) return false;

    const uint32_t run = m_nRun;
    SeqNode& node = *m_pDoingNode;
    auto giveBack = [this](CallbackParam* copy) { m_ParamCopies.Return(*copy); };
    const std::unique_ptr<CallbackParam, decltype(giveBack)> input(&m_ParamCopies.Take(), giveBack);
    *input = m_CallbackParam; // a callback may cause another input

    bool isSigned = false;
    m_vCallbacks.Each(
        [&](IGuideSystemCallback& callback) { isSigned = isSigned || callback.OnGuideSign(node, *input); });
    if (isSigned && run == m_nRun) DoNext();
    return isSigned;
}

void GuideSystem::OnUIWidgetTrigger(
    int widgetGuid, int listIndex, EUIWidgetTriggerType type, std::span<const UserData> argvs) {
    if (!TakesInput()) return;

    m_CallbackParam.Clear();
    m_CallbackParam.Argvs.assign(argvs.begin(), argvs.end());
    m_CallbackParam.widgetGuid = widgetGuid;
    m_CallbackParam.listIndex = listIndex;
    m_CallbackParam.triggerType = type;

    const SeqNode* asked = m_pDoingNode;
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
