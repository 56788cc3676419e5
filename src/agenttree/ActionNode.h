#pragma once

#include "agenttree/ExcudeNode.h"

namespace morvane::AT {

// One branch of a condition: a test, and the nodes to run when it passes.
class PortalNode {
public:
    ECondOpType opType = ECondOpType::None;
    Port argv;                      // what the test compares with
    Port compare;                   // the distance of PositionDistance
    int ActionGuid = -1;            // a node to run; -1: none
    std::vector<int> excudeActions; // further nodes to run
    FIELDS(opType, argv, compare, ActionGuid, excudeActions)

    std::vector<ExcudeNode*> Actions; // the resolved nodes of both fields
    bool bExcuded = false;            // an action has completed in this round of a Condition_Sync

    void Init(AgentTree& tree);
    bool Excude(const Variable& param0, AgentTreeTask& task) const; // returns whether the test passes
};

class Condition {
public:
    std::vector<PortalNode> portals;
    FIELDS(portals)

    bool Excude(AgentTreeTask& task, ActionNode& action); // returns whether the node has completed
};

// A node that executes an action code: one of EActionType, or one of the game's own.
class ActionNode : public ExcudeNode {
public:
    using Base = ExcudeNode;
    int actionType = 0;
    int64_t custumeValue = 0;           // free for the game
    std::optional<Condition> condition; // set for condition nodes
    FIELDS(actionType, custumeValue, condition)

    int GetExcudeHash() const override { return actionType; }
    int64_t GetCustomValue() const override { return custumeValue; }
    void SetCustomValue(int64_t value) override { custumeValue = value; }
    ActionNode* AsAction() override { return this; }

    void Copy(const BaseNode& pOther, bool bIncludeGuid) override;
    void Init(AgentTree& tree) override;
    void ClearState() override;
    void ListParts(std::vector<NodePart>& parts) const override;
};

// The entry of a function that ATFunction nodes call. It does nothing itself and completes at once.
class APINode : public ExcudeNode {
public:
    using Base = ExcudeNode;
    int excudeType = 0;
    FIELDS(excudeType)

    int GetExcudeHash() const override { return excudeType; }
    void Copy(const BaseNode& pOther, bool bIncludeGuid) override;
};

}
