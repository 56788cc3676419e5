#pragma once

#include "engine/animation/AnimatorController.h"
#include "engine/base/Hash.h"
#include "engine/scene/Component.h"

#include <memory>

namespace engine {

class AnimatorStateBehaviour;

struct AnimatorStateInfo {
    uint32_t shortNameHash = 0, fullPathHash = 0; // of "Run" and "Base Layer.Run"; 0: there is no such layer
    float normalizedTime = 0;                     // 1 after one length, 2 after two
    float length = 0;                             // in seconds
};

enum class AnimatorCulling : int { AlwaysAnimate, CullTransforms, CullCompletely };

// Carries an object from one animation state to another. States and parameters are named by the hash of their name, a
// state also by that of its layer and name: HashName("Base Layer.Run").
//
// Requests count from the next evaluation on, which comes once a frame, after every Update. While the animator is
// disabled its time stands still; when its object goes inactive, it begins anew.
class Animator : public Component {
    TYPE(Animator, Component)
public:
    float speed = 1;
    AnimatorCulling cullingMode = AnimatorCulling::AlwaysAnimate;
    std::shared_ptr<const AnimatorController> controller;

    bool HasState(int layer, uint32_t state);
    // The old state stays the current one until the new one has faded in. All times are seconds; `offset` is where the
    // new state begins. A state that the layer lacks is ignored.
    void CrossFadeInFixedTime(uint32_t state, float fade, int layer = 0, float offset = 0);
    void PlayInFixedTime(uint32_t state, int layer = 0, float time = 0) { CrossFadeInFixedTime(state, 0, layer, time); }
    AnimatorStateInfo CurrentState(int layer = 0);
    bool IsInTransition(int layer = 0);

    const std::vector<uint32_t>& Parameters();
    float GetFloat(uint32_t parameter); // 0 if there is none
    void SetFloat(uint32_t parameter, float value);

    // A frame calls it; so may whoever has just changed something and wants to see it at once.
    void Evaluate(float seconds);

    void Animate() override;
    void OnDisable() override;

private:
    static constexpr int None = -1;
    struct Playing {
        int state = None;
        float time = 0;
    };
    struct Layer {
        std::vector<AnimatorStateInfo> states; // what does not change of them
        Playing current, next, requested;
        float requestedFade = 0, fade = 0, faded = 0;
        bool hasBegun = false;
    };
    Layer* Find(int layer); // null if there is none
    int Find(const Layer& layer, uint32_t state) const;
    float* Find(uint32_t parameter);
    void Prepare();
    void Evaluate(int layer, float seconds);
    void Tell(void (AnimatorStateBehaviour::*hook)(Animator&), int layer, const std::string& state);

    std::shared_ptr<const AnimatorController> prepared; // what the rest was made for
    std::vector<Layer> layers;
    std::vector<uint32_t> parameters;
    std::vector<float> values;

    FIELDS(speed, cullingMode, controller)
};

}
