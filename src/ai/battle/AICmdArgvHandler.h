#pragma once

#include <span>
#include <vector>

namespace morvane {

class AAIProcesser;
class AFramework;
class AINode;
class AITimer;

// Resolves the queries of AI graphs. A query supplies the leading values of a record, and the battle completes it in
// the framework's shared list:
//
//     AICmdArgvHandler::Begin(framework);
//     if (AICmdArgvHandler::BuildArgv(framework, agent, type, supplied)) Use(AICmdArgvHandler::GetArgvs(framework));
//     AICmdArgvHandler::End(framework);
class AICmdArgvHandler {
public:
    static std::vector<int>& GetArgvs(AFramework* pFramework);
    static void Begin(AFramework* pFramework) { GetArgvs(pFramework).clear(); }
    static void End(AFramework* pFramework) { GetArgvs(pFramework).clear(); }
    static void PushArgv(AFramework* pFramework, int value) { GetArgvs(pFramework).push_back(value); }

    // Returns false for an unknown query, a wrong number of supplied values, or a subject that is not there.
    [[nodiscard]] static bool BuildArgv(
        AFramework* pFramework, AAIProcesser* pAgent, int type, std::span<const int> reqArgvs);
};

// These two resolve the queries of a trigger node or a timer, for the game's AISystemCallback. They stop, and return
// false, at a malformed query. A query that the battle cannot resolve keeps its last result.

class AINodeExcude {
public:
    static bool OnExcude(AFramework* pFramework, AAIProcesser* pAgent, AINode* pNode); // false without a query list
};

class AITimerExcude {
public:
    // Returns true without a query list, and false if the owner is dead.
    static bool OnExcude(AFramework* pFramework, AAIProcesser* pAgent, AITimer* pNode);
};

}
