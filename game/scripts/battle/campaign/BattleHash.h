#pragma once

#include <cstdint>

namespace morvane {

class CombatGame;

// A checksum of a battle's logic, by which two clients, or a battle and its replay, can tell that they agree.
namespace BattleHash {

inline constexpr uint64_t Empty = 0xcbf29ce484222325;

// Adds the present frame: the random state, the battle's status and totals, and each node's identity, flags, position,
// pools and action.
uint64_t Add(uint64_t hash, const CombatGame& game);

}

}
