/*
 * Reads the gold from the settings in Awake, after which Add and Pay both go through Set, so that
 * the field, the saved value and the listeners stay in step.
 */
#include "services/Purse.h"

#include "engine/assets/Settings.h"

#include <algorithm>
#include <cstdint>

namespace morvane {

REGISTER(Purse)

static constexpr const char* GoldKey = "gold";

void Purse::Awake() { m_nGold = theSettings.GetInt(GoldKey); }

void Purse::Add(int gold) {
    // Added in 64 bits, because the sum of two ints can overflow before it is capped.
    const int64_t sum = int64_t{m_nGold} + gold;
    Set(static_cast<int>(std::min<int64_t>(sum, INT32_MAX)));
}

bool Purse::Pay(int price) {
    if (price < 0 || price > m_nGold) return false;
    Set(m_nGold - price);
    return true;
}

void Purse::Set(int gold) {
    m_nGold = gold;
    theSettings.Set(GoldKey, gold);
    changed.Raise(gold);
}

}
