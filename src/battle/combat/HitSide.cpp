/*
 * Stores the attribute changes of one side for the hit being resolved and wipes them between hits.
 */
#include "battle/combat/HitSide.h"

namespace morvane {

void HitSide::Clear() {
    m_fBuffPower = 0;
    // The arrays are wiped only if the flag was set, so every method that writes to them must set
    // it.
    if (!std::exchange(m_bChanged, false)) return;

    m_Extras.fill({});
    m_Multipliers.fill({});
}

void HitSide::AddExtras(std::span<const FVector2> extras) {
    m_bChanged = true;
    for (size_t i = 0; i < std::min(extras.size(), m_Extras.size()); ++i) m_Extras[i] += extras[i];
}

void HitSide::SetExtra(EBuffAttrType type, FFloat FVector2::*part, FFloat value, bool bAmount) {
    if (IndexOf(type) >= BuffAttrCount) return;

    m_bChanged = true;
    FFloat& extra = m_Extras[IndexOf(type)].*part;
    extra = bAmount ? extra + value : value;
}

void HitSide::SetMultiplier(EAttrType type, FFloat value, bool bAmount) {
    if (IndexOf(type) >= AttrCount) return;

    m_bChanged = true;
    std::optional<FFloat>& multiplier = m_Multipliers[IndexOf(type)];
    // A first added multiplier starts from 0, not 1: adding 0.2 makes an attribute of 100 read as
    // 20.
    multiplier = bAmount ? multiplier.value_or(0) + value : value;
}

}
