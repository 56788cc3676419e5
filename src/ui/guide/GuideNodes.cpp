/*
 * Resolves the GUIDs stored in guide nodes into pointers and builds their events from command
 * texts. Each Init runs its base class's Init first, then adds its own links, and relies on the
 * group having indexed its nodes and ports. Operate and FillArgv are then used while guides run.
 */
#include "ui/guide/GuideNodes.h"

#include "core/SortUtility.h"
#include "ui/guide/GuideGroup.h"
#include "ui/guide/GuideSystem.h"

#include <algorithm>

namespace morvane::Guide {

static std::vector<UserData> BuildEvents(const std::vector<std::string>& commands) {
    std::vector<UserData> events;
    // Commands that yield no event are skipped, so positions in the result may differ from those
    // in the list.
    for (const std::string& command : commands)
        if (UserData event = GuideSystem::getInstance().BuildEvent(command)) events.push_back(event);
    return events;
}

// For links in which 0 means no node, even if a node has that GUID.
template<class T> static T* OptionalLink(const GuideGroup& group, int guid) {
    return guid != 0 ? group.GetNode<T>(guid) : nullptr;
}

int BaseNode::guideGroupGUID() const { return guideGroup ? guideGroup->Guid : 0; }
uint16_t BaseNode::GetTag() const { return guideGroup ? guideGroup->Tag : NoTag; }

void GuideOperate::Init(GuideGroup& pGroup) {
    BaseNode::Init(pGroup);
    for (VarPort& port : Vars) port.Init(pGroup);
    pNext = OptionalLink<BaseNode>(pGroup, NextNode);
}

bool GuideOperate::Operate(const TrackedNodes& vTrackNode) const {
    if (vTrackNode.empty()) return false;
    // Also keeps the subtraction below from wrapping around at zero.
    if (Vars.empty()) return true;

    // Three comparisons have two joints, so the mask is 0b11: a Relation of 2 means any one is
    // enough, while 4 sets only an unused bit and all must pass. Relation has 8 bits, hence the
    // limit.
    const size_t joints = std::min<size_t>(Vars.size() - 1, 8);
    const bool isAnyEnough = Relation & ((1u << joints) - 1);
    auto passes = [&](const VarPort& port) { return port.Passes(vTrackNode); };
    return isAnyEnough ? std::ranges::any_of(Vars, passes) : std::ranges::all_of(Vars, passes);
}

void SeqNode::Init(GuideGroup& pGroup) {
    BaseNode::Init(pGroup);
    // The stored successor counts only without operations. It must be a SeqNode, and 0 is looked
    // up like any other GUID.
    pNext = Ops.empty() ? pGroup.GetNode<SeqNode>(nextGuid) : nullptr;

    // Emptied first, since a forced Init runs again and would otherwise add each operation twice.
    vOps.clear();
    for (const int guid : Ops)
        if (auto* operation = pGroup.GetNode<GuideOperate>(guid)) vOps.push_back(operation);
}

void TypedNode::Init(GuideGroup& pGroup) {
    SeqNode::Init(pGroup);

    _Ports.clear();
    for (const int guid : argvGuids)
        if (ArgvPort* port = pGroup.GetPort(guid)) _Ports.push_back(port);
}

void TriggerNode::Init(GuideGroup& pGroup) {
    TypedNode::Init(pGroup);
    vEvents = BuildEvents(Events);
}

void TriggerNode::FillArgv(std::span<const int> argvs) {
    // Matches by position among the ports that were found; with two ports, a third value is
    // ignored.
    for (size_t i = 0; i < std::min(argvs.size(), _Ports.size()); ++i) _Ports[i]->fillValue(argvs[i]);
}

ArgvPort* TriggerNode::GetPortArgsByGuid(int guid) const {
    const auto found = std::ranges::find(_Ports, guid, &ArgvPort::guid);
    return found == _Ports.end() ? nullptr : *found;
}

int TriggerNode::CompareTo(int, const TriggerNode& other) const { return SortUtility::Order(priority, other.priority); }

void EventfulNode::Init(GuideGroup& pGroup) {
    TypedNode::Init(pGroup);
    vBeginEvents = BuildEvents(beginEvents);
    vEndEvents = BuildEvents(endEvents);
}

void StepNode::Init(GuideGroup& pGroup) {
    EventfulNode::Init(pGroup);
    pAutoExcudeNode = OptionalLink<ExcudeNode>(pGroup, autoExcudeNodeGuid);
    pSuccessedListenerBreakNode = OptionalLink<BaseNode>(pGroup, nSuccessedBreakSkipTo);
}

}
