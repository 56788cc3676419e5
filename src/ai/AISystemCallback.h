#pragma once

#include "core/UserData.h"

#include <string>

namespace morvane {

class AAIProcesser;
class AIAgent;
class AIBase;

// What the script layer does for AI graphs. Where an operation has a result, the first callback that gives one (true,
// an object, a count above 0) ends the round.
struct AISystemCallback {
    // An event node plays its event for the bound trigger object.
    virtual bool OnTriggerAIEvent(
        AAIProcesser* pNode, IUserData* pTrigger, const UserData& pEvent, int triggerGUID) = 0;
    // A node starts: this is where commands and queries are executed. A firing timer and a due task go on only if a
    // callback returns true.
    virtual bool OnExcudeAINode(AAIProcesser* pAgent, AIBase* pNode) = 0;
    // The node and all nodes after it have run.
    virtual void OnExcudeAINodeEnd(AAIProcesser* pAgent, AIBase* pNode) = 0;
    virtual void OnAIAgentActived(AIAgent* pAgent, bool bActive) = 0;
    // Asked once for each event node, when its graph is initialised. The node keeps a record alive, but not an object.
    virtual UserData OnBuildEvent(const std::string& strEvent) = 0;
    virtual int OnGetAITypeArgvCount(int type, bool bMustReq) = 0;
};

}
