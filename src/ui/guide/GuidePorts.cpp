/*
 * Picks an argument by the nodes passed so far, and compares its current value with a constant.
 * Init must run first, because it resolves the guids into the port pointers that the other two
 * methods read.
 */
#include "ui/guide/GuidePorts.h"

#include "ui/guide/GuideGroup.h"

namespace morvane::Guide {

void VarPort::Init(GuideGroup& pGroup) {
    m_vDummyPort.clear();
    for (const DummyPort& dummy : dummys) {
        ArgvPort* port = pGroup.GetPort(dummy.argvGuid);
        // If two entries name the same node, the later one wins.
        if (port && pGroup.GetNode<BaseNode>(dummy.nodeGuid)) m_vDummyPort[dummy.nodeGuid] = port;
    }
}

ArgvPort* VarPort::GetDummyArgv(const TrackedNodes& vTrackNode) const {
    // A single argument applies even if its node was not passed.
    if (m_vDummyPort.size() == 1) return m_vDummyPort.begin()->second;

    for (auto node = vTrackNode.rbegin(); node != vTrackNode.rend(); ++node)
        if (const auto found = m_vDummyPort.find((*node)->Guid); found != m_vDummyPort.end()) return found->second;
    return nullptr;
}

bool VarPort::Passes(const TrackedNodes& vTrackNode) const {
    const ArgvPort* port = GetDummyArgv(vTrackNode);
    if (!port) return true;

    const int argument = port->fillValue();
    switch (type) {
    case EOpType::None: return true;
    case EOpType::ValueGreater: return argument > value;
    case EOpType::ValueLess: return argument < value;
    case EOpType::ValueGreaterEqual: return argument >= value;
    case EOpType::ValueLessEqual: return argument <= value;
    case EOpType::ValueEqual: return argument == value;
    case EOpType::UnEqual: return argument != value;
    // 6 & 2 is 2 and passes; 4 & 2 is 0 and fails.
    case EOpType::Xor: return (argument & value) != 0;
    }
    return false;
}

}
