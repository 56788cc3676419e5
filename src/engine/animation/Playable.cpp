/*
 * Passes time and weights through a graph of playables until clips are added to a pose. Advance
 * moves a node and its playing inputs, while Sample multiplies the weights on the way down to the
 * ClipPlayables. Both visit only active inputs, from a list that FindActive builds and that
 * changes to inputs mark as outdated.
 */
#include "engine/animation/Playable.h"

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AvatarMask.h"
#include "engine/animation/Pose.h"
#include "engine/base/Assign.h"

namespace engine {

// ---- Inputs

void Playable::SetInputCount(int count) {
    inputs.resize(std::max(count, 0));
    haveInputsChanged = true;
}

void Playable::Connect(int port, Playable* source) {
    if (!HasPort(port)) return;
    inputs[port].source = source;
    haveInputsChanged = true;
    if (!source) return;

    std::erase(source->outputs, nullptr);
    // Listed once even if connected to several ports; SetPlaying uses this list.
    if (!std::ranges::count(source->outputs, Ref<Playable>(this))) source->outputs.push_back(this);
}

void Playable::SetInputWeight(int port, float weight) {
    if (!HasPort(port)) return;
    const float old = std::exchange(inputs[port].weight, weight);
    // Only crossing zero can change which inputs are active, so ordinary weight changes keep the
    // list.
    if ((old > 0) != (weight > 0)) haveInputsChanged = true;
}

void Playable::SetPlaying(bool value) {
    if (!Assign(isPlaying, value)) return;
    // Whether this node plays decides if it is active in the nodes it feeds, so their lists are
    // outdated too.
    for (const Ref<Playable>& output : outputs)
        if (output) output->haveInputsChanged = true;
}

void Playable::FindActive() const {
    haveInputsChanged = false;
    nextActive.resize(inputs.size());
    int next = InputCount();
    // Runs backwards so that each entry holds the first active port at or after it. Of four ports
    // with 0 and 2 active, the list is 0, 2, 2, 4, where 4 means none.
    for (int port = next - 1; port >= 0; --port) {
        const Port& input = inputs[port];
        if (input.source && (input.source->isPlaying || input.weight > 0)) next = port;
        nextActive[port] = next;
    }
}

// ---- Evaluation

void Playable::SetTime(double seconds) {
    time = seconds;
    isTimeSet = true;
    isDone = false;
    for (const Port& input : inputs)
        if (input.source) input.source->SetTime(seconds);
}

void Playable::Advance(double seconds) {
    PrepareFrame();

    // Speeds multiply along the path: 2 here and 0.5 in an input advance that input at normal
    // speed.
    seconds *= speed;
    // A time that was just set is kept for one call. The exchange comes first so that the flag is
    // cleared even when `seconds` is 0.
    if (!std::exchange(isTimeSet, false) && seconds != 0) {
        time = std::min(time + seconds, duration);
        if (time == duration) isDone = true;
    }

    // A hook may change the inputs on the way.
    for (int port = NextActive(0); port < InputCount(); port = NextActive(port + 1))
        if (inputs[port].source->isPlaying) inputs[port].source->Advance(seconds);
}

void Playable::Sample(Pose& pose, float weight) const {
    if (normalizesWeights) {
        float sum = 0;
        // A playing input is active even at weight 0, hence the second test. Weights of 1 and 3
        // become shares of 0.25 and 0.75.
        for (int port = NextActive(0); port < InputCount(); port = NextActive(port + 1))
            if (inputs[port].weight > 0) sum += inputs[port].weight;
        if (sum > 0) weight /= sum;
    }

    for (int port = NextActive(0); port < InputCount(); port = NextActive(port + 1))
        if (inputs[port].weight > 0) inputs[port].source->Sample(pose, weight * inputs[port].weight);
}

void Playable::SampleInput(int port, Pose& pose, float weight) const {
    if (const Playable* source = Input(port)) source->Sample(pose, weight);
}

ClipPlayable::ClipPlayable(const AnimationClip& clip) : clip(&clip) {
    // Advance stops at this duration and sets isDone; a looping clip keeps the default duration.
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
        // Sampled at full weight, because the layer's own weight is applied once, when the layer
        // ends.
        SampleInput(layer, pose, 1);
        // The masks may be fewer than the inputs, as they are resized only when one is set.
        pose.EndLayer(layer < std::ssize(masks) ? masks[layer].Get() : nullptr, weight * InputWeight(layer));
    }
}

}
