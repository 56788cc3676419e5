#pragma once

#include "ai/AAIProcesser.h"
#include "ai/AIPorts.h"
#include "battle/rules/BattleKits.h"
#include "framework/module/AFramework.h"

#include <array>

namespace morvane {

// One run of a battle command. Its values are the ports of a command node or the record of a query; both have the same
// layout, so one function serves both.
class CommandCall {
public:
    AFramework& game;
    AAIProcesser& agent;

    CommandCall(AFramework& game, AAIProcesser& agent, std::span<AI::DummyPort> ports)
        : game(game), agent(agent), ports(ports) {}
    CommandCall(AFramework& game, AAIProcesser& agent, std::span<const int> supplied);

    // ---- Values. One that does not exist reads 0 and ignores writes.

    int In(size_t index) const;
    void Out(size_t index, int value);
    void Out(size_t first, std::initializer_list<int> values);
    std::span<const int> GetRecord() const { return {record.data(), length}; }

    template<class T> T In(size_t index) const { return static_cast<T>(In(index)); } // a byte keeps the low byte
    float Hundredths(size_t index) const { return In<float>(index) * 0.01f; }
    float Thousandths(size_t index) const { return In<float>(index) * 0.001f; }
    float TenThousandths(size_t index) const { return In<float>(index) * 0.0001f; }

    // ---- Subjects; null if they are not there. The value at `index` is an instance id.

    AWorldNode* OwnNode() const;
    Actor* OwnActor() const;
    AWorldNode* FindNode(size_t index) const;
    Actor* FindActor(size_t index) const;
    Actor* OwnIfZero(size_t index) const { return In(index) == 0 ? OwnActor() : FindActor(index); }
    Actor* OwnUnlessPositive(size_t index) const { return In(index) <= 0 ? OwnActor() : FindActor(index); }
    Actor* OwnIfMissing(size_t index) const;
    BattleWorld* Battle() const { return BattleKits::GetBattle(&game); }
    template<class T> T* Logic() const { return BattleKits::GetBattleLogic<T>(&game); }

private:
    std::span<AI::DummyPort> ports;
    bool isQuery = false;
    std::array<int, 8> record{};
    size_t length = 0;
};

// A row of the table of commands and queries.
struct BattleCommand {
    enum Use : uint8_t {
        Node = 1,
        Query = 2,
        PassesOn = 4, // as a node it returns false whatever it did
    };

    int id;
    int use;
    bool (*run)(CommandCall& call);

    static const BattleCommand* Find(int id);
};

std::span<const BattleCommand> GetBattleCommands();
std::span<const BattleCommand> GetBuffCommands();

}
