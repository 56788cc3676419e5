#pragma once

#include "actor/Actor.h"

#include <cmath>

// The roundings of the damage rules. Those that pass through a float do so on every client, and differ from FFloat's
// own above about 26,000: they must not be simplified.

namespace morvane::DamageMath {

inline constexpr float WholeRate = CommonUtility::WAN_VALUE;

inline int Cut(float value) { return ToInteger<int>(value); }
inline int CeilOf(FFloat value) { return Cut(std::ceil(value.ToFloat())); }
inline int RoundOf(FFloat value) { return Cut(std::nearbyint(value.ToFloat())); } // halves go to the even neighbour
inline int ToChance(FFloat share) { return Cut(share.ToFloat() * WholeRate); }    // ten-thousandths
inline float RateOf(int64_t tenThousandths) { return CommonUtility::WAN_RATE * static_cast<float>(tenThousandths); }

inline ActorParameter& SheetOf(Actor& actor) { return *actor.GetActorParameter(); }
inline ActorRuntimeParameter& PoolsOf(Actor& actor) { return SheetOf(actor).GetRuntimeParam(); }

}
