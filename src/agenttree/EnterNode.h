#pragma once

#include "agenttree/ExcudeNode.h"
#include "engine/scene/SceneObject.h"

namespace morvane::AT {

// The entry of a task. A custom task starts when an event of type `EnterType` is fired with its id, name or scene
// object.
class EnterNode : public BaseNode {
public:
    using Base = BaseNode;
    uint16_t EnterType = 0; // 0: no event
    int CustomID = 0;       // 0: none
    std::string CustomName;
    Ref<SceneObject> CustomGO;
    Port Param; // receives the task's start parameter
    int ActionGUID = -1;
    Rect rect;
    FIELDS(EnterType, CustomID, CustomName, CustomGO, Param, ActionGUID, rect)

    ExcudeNode* Action = nullptr; // the first node

    void Copy(const BaseNode& pOther, bool bIncludeGuid) override;
    void Init(AgentTree& tree) override;
    // Destroy and Reset apply to every node of the task.
    void Destroy() override;
    void Reset() override;
};

struct Task {
    ETaskType type = ETaskType::Start;
    AT::EnterNode EnterNode;
    FIELDS(type, EnterNode)
};

}
