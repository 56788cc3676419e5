#pragma once

#include "agenttree/ExcudeNode.h"
#include "engine/scene/SceneObject.h"

namespace morvane::AT {

// Where a task begins. A custom task starts on an event of type `EnterType` that is fired for its id, its name or its
// scene object.
class EnterNode : public BaseNode {
public:
    using Base = BaseNode;
    uint16_t EnterType = 0; // 0: no event
    int CustomID = 0;       // 0: none
    std::string CustomName;
    Ref<SceneObject> CustomGO;
    Port Param; // gets what the task is started with
    int ActionGUID = -1;
    Rect rect;
    FIELDS(EnterType, CustomID, CustomName, CustomGO, Param, ActionGUID, rect)

    ExcudeNode* Action = nullptr; // the first node

    void Copy(const BaseNode& pOther, bool bIncludeGuid) override;
    void Init(AgentTree& tree) override;
    // These two concern all that can run in the task.
    void Destroy() override;
    void Reset() override;
};

struct Task {
    ETaskType type = ETaskType::Start;
    AT::EnterNode EnterNode;
    FIELDS(type, EnterNode)
};

}
