#pragma once

#include "core/Logger.h"
#include "engine/base/Epoch.h"
#include "engine/base/Event.h"
#include "engine/base/Pool.h"
#include "ui/guide/GuideGroup.h"
#include "ui/guide/GuideTypes.h"

namespace morvane::Guide {

// Runs the tutorial: starts a group when the game fires one of its triggers, and walks its nodes one at a time. It
// shows nothing itself. The game's scripts set it up in this order, and then feed it triggers, inputs and time:
//
//     guide.Register(&tutor);
//     GuideDatas::InitData(false);
//     guide.datas(GuideDatas::AllDatas());
//     guide.ResetRefresh(savedFlags);
//
// A callback may end the running group, start another, or complete the current step. The work on the old one then
// stops.
class GuideSystem {
public:
    static constexpr int MaxChain = 100; // The most nodes that one search passes, so that a cycle cannot hang a frame.

    static GuideSystem& getInstance();
    static void Log(std::string_view log, ELogType logType); // Writes only while enabled, with bGuideLogEnable.

    static Event<> OnGuideNoForce; // Raised when an optional step becomes the current node.
    int LastGroupGuid = 0;         // Kept for the scripts.
    bool bGuideLogEnable = false;

    void Register(IGuideSystemCallback* callback);
    void UnRegister(IGuideSystemCallback* callback) { m_vCallbacks.Remove(callback); }
    UserData BuildEvent(const std::string& strCmd); // The first callback that knows the string builds it.

    void Enable(bool enable); // Disabling ends the running group.
    bool IsEnable() const { return m_bEnableSystem; }
    void EnableSkip(bool enable) { m_bEnableStuckSkip = enable; }
    bool IsEnableStuckSkip() const { return m_bEnableStuckSkip; }
    bool bIgnoreTouchInput() const { return m_bIgnoreTouchInput; } // Kept for the scripts.
    void bIgnoreTouchInput(bool ignores) { m_bIgnoreTouchInput = ignores; }

    // ---- Groups and done flags. Ending a group does not set its flag: the scripts do.

    const std::shared_ptr<GuideTable>& datas() const { return m_vDatas; }
    void datas(std::shared_ptr<GuideTable> table) { m_vDatas = std::move(table); }
    void ResetRefresh(std::vector<int> flags); // Clears, and lists the triggers of all groups that are not done.
    // Adds or renews one group. Its triggers are tried before the listed ones, whatever their priority.
    void AddGuide(std::shared_ptr<GuideGroup> guidGroup, bool bIngoreFlag);

    bool IsTrigged(uint16_t tag) const { return m_vGuideFlags.Has(tag); }
    void UpdateFlag(uint16_t tag) { m_vGuideFlags.Add(tag); }
    const OrderedSet<int>& GetFlags() const { return m_vGuideFlags; }

    // ---- Starting. A group of the same or a higher priority replaces the running one. `bForce` ignores priorities and
    // done flags. `argvs` go into the trigger's ports. Without `pStartNode`, the group starts behind its trigger.

    // Tries the triggers of that type, from the highest priority down, until one starts.
    bool OnTrigger(int triggerType, BaseNode* pStartNode, bool bForce, const std::vector<int>& argvs = {});
    bool OnTrigger(TriggerNode* pTrigger, BaseNode* pStartNode, bool bForce, const std::vector<int>& argvs = {});
    bool DoGuide(int guide, int curState, BaseNode* pStartNode, bool bForce); // Fires the group's first trigger.

    // ---- Running

    bool bDoing() const { return m_pDoingTriggerNode; }
    bool bNoForceDoing() const { return m_pDoingNode && m_pDoingNode->IsOption(); }
    bool IsValid() const { return m_pDoingTriggerNode && m_pDoingNode; }
    TriggerNode* DoingTriggerNode() const { return m_pDoingTriggerNode; }
    SeqNode* DoingSeqNode() const { return m_pDoingNode; }

    void Update(float fFrame);
    void DoNext() { GotoNode(nullptr, false); }
    void GotoNode(BaseNode* pGo, bool bCallAutoNext); // Leaves the current node, and goes on behind `pGo` or behind it.

