#include "engine/animation/Playable.h"

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AvatarMask.h"
#include "engine/animation/Pose.h"

namespace engine {

void Playable::SetInputCount(int count) { inputs.resize(std::max(count, 0)); }

void Playable::Connect(int port, Playable* source) {
    if (HasPort(port)) inputs[port].source = source;
}

void Playable::SetInputWeight(int port, float weight) {
    if (HasPort(port)) inputs[port].weight = weight;
}

void Playable::SetTime(double seconds) {
    time = seconds;
    isTimeSet = true;
    isDone = false;
    for (const Port& input : inputs)
        if (input.source) input.source->SetTime(seconds);
}

void Playable::Advance(double seconds) {
    PrepareFrame();

    seconds *= speed;
    if (!std::exchange(isTimeSet, false) && seconds != 0) {
        time = std::min(time + seconds, duration);
        if (time == duration) isDone = true;
    }

    for (const Port& input : inputs)
        if (input.source && input.source->isPlaying) input.source->Advance(seconds);
}

void Playable::Sample(Pose& pose, float weight) const {
    if (normalizesWeights) {
        float sum = 0;
        for (const Port& input : inputs)
            if (input.source && input.weight > 0) sum += input.weight;
        if (sum > 0) weight /= sum;
    }

    for (const Port& input : inputs)
        if (input.source && input.weight > 0) input.source->Sample(pose, weight * input.weight);
}

void Playable::SampleInput(int port, Pose& pose, float weight) const {
    if (const Playable* source = Input(port)) source->Sample(pose, weight);
}

ClipPlayable::ClipPlayable(const AnimationClip& clip) : clip(&clip) {
    if (!clip.IsLooping()) duration = clip.Length();
}

void ClipPlayable::Sample(Pose& pose, float weight) const {
    if (clip) pose.Add(*clip, Time(), weight);
}

void LayerMixerPlayable::SetLayerMask(int layer, const AvatarMask* mask) {
    if (layer < 0 || layer >= InputCount()) return;
    masks.resize(InputCount());
    masks[layer] = mask;
}

void LayerMixerPlayable::Sample(Pose& pose, float weight) const {
    for (int layer = 0; layer < InputCount(); ++layer) {
        SampleInput(layer, pose, 1);
        pose.EndLayer(layer < std::ssize(masks) ? masks[layer].Get() : nullptr, weight * InputWeight(layer));
    }
}

}
