#pragma once

#include <cstdint>

namespace morvane {

// What a buff does to its owner besides changing attributes. An effect set has the bit of each number; see EffectMask.
enum class EBuffEffectBit {
    Normal = 0,
    Dizzy = 1,
    Frozen = 2,
    HitFly = 3,
    Repulse = 4,
    Revive = 5,
    Silence = 6,
    Invincible = 7,
    Enwind = 8,
    Charm = 9,
    Exhaustion = 10,
    Stiff = 11,
    ForbidBuff = 12,
    Jeer = 13,
    ForbidDeBuff = 14,
    ForbidLocked = 15,
    SoulLink = 18,
    HardBody = 21,
    Detonate = 22,
    Imprison = 23,
    ForbidRevive = 24,
    FriendStatToLayer = 25,
    EnemyStatToLayer = 26,
    AllActorToLayer = 27,
    Link = 28,
    ProtectLink = 29,
    Count = 30,
};

constexpr uint32_t EffectMask(EBuffEffectBit effect) { return 1u << (static_cast<uint32_t>(effect) & 31); }

// What a buff waits for before it takes effect.
enum class EBuffActiveType : uint8_t { None = 0, NearDeath = 1, HPRateLower = 2, OwnerBuffGroup = 3, AICall = 4 };

}
