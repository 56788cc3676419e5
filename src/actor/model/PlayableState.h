#pragma once

#include "actionstate/ActionStateCore.h"
#include "engine/animation/AnimationClip.h"
#include "engine/base/OrderedMap.h"

namespace morvane {

class Asset;

namespace AnimatorUtil {
// The key of an animation state or parameter; 0 for an empty name.
constexpr int32_t ToHash(std::string_view name) { return static_cast<int32_t>(HashName(name)); }
}

struct ActionClipTrack {
    bool main = false;   // plays at full weight until the blend parameter says otherwise
    float threshold = 0; // the value of the blend parameter at which this clip plays alone
    Ref<AnimationClip> clip;
    std::string clipFile; // loaded on demand when there is no `clip`
    FIELDS(main, threshold, clip, clipFile)
};

// One authored animation of a model: a clip, or several that a parameter blends.
struct PlayableState {
    using LoadedClips = OrderedMap<std::string, Ref<Asset>>;

    std::vector<ActionClipTrack> clipTracks;
    EAnimLoadType loadType = EAnimLoadType::ActiveLoad;
    std::string name;
    int32_t nameHash = 0; // may be left out
    uint32_t layer = 0;   // 0 or 1
    std::string blendParameter;
    bool isDefault = false; // played when the model leaves its pool
    bool canClamp = false;
    FIELDS(clipTracks, loadType, name, nameHash, layer, blendParameter, isDefault, canClamp)

    int32_t Key() const { return nameHash ? nameHash : AnimatorUtil::ToHash(name); }
    void Destroy() {}

    static bool NeedLoad(const ActionClipTrack& track, const LoadedClips& loaded) {
        return !track.clip && !track.clipFile.empty() && !loaded.Has(track.clipFile);
    }
    bool NeedLoad(const LoadedClips& loaded) const {
        return std::ranges::any_of(clipTracks, [&](const ActionClipTrack& track) { return NeedLoad(track, loaded); });
    }
};

}
