#pragma once

#include "engine/base/Ref.h"

#include <limits>
#include <vector>

namespace engine {

class AnimationClip;
class AvatarMask;
class PlayableGraph;
class Pose;

// A node of a playable graph: it has a time of its own and mixes the poses of its weighted inputs. Derive from it and
// override the hooks to script the nodes below it.
class Playable : public Tracked {
public:
    virtual ~Playable() = default;
    PlayableGraph& Graph() const { return *graph; }

    // ---- Inputs. A port outside the count is ignored, and reads as empty.

    int InputCount() const { return static_cast<int>(inputs.size()); }
    void SetInputCount(int count);
    void Connect(int port, Playable* source); // the nodes must form a tree
    Playable* Input(int port) const { return HasPort(port) ? inputs[port].source : nullptr; }
    float InputWeight(int port) const { return HasPort(port) ? inputs[port].weight : 0; }
    void SetInputWeight(int port, float weight);

    bool normalizesWeights = false; // the weights of the connected inputs are scaled to a sum of 1

    // ---- Time, in seconds. The speed and a pause also apply to the inputs.

    double Time() const { return time; }
    // Also sets the inputs, and clears IsDone. The next evaluation shows exactly this time.
    void SetTime(double seconds);
    void Play() { SetPlaying(true); }
    void Pause() { SetPlaying(false); }
    bool IsPlaying() const { return isPlaying; }

    double speed = 1;
    double duration = std::numeric_limits<double>::infinity();
    bool isDone = false; // set when the time runs up to the duration; the node is still evaluated

protected:
    virtual void OnPlayableCreate() {}
    virtual void PrepareFrame() {} // before each evaluation of a playing node, and before its inputs
    virtual void OnGraphStop() {}
    virtual void OnPlayableDestroy() {}

    virtual void Sample(Pose& pose, float weight) const;
    void SampleInput(int port, Pose& pose, float weight) const;

private:
    friend class PlayableGraph;
    struct Port {
        Playable* source = nullptr;
        float weight = 0;
    };

    bool HasPort(int port) const { return port >= 0 && port < InputCount(); }
    void SetPlaying(bool value);
    void Advance(double seconds);
    // Returns the first port from `port` on whose source plays or has weight; without one, a port behind the last. Most
    // inputs of a figure's mixer are stopped animations, so a frame visits only the active ones.
    int NextActive(int port) const {
        if (haveInputsChanged) FindActive();
        return port < InputCount() ? nextActive[port] : port;
    }
    void FindActive() const;

    PlayableGraph* graph = nullptr;
    std::vector<Port> inputs;
    std::vector<Ref<Playable>> outputs;    // the nodes that this one has been connected to
    mutable std::vector<int> nextActive;   // the result of NextActive for each port
    mutable bool haveInputsChanged = true; // nextActive is out of date
    double time = 0;
    bool isPlaying = true;
    bool isTimeSet = false;
};

// Plays one clip. It contributes nothing once the clip is unloaded.
class ClipPlayable : public Playable {
public:
    // A clip that does not loop sets the node's duration.
    explicit ClipPlayable(const AnimationClip& clip);

private:
    void Sample(Pose& pose, float weight) const override;

    Ref<const AnimationClip> clip;
};

// Lays each input over those before it, by its weight and within its mask. No mixer may stand above it.
class LayerMixerPlayable : public Playable {
public:
    void SetLayerMask(int layer, const AvatarMask* mask);

private:
    void Sample(Pose& pose, float weight) const override;

    std::vector<Ref<const AvatarMask>> masks;
};

}
