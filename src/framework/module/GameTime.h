#pragma once

#include "framework/module/AFrameworkBase.h"

namespace morvane {

// Returns whether game time stands still: in a pause, in a logic lock, and at a time scale of 0. Battle logic that the
// frame's step does not stop by itself asks this, or a pause would change the battle.
inline bool IsTimeStill(const AFrameworkBase* game) { return AFrameworkBase::GetFixedFrame(game, true) <= 0; }

}
