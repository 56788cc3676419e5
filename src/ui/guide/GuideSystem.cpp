// The guide system's tables, and the starting and ending of groups. GuideSystemSteps.cpp walks the nodes.
#include "ui/guide/GuideSystem.h"

#include "core/SortUtility.h"
#include "engine/base/Scoped.h"

#include <algorithm>

namespace morvane::Guide {

Event<> GuideSystem::OnGuideNoForce;

GuideSystem& GuideSystem::getInstance() {
    // Never destroyed, so it stays usable in the destructors of other static objects.
    static auto& instance = *new GuideSystem;
    return instance;
}

void GuideSystem::Log(std::string_view log, ELogType logType) {
    if (!getInstance().IsEnable() || !getInstance().bGuideLogEnable) return;

    const bool isSerious = logType == ELogType::Error || logType == ELogType::Warning;
    Logger::getInstance().Log(isSerious ? logType : ELogType::Info, "GuideLog: " + std::string(log));
}

void GuideSystem::Register(IGuideSystemCallback* callback) {
    if (callback) m_vCallbacks.Add(callback);
}

UserData GuideSystem::BuildEvent(const std::string& strCmd) {
    UserData event;
    m_vCallbacks.Each([&](IGuideSystemCallback& callback) {
        if (!event) event = callback.OnBuildEvent(strCmd);
    });
    return event;
}

void GuideSystem::Enable(bool enable) {
    // The system is already disabled when the callbacks hear of the end, so a trigger that they
    // fire in response is refused.
    if (std::exchange(m_bEnableSystem, enable) && !enable) OverGuide(true);
}

// ---- Groups

void GuideSystem::ResetRefresh(std::vector<int> flags) {
    // Clear notifies callbacks, which may replace m_vDatas, so this copy of the pointer keeps the
    // table alive for the loop below.
    const std::shared_ptr<GuideTable> table = m_vDatas;
    if (!table) return;

    Clear();
    for (const int flag : flags) m_vGuideFlags.Add(flag);

    for (const auto& [guid, group] : *table)
        if (group && !IsTrigged(group->Tag)) ListTriggers(group);
    for (auto& [type, triggers] : m_vTriggers) SortUtility::QuickSortUp(triggers, 0);
}

void GuideSystem::AddGuide(std::shared_ptr<GuideGroup> guidGroup, bool bIngoreFlag) {
    if (!guidGroup) return;
    if (!m_vDatas) m_vDatas = std::make_shared<GuideTable>();

    m_vDatas->Remove(guidGroup->Guid);
    // Renewing the same object must not list its triggers twice.
    for (auto& [type, triggers] : m_vTriggers)
        std::erase_if(triggers, [&](const auto& trigger) { return trigger->guideGroup == guidGroup.get(); });
    if (guidGroup->vTriggers.empty()) return;

    m_vDatas->Add(guidGroup->Guid, guidGroup);
    if (bIngoreFlag || !IsTrigged(guidGroup->Tag)) ListTriggers(guidGroup);
}

void GuideSystem::ListTriggers(const std::shared_ptr<GuideGroup>& group) {
    // Each entry points at a trigger but owns the group. It holds the address of an element, so
    // vTriggers must not grow or shrink while it is listed.
    for (TriggerNode& trigger : group->vTriggers) m_vTriggers[trigger.type].emplace_back(group, &trigger);
}

void GuideSystem::Hold(const BaseNode* node) {
    if (!node || !node->guideGroup) return;

    // The system keeps raw node pointers, so the group must live on even if the table and the
    // trigger lists drop it.
    const std::shared_ptr<GuideGroup> group = node->guideGroup->weak_from_this().lock();
    if (std::ranges::find(m_vHeld, group) == m_vHeld.end()) m_vHeld.push_back(group);
}

// ---- Starting

bool GuideSystem::OnTrigger(int triggerType, BaseNode* pStartNode, bool bForce, const std::vector<int>& argvs) {
    const auto listed = m_vTriggers.find(triggerType);
    if (!m_bEnableSystem || listed == m_vTriggers.end()) return false;

    const std::string first = argvs.empty() ? "" : std::to_string(argvs[0]);
    const Triggers triggers = listed->second; // a group that ends meanwhile may leave the list
    // With priorities 1, 3 and 5, this tries 5, then 3, then 1. A trigger that is already running
    // counts as started, so the ones after it are not tried.
    for (auto trigger = triggers.rbegin(); trigger != triggers.rend(); ++trigger) {
        const int group = (*trigger)->guideGroupGUID();
        Trace("检测引导组:", group, ",uiType:", first, ",触发类型:", triggerType);
        if (!OnTrigger(trigger->get(), pStartNode, bForce, argvs)) continue;

        Trace("引导组:", group, ",满足触发条件,不执行以下引导id:");
        while (++trigger != triggers.rend()) Trace("不检测的引导组id:", (*trigger)->guideGroupGUID());
        return true;
    }
    return false;
}

bool GuideSystem::DoGuide(int guide, int curState, BaseNode* pStartNode, bool bForce) {
    // The table is searched, not the trigger lists, so this also reaches a group that is not
    // listed. Without bForce, MayStart still refuses it if its flag is set.
    const auto* group = m_vDatas ? m_vDatas->Find(guide) : nullptr;
    if (!group || !*group || (*group)->vTriggers.empty()) return false;
    return OnTrigger(&(*group)->vTriggers.front(), pStartNode, bForce, {curState});
}

bool GuideSystem::OnTrigger(TriggerNode* pTrigger, BaseNode* pStartNode, bool bForce, const std::vector<int>& argvs) {
    if (!m_bEnableSystem || !pTrigger) return false;
    // Counts as success, even with bForce, but leaves the ports and the current node as they are.
    if (pTrigger == m_pDoingTriggerNode || pTrigger == m_pStartingTrigger) {
        Trace("当前正在执行的引导组和触发的引导组一致:", pTrigger->GetTag());
        return true;
    }
    if (!bForce && !MayStart(*pTrigger)) return false;

    // The path to the start is tracked separately, because the running group keeps its own if there is no start.
    Hold(pTrigger);
    Hold(pStartNode);
    pTrigger->FillArgv(argvs);
    TrackedNodes path{pTrigger};
    SeqNode* start = FindStart(*pTrigger, pStartNode, path);
    // The running group is not ended if there is no start, but the trigger's ports keep the new
    // values.
    if (!start) return false;

    Trace("开始引导节点:", start->guideGroupGUID());
    if (bDoing()) {
        Trace("触发引导组id:", pTrigger->guideGroupGUID(), ",优先级::", pTrigger->priority,
            ",大于当前正在执行的引导组:", m_pDoingTriggerNode->guideGroupGUID(),
            ",优先级:", m_pDoingTriggerNode->priority, ",覆盖当前正在执行的引导组");
        OverGuide(true);
    }
    if (bDoing() || !m_bEnableSystem) return pTrigger == m_pDoingTriggerNode; // a callback has decided otherwise

    const Epoch::Mark run = m_Run.Next();
    // This and the current node are both set before a callback runs, so Update can rely on a
    // current node whenever a group is running.
    m_pDoingTriggerNode = pTrigger;
    m_vTracking = path;
    const Epoch::Mark step = SetDoingNod(*start);

    m_vCallbacks.Each([&](IGuideSystemCallback& callback) {
        if (run) callback.OnGuideStatus(pTrigger->guideGroupGUID(), true);
    });
    if (step) Begin(*pTrigger);
    if (step) BeginIfDue();
    return true;
}

bool GuideSystem::MayStart(const TriggerNode& trigger) const {
    // An equal priority is enough: against a running 5, a 4 is refused, while a 5 or a 6 goes on
    // to the flag check.
    if (bDoing() && trigger.priority < m_pDoingTriggerNode->priority) {
        Trace("触发引导组id:", trigger.guideGroupGUID(), ",优先级:", trigger.priority,
            ",低于当前正在执行的引导组:", m_pDoingTriggerNode->guideGroupGUID(),
            ",优先级:", m_pDoingTriggerNode->priority, ",不执行");
        return false;
    }

    const bool isDone = IsTrigged(trigger.GetTag());
    if (isDone) Trace("当前引导组已经触发过:", trigger.guideGroupGUID());
    return !isDone;
}

SeqNode* GuideSystem::FindStart(TriggerNode& trigger, BaseNode* wanted, TrackedNodes& path) {
    // No start node, or a trigger, means a search from this trigger. A sequence node is taken as
    // it is, without asking operations, and with another kind of node the search begins there.
    if (!wanted || dynamic_cast<TriggerNode*>(wanted)) wanted = &trigger;
    else if (auto* node = dynamic_cast<SeqNode*>(wanted)) return node;

    const Scoped starting(m_pStartingTrigger, &trigger); // an execution node on the way may fire this trigger again
    return CheckStart(wanted, path);
}

// ---- Ending

// The callbacks can still read the group while they are notified of its end. If one starts another group, that one
// stays.
void GuideSystem::OverGuide(bool bCheckRecord) {
    const Epoch::Mark run = m_Run.Now();
    // A callback may call this again while it hears of the end. The inner call skips the
    // notification and does the reset. The outer one then finds its mark outdated and must not
    // reset again, since a new group may be running by then.
    if (!std::exchange(m_bEnding, true)) OnTriggerNodeEnd(m_pDoingTriggerNode, bCheckRecord);
    if (!run) return;

    m_Run.Next();
    m_Step.Next();
    m_bEnding = false;
    m_pDoingTriggerNode = nullptr;
    m_pDoingNode = nullptr;
    m_fDeltaDelta = m_fDeltaSign = m_fAutoNextDelta = 0;
    m_vTracking.clear();
    Trace("结束当前引导");
}

void GuideSystem::OnTriggerNodeEnd(TriggerNode* trigger, bool bCheckRecord) {
    if (!trigger) return;

    m_vCallbacks.Call(&IGuideSystemCallback::OnGuideStatus, trigger->guideGroupGUID(), false);
    if (!bCheckRecord || !trigger->guideGroup || !trigger->guideGroup->bRemoveOver) return;

    const auto listed = m_vTriggers.find(trigger->type);
    if (listed == m_vTriggers.end() || listed->second.empty()) return;

    Trace("移除引导组:", trigger->guideGroupGUID());
    // Only the trigger that ran is removed. Others of the same group stay listed, and the group
    // stays in the table.
    std::erase_if(listed->second, [trigger](const auto& entry) { return entry.get() == trigger; });
}

void GuideSystem::OverOptionState() {
    // With false, a group marked bRemoveOver keeps its trigger listed, so it can fire again.
    if (bNoForceDoing()) OverGuide(false);
}

bool GuideSystem::IsCanChangeStateBreak() const {
    return m_pDoingNode && (!m_pDoingNode->guideGroup || m_pDoingNode->guideGroup->bChangeStateBreak);
}

void GuideSystem::OnStuckSkipGuide(uint16_t tag) {
    if (!m_bEnableStuckSkip) return;

    // The flag is set first, so that MayStart already refuses other triggers with this tag when
    // callbacks react to the end.
    if (m_pDoingNode) UpdateFlag(tag);
    OverGuide(true);
}

void GuideSystem::Clear() {
    // Comes first, so that callbacks can still read the triggers and flags. The table and the
    // registered callbacks stay.
    OverGuide(true);
    m_vTriggers.clear();
    m_vGuideFlags.Clear();
    m_nTouchID = NoTouch;
    m_CallbackParam.Clear();
    m_bIgnoreTouchInput = false;
}

}
