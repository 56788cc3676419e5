/*
 * Looks up the authored values of one animation sequence by index.
 */
#include "actionstate/ActionStateCore.h"

namespace morvane {

FFloat ActionStateCore::GetDuration(int index) const {
    return HasAnimation(index) ? FFloat(animations[index].duration) : FFloat::zero;
}

FFloat ActionStateCore::GetTotalDuration(int index) const {
    FFloat total;
    // The clamp makes an index past the end sum every sequence: with durations 0.5 and 0.7, index
    // 1 gives 0.5 and index 5 gives 1.2.
    for (int i = 0; i < std::min(index, GetAnimationCount()); ++i) total += animations[i].duration;
    return total;
}

FFloat ActionStateCore::GetSpeedScale(int index) const {
    return HasAnimation(index) ? FFloat(animations[index].scale_speed) : FFloat::one;
}

const std::string& ActionStateCore::GetAnimation(int index) const {
    // Static, because the caller gets a reference that must stay valid.
    static const std::string missing;
    return HasAnimation(index) ? animations[index].animation : missing;
}

}
