/*
 * Implements the lookups of GlobalSetting that need more than a plain read.
 */
#include "config/settings/GlobalSetting.h"

namespace morvane {

REGISTER(GlobalSetting)

const LookFocusScatter LookFocusScatter::DEFAULT;

// Squared so that callers can compare it with a squared distance: 20 in the asset gives 400, and
// no asset gives 100.
float GlobalSetting::HookDiffDistance() {
    const float distance = Read(&GlobalSetting::fHookDiffDistance, 10);
    return distance * distance;
}

std::span<const LODRank> GlobalSetting::LODS() {
    return Instance() ? std::span<const LODRank>(Instance()->Lods) : std::span<const LODRank>();
}

// Returns a copy, so the result does not depend on the asset's lifetime.
LookFocusScatter GlobalSetting::Find(std::vector<LookFocusScatter> GlobalSetting::*scatters, int mode) {
    if (const GlobalSetting* current = Instance())
        for (const LookFocusScatter& scatter : current->*scatters)
            if (scatter.lableID == mode) return scatter;
    return LookFocusScatter::DEFAULT;
}

}
