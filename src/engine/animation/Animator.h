#pragma once

#include "engine/animation/AnimatorController.h"
#include "engine/animation/Pose.h"
#include "engine/base/Hash.h"
#include "engine/scene/Component.h"

#include <memory>

namespace engine {

class AnimatorStateBehaviour;
class PlayableGraph;

struct AnimatorStateInfo {
    uint32_t shortNameHash = 0, fullPathHash = 0; // of "Run" and "Base Layer.Run"; 0 for a missing layer
    float normalizedTime = 0;                     // 1 after one length, 2 after two
    float length = 0;                             // in seconds
};

// Stored only: hit tests read the bones, so they are posed whether or not a camera sees them.
enum class AnimatorCulling : int { AlwaysAnimate, CullTransforms, CullCompletely };

// Poses the bones below its object, from the states of its controller or from a PlayableGraph. States and parameters
// are addressed by the hash of their name, a state also by that of its full path: HashName("Base Layer.Run").
//
// Requests take effect at the next evaluation, which runs once a frame between Update and LateUpdate. A disabled
// animator keeps its time; one whose object is deactivated restarts.
class Animator : public Component {
    TYPE(Animator, Component)
public:
    float speed = 1;
    AnimatorCulling cullingMode = AnimatorCulling::AlwaysAnimate;
    std::shared_ptr<const AnimatorController> controller;

    bool HasState(int layer, uint32_t state);
    // The old state stays current until the new one has faded in. Times are in seconds; `offset` is the start time of
    // the new state. An unknown state is ignored.
    void CrossFadeInFixedTime(uint32_t state, float fade, int layer = 0, float offset = 0);
    void PlayInFixedTime(uint32_t state, int layer = 0, float time = 0) { CrossFadeInFixedTime(state, 0, layer, time); }
    AnimatorStateInfo CurrentState(int layer = 0);
    bool IsInTransition(int layer = 0);

    const std::vector<uint32_t>& Parameters();
    float GetFloat(uint32_t parameter); // 0 for an unknown parameter
    void SetFloat(uint32_t parameter, float value);

    // Advances the controller and poses the bones. Called every frame; call it with 0 to apply a request at once.
    void Evaluate(float seconds);

    // Returns to the first states, the initial parameters and the rest pose, and finds bones that were replaced or
    // added.
    void Restart();

    // Poses the bones from this clip. The controller or the graph then skips this frame, and a second clip in the same
    // frame lies over the first.
    void Override(const AnimationClip& clip, double time);

    void Animate() override;
    void OnDisable() override;
    void OnPooled() override { Forget(); } // also what was asked of it while it was switched off

private:
    friend class PlayableGraph;
    static constexpr int None = -1;
    struct Playing {
        int state = None;
        float time = 0;
    };
    struct Leaving : Playing {
        float weight = 0; // its share of what fades out; the current state has the rest
    };
    struct Layer {
        std::vector<AnimatorStateInfo> states; // without their times
        std::vector<Leaving> leaving;          // states that were fading in when another one was requested
        Playing current, next, requested;
        float requestedFade = 0, fade = 0, faded = 0;
        bool hasBegun = false;

        float Faded() const { return next.state == None ? 0 : faded / fade; }
        void DropNext();
    };
    Layer* Find(int layer);
    int Find(const Layer& layer, uint32_t state) const;
    float* Find(uint32_t parameter);
    void Prepare();
    void Forget();
    void Evaluate(int layer, float seconds);
    void WritePose();
    void NotifyBehaviours(void (AnimatorStateBehaviour::*hook)(Animator&), int layer, const std::string& state);

    std::shared_ptr<const AnimatorController> prepared; // the controller that the lists below were built from
    std::vector<Layer> layers;
    std::vector<uint32_t> parameters;
    std::vector<float> values;
    Ref<PlayableGraph> graph;
    Pose pose;
    int skippedFrame = -1;

    FIELDS(speed, cullingMode, controller)
};

}
