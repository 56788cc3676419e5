/*
 * Lets one command function run on either a node's ports or a query's fixed record. In and Out
 * pick the store on each access, the subject lookups read their ids through In, and Find maps a
 * command id to its table row.
 */
#include "ai/battle/CommandCall.h"

#include "actor/Actor.h"
#include "world/World.h"

namespace morvane {

// ---- Values

CommandCall::CommandCall(AFramework& game, AAIProcesser& agent, std::span<const int> supplied)
    : game(game), agent(agent), isQuery(true) {
    // Passing `length` as the index appends, because each accepted write raises it by one. Values
    // past the eighth are dropped.
    for (int value : supplied) Out(length, value);
}

int CommandCall::In(size_t index) const {
    if (isQuery) return index < length ? record[index] : 0;
    return index < ports.size() ? ports[index].GetValue(&agent) : 0;
}

void CommandCall::Out(size_t index, int value) {
    if (index < ports.size()) return ports[index].SetValue(value, &agent);
    if (!isQuery || index >= record.size()) return;

    record[index] = value;
    // Skipped slots read 0: with two values supplied, writing index 4 makes the length 5.
    length = std::max(length, index + 1);
}

void CommandCall::Out(size_t first, std::initializer_list<int> values) {
    for (int value : values) Out(first++, value);
}

// ---- Subjects

AWorldNode* CommandCall::OwnNode() const { return As<AWorldNode>(agent.bindTrigger()); }

Actor* CommandCall::OwnActor() const { return As<Actor>(agent.bindTrigger()); }

AWorldNode* CommandCall::FindNode(size_t index) const {
    const int id = In(index);
    return id != 0 && game.world() ? game.world()->InnerFindNode(id) : nullptr;
}

Actor* CommandCall::FindActor(size_t index) const { return As<Actor>(FindNode(index)); }

// Unlike OwnIfZero, this also falls back when a nonzero id finds no node or one that is not an
// Actor.
Actor* CommandCall::OwnIfMissing(size_t index) const {
    Actor* actor = FindActor(index);
    return actor ? actor : OwnActor();
}

// ---- The table

const BattleCommand* BattleCommand::Find(int id) {
    static const auto table = [] {
        OrderedMap<int, const BattleCommand*> rows;
        for (const auto commands : {GetBattleCommands(), GetBuffCommands()})
            for (const BattleCommand& command : commands) rows.Add(command.id, &command);
        return rows;
    }();

    const BattleCommand* const* row = table.Find(id);
    return row ? *row : nullptr;
}

}
