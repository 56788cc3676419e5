#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/timeline/TimelineTrack.h"

namespace engine {

// Plays animation clips on the bound object and those below it: a figure's bones, a camera, a slot. If the object has
// an animator, the track overrides it while a clip is active.
class PoseTrack : public TimelineTrack {
    TYPE(PoseTrack, TimelineTrack)
public:
    const TypeInfo& OutputType() const override;
};

class PoseClip : public TimelineClip {
    TYPE(PoseClip, TimelineClip)
public:
    Ref<AnimationClip> clip;

    std::unique_ptr<ClipBehaviour> CreatePlayable() override;

    FIELDS(clip)
};

}
