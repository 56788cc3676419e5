#pragma once

#include <cstdint>

namespace morvane {

// What a buff does to its owner besides changing attributes. An effect set has the bit of each number; see EffectMask.
enum class EBuffEffectBit {
    Normal = 0,             // nothing
    Dizzy = 1,              // stunned: can neither move nor begin an attack, and plays the state of that name
    Frozen = 2,             // the same without a state, so that a blow that has begun still lands
    HitFly = 3,             // stunned, in the state Fly01Hurt
    Repulse = 4,            // stunned, in the state BackHurt
    Revive = 5,             // rises after its death; can't be locked on to
    Silence = 6,            // up to the game
    Invincible = 7,         // takes no damage
    Enwind = 8,             // can't move or jump, and plays the state
    Charm = 9,              // attacks its friends instead of its enemies
    Exhaustion = 10,        // only plays the state
    Stiff = 11,             // stunned; can't be locked on to
    ForbidBuff = 12,        // up to the game
    Jeer = 13,              // attacks the giver of the buff
    ForbidDeBuff = 14,      // up to the game
    ForbidLocked = 15,      // can't be locked on to
    SoulLink = 18,          // shares HP, damage and cures with its friends that have it
    HardBody = 21,          // is not thrown out of its action, neither by hits nor by the states of these effects
    Detonate = 22,          // loses HP when it uses a skill
    Imprison = 23,          // stunned, while the giver holds it
    ForbidRevive = 24,      // does not rise by Revive
    FriendStatToLayer = 25, // the buff has a layer for each actor of attack group 0
    EnemyStatToLayer = 26,  // the same for group 1
    AllActorToLayer = 27,   // the same for all actors
    Link = 28,              // a line to the giver is drawn
    ProtectLink = 29,       // the giver takes a share of the damage
    Count = 30,
};

constexpr uint32_t EffectMask(EBuffEffectBit effect) { return 1u << (static_cast<uint32_t>(effect) & 31); }

// What a buff waits for before it takes effect.
enum class EBuffActiveType : uint8_t { None = 0, NearDeath = 1, HPRateLower = 2, OwnerBuffGroup = 3, AICall = 4 };

}
