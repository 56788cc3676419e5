#pragma once

namespace engine {

class AnimationClip;
class SceneObject;

// Poses `root` and the bones below it as the clip has them at `time`, without an animator. Channels that the clip does
// not animate are left alone. Outside its length, a looping clip wraps and any other holds its end.
void SampleClip(const AnimationClip& clip, SceneObject& root, float time);

}
