/*
 * Decides by path prefix whether a mask covers a bone.
 */
#include "engine/animation/AvatarMask.h"

namespace engine {

REGISTER(AvatarMask)

bool AvatarMask::Includes(std::string_view bonePath) const {
    for (const std::string& path : paths) {
        if (!bonePath.starts_with(path)) continue;
        // "hips/leg" covers "hips/leg/foot" but not "hips/legend"; an empty path covers every
        // bone.
        if (path.empty() || bonePath.size() == path.size() || bonePath[path.size()] == '/') return true;
    }
    return false;
}

}
