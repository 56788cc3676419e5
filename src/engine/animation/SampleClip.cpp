/*
 * Writes a clip's values at one moment straight to the transforms, without blending; a track with
 * an empty path moves the root itself, and a track whose object isn't found is skipped.
 */
#include "engine/animation/SampleClip.h"

#include "engine/animation/AnimationClip.h"
#include "engine/scene/SceneObject.h"

namespace engine {

void SampleClip(const AnimationClip& clip, SceneObject& root, float time) {
    // In a looping clip of length 2, time 2 stays 2 here, where LocalTime would wrap it to 0.
    if (time != clip.Length()) time = clip.LocalTime(time); // the very end of a looping clip is not its start

    for (const ClipTrack& track : clip.Tracks()) {
        SceneObject* bone = track.path.empty() ? &root : root.Find(track.path);
        if (!bone) continue;

        Transform& transform = bone->GetTransform();
        if (!track.position.empty()) transform.SetLocalPosition(AnimationClip::Sample(track.position, time, {}));
        if (!track.rotation.empty()) transform.SetLocalRotation(AnimationClip::Sample(track.rotation, time, {}));
        if (!track.scale.empty()) transform.SetLocalScale(AnimationClip::Sample(track.scale, time, {}));
    }
}

}