    void OnUIWidgetTrigger(
        int widgetGuid, int listIndex, EUIWidgetTriggerType type, std::span<const UserData> argvs = {});
    void OnTouchBegin(int touchId, const Vector2& position, const Vector2& deltaPosition);
    void OnTouchMove(int touchId, const Vector2& position, const Vector2& deltaPosition);
    void OnTouchEnd(int touchId, const Vector2& position, const Vector2& deltaPosition);
    void OnCustomCallback(int customType, int userData, std::span<const UserData> argvs = {});

    // ---- Ending

    void OverGuide(bool bCheckRecord); // With bCheckRecord, the group's bRemoveOver applies.
    void OverOptionState();            // Ends the group if its current step is optional.
    bool IsCanChangeStateBreak() const;
    void OnStuckSkipGuide(uint16_t tag); // If skipping is enabled, sets the flag and ends the group.
    void Clear();                        // Ends the group, and forgets the triggers and flags.
    void Destroy() { Clear(); }

    void OnGUI() {}
    void OnNodeSignCompleted() {}

private:
    static constexpr int NoTouch = -1;
    using Triggers = std::vector<std::shared_ptr<TriggerNode>>; // Each shares the ownership of its group.

    GuideSystem() = default;
    template<class... Parts> void Trace(const Parts&... parts) const;

    void ListTriggers(const std::shared_ptr<GuideGroup>& group);
    bool MayStart(const TriggerNode& trigger) const;
    SeqNode* FindStart(TriggerNode& trigger, BaseNode* wanted, TrackedNodes& path);
    void OnTriggerNodeEnd(TriggerNode* trigger, bool bCheckRecord);
    void Hold(const BaseNode* node);

    SeqNode* CheckStart(BaseNode* node, TrackedNodes& path);
    SeqNode* CheckNext(BaseNode* node, TrackedNodes& path);
    Epoch::Mark SetDoingNod(SeqNode& node);
    void BeginIfDue();
    SeqNode* Leave(BaseNode* pGo, bool bCallAutoNext);
    void RunAutoChain();
    void UpdateWaitingStep();

    bool IsBegun() const { return m_pDoingNode && !(m_fDeltaDelta > 0); }
    bool TakesInput() const { return IsBegun() && m_pDoingNode != m_pLeavingNode; }
    void ExamineTouch(ETouchType type, int touchId, const Vector2& position, const Vector2& deltaPosition);
    bool CompleteIfSigned();

    void RaiseEvents(BaseNode::EventList events);
    void Begin(BaseNode& node);
    void CarryOut(ExcudeNode& node);

    Listeners<IGuideSystemCallback> m_vCallbacks;
    std::shared_ptr<GuideTable> m_vDatas;
    std::map<int, Triggers> m_vTriggers; // By type, in ascending priority.
    OrderedSet<int> m_vGuideFlags;

    TriggerNode *m_pDoingTriggerNode = nullptr, *m_pStartingTrigger = nullptr;
    SeqNode *m_pDoingNode = nullptr, *m_pLeavingNode = nullptr; // A completed step takes no input while it is left.
    TrackedNodes m_vTracking;
    std::vector<std::shared_ptr<GuideGroup>> m_vHeld; // Own the nodes above until the system is idle.
    Epoch m_Run, m_Step;                              // The running group, and its current node.
    bool m_bEnding = false;
    // Seconds until the current node begins, examines inputs, and goes on by itself.
    float m_fDeltaDelta = 0, m_fDeltaSign = 0, m_fAutoNextDelta = 0;

    int m_nTouchID = NoTouch;
    CallbackParam m_CallbackParam;
    Pool<CallbackParam> m_ParamCopies;

    bool m_bEnableSystem = true, m_bEnableStuckSkip = false, m_bIgnoreTouchInput = false;
};

// Logs the parts as one warning. The line is only built if it will be written.
template<class... Parts> void GuideSystem::Trace(const Parts&... parts) const {
    if (!bGuideLogEnable) return;

    auto text = []<class Part>(const Part& part) -> std::string {
        if constexpr (std::is_integral_v<Part>) return std::to_string(part);
        else return part;
    };
    Log((text(parts) + ...), ELogType::Warning);
}

}
