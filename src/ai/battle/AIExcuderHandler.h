#pragma once

#include "ai/AIPorts.h"

#include <span>

namespace morvane {

class AFramework;
class AIExcude;

// Runs the command nodes of AI graphs on the battle. The game's AISystemCallback passes them on:
//
//     if (auto* command = pNode->As<AIExcude>()) return AIExcuderHandler::OnExcude(framework, pAgent, command);
//
// The commands and their ports are listed in BattleCommands.cpp and BuffCommands.cpp. The result only tells the AI
// system whether to ask its later callbacks: several commands do their work and return false.
class AIExcuderHandler {
public:
    // Refuses a node that does not have exactly the ports of its command.
    static bool OnExcude(AFramework* pFramwork, AAIProcesser* pAgent, AIExcude* pExcuder);
    static bool DoHandle(AFramework* pFramwork, AAIProcesser* pAgent, int type, std::span<AI::DummyPort> Ports);
};

}
