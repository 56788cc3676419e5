#pragma once

#include "actor/attributes/AttrTypes.h"
#include "core/FFloat.h"

namespace morvane {

// The pools of an actor that a battle drains and fills. Change them through ActorParameter, which reports the changes.
struct ActorRuntimeParameter {
    static constexpr uint8_t NoFrenzy = 0, FrenzyPending = 1, Frenzied = 2; // values of frenzy_trigger

    int32_t max_hp = 0, hp = 0;
    int32_t max_sp = 0, sp = 0;

    // An actor whose posture reaches 0 is exhausted: it idles, and then its posture grows back. After `frenzy_count`
    // such breaks it is frenzied and cannot be broken again. The game sets the count, the durations and the buffs.
    int32_t max_posture = 0, posture = 0;
    FFloat posture_damage_rate;
    int32_t frenzy_count = -1; // -1: never
    uint8_t frenzy_trigger = NoFrenzy;
    std::vector<uint32_t> freezy_buffs;            // begun with the frenzy
    std::vector<uint32_t> exhaustionBuffs;         // begun at each break but the last
    FFloat posture_idleTime, posture_idleDuration; // seconds left, and in all
    FFloat posture_recTime, posture_recDuration;   // seconds left, and in all

    int32_t shield = 0;        // used up first, and lost when its time is over
    int32_t shield_extern = 0; // has no time limit
    FFloat shield_duration;

    int32_t combo = 0;
    std::array<int32_t, AttrCount> total_add{}, total_drop{}; // gains and losses by EAttrType
    int64_t hp_last_recTime = 0, sp_last_recTime = 0;         // run time in milliseconds; 0: not started

    void Reset() { *this = {}; }

    int32_t GetSheild() const { return WrapAdd(shield, shield_extern); }
    FFloat GetHpRate() const { return Rate(hp, max_hp); }
    FFloat GetSpRate() const { return Rate(sp, max_sp); }
    FFloat GetPostureRate() const { return Rate(posture, max_posture); }

private:
    static FFloat Rate(int32_t value, int32_t max) {
        return max > 0 ? static_cast<float>(value) / static_cast<float>(max) : 0.0f;
    }
};

}
