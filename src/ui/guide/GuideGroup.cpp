/*
 * Makes a loaded guide group usable by indexing its ports and nodes by GUID and then letting each
 * node resolve its links through those indexes.
 */
#include "ui/guide/GuideGroup.h"

namespace morvane::Guide {

void GuideGroup::Init(bool bForece) {
    if (std::exchange(m_bInited, true) && !bForece) return;

    // Must come first, because the nodes' Init looks up ports and nodes in these maps.
    BuildMapping();
    for (ArgvPort& port : vPorts) port.Init();
    for (ExcudeNode& node : vExcudes) node.Init(*this);
    for (StepNode& node : vSteps) node.Init(*this);
    for (GuideOperate& node : vOperates) node.Init(*this);
    for (TriggerNode& node : vTriggers) node.Init(*this);
}

// Of two entries with the same GUID, the later one counts.
void GuideGroup::BuildMapping() {
    m_vPorts.Clear();
    for (ArgvPort& port : vPorts) m_vPorts[port.guid] = &port;

    m_vNodes.Clear();
    for (StepNode& node : vSteps) m_vNodes[node.Guid] = &node;
    for (GuideOperate& node : vOperates) m_vNodes[node.Guid] = &node;
    for (TriggerNode& node : vTriggers) m_vNodes[node.Guid] = &node;
    // Entered last, so an execution node replaces a step, operation or trigger with the same GUID.
    for (ExcudeNode& node : vExcudes) m_vNodes[node.Guid] = &node;
}

ArgvPort* GuideGroup::GetPort(int guide) const {
    ArgvPort* const* port = m_vPorts.Find(guide);
    return port ? *port : nullptr;
}

}
