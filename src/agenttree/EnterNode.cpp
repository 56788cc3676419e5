/*
 * Ties a task's entry to its first node and its start parameter: Init resolves the GUID into a
 * node, through which Destroy and Reset reach the rest of the task.
 */
#include "agenttree/EnterNode.h"

#include "agenttree/AgentTree.h"

#include <typeinfo>

namespace morvane::AT {

void EnterNode::Copy(const BaseNode& pOther, bool bIncludeGuid) {
    BaseNode::Copy(pOther, bIncludeGuid);
    if (typeid(pOther) != typeid(*this)) return;

    auto& same = static_cast<const EnterNode&>(pOther);
    EnterType = same.EnterType;
    CustomID = same.CustomID;
    CustomName = same.CustomName;
    CustomGO = same.CustomGO;
    Param = same.Param;
    ActionGUID = same.ActionGUID;
    Action = same.Action;
    rect = same.rect;
}

void EnterNode::Init(AgentTree& tree) {
    if (std::exchange(m_bInited, true)) return;
    // A node that is already set, for instance by Copy, is kept.
    if (!Action) Action = tree.GetExcudeNode(ActionGUID);
    Param.Init(tree);
}

void EnterNode::Destroy() {
    if (Action) Action->Destroy();
    Param.Destroy();
}

void EnterNode::Reset() {
    if (Action) Action->Reset();
    Param.Reset();
}

}
