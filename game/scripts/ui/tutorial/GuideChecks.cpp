/*
 * Walks through a guide group once and logs an error for each reference that its lookup cannot
 * resolve. Check visits triggers, steps and executions through the shared CheckNodes, then the
 * links that only operations and steps have. Need and NeedPort do the lookups and Report writes
 * the message; the group itself is not changed.
 */
#include "ui/tutorial/GuideChecks.h"

#include "core/Logger.h"
#include "ui/tutorial/Tutor.h"

namespace morvane {

namespace {

class GuideChecks {
public:
    explicit GuideChecks(const Guide::GuideGroup& group) : group(group) {}

    void Check() const {
        CheckNodes(group.vTriggers);
        CheckNodes(group.vSteps);
        CheckNodes(group.vExcudes);

        for (const Guide::GuideOperate& node : group.vOperates) {
            // Here 0 stands for no link, so it is no error.
            if (node.NextNode != 0) Need<Guide::BaseNode>(node, node.NextNode, "next node");
            for (const Guide::VarPort& comparison : node.Vars)
                for (const Guide::DummyPort& argument : comparison.dummys) {
                    Need<Guide::BaseNode>(node, argument.nodeGuid, "node");
                    NeedPort(node, argument.argvGuid);
                }
        }
        for (const Guide::StepNode& node : group.vSteps) {
            // Whatever lies between Say and Drag counts as known, so a step type added outside
            // that range would be reported.
            if (node.type < Tutor::Say || node.type > Tutor::Drag) Report(node, "step type", node.type);
            if (node.autoExcudeNodeGuid != 0) Need<Guide::ExcudeNode>(node, node.autoExcudeNodeGuid, "execution node");
            if (node.nSuccessedBreakSkipTo > 0) Need<Guide::BaseNode>(node, node.nSuccessedBreakSkipTo, "node");
        }
    }

private:
    template<class Node> void CheckNodes(const std::vector<Node>& nodes) const {
        for (const Node& node : nodes) {
            // The node's own successor is checked only if it has no operations; otherwise the
            // operations bring their own next nodes.
            if (node.Ops.empty() && node.nextGuid != 0) Need<Guide::SeqNode>(node, node.nextGuid, "next node");
            for (const int operation : node.Ops) Need<Guide::GuideOperate>(node, operation, "operation");
            for (const int port : node.argvGuids) NeedPort(node, port);
        }
    }

    template<class Node> void Need(const Guide::BaseNode& node, int guid, const char* what) const {
        if (!group.GetNode<Node>(guid)) Report(node, what, guid);
    }
    void NeedPort(const Guide::BaseNode& node, int guid) const {
        if (!group.GetPort(guid)) Report(node, "port", guid);
    }

    void Report(const Guide::BaseNode& node, const char* what, int guid) const {
        // Reads, for example, "guide 3, node 12: there is no port 7".
        Logger::Error("guide " + std::to_string(group.Guid) + ", node " + std::to_string(node.Guid) + ": there is no " +
            what + ' ' + std::to_string(guid));
    }

    // Only a reference, so the group must outlive the checker, as it does within CheckGuide.
    const Guide::GuideGroup& group;
};

}

void CheckGuide(const Guide::GuideGroup& group) { GuideChecks(group).Check(); }

}
