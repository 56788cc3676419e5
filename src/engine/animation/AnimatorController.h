#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AvatarMask.h"

namespace engine {

struct AnimatorState {
    std::string name;
    Ref<AnimationClip> clip; // a state without one leaves the bones to the layers below
    float length = 1;        // in seconds, of a state without a clip
    float speed = 1;
    std::string speedParameter; // optional: a parameter that multiplies the speed
    FIELDS(name, clip, length, speed, speedParameter)
};

struct AnimatorLayer {
    std::string name = "Base Layer";
    Ref<AvatarMask> mask;
    std::vector<AnimatorState> states; // the layer starts in the first
    FIELDS(name, mask, states)
};

struct AnimatorParameter {
    std::string name;
    float value = 0; // the initial value
    FIELDS(name, value)
};

// The states and parameters of an animator. Authored once and shared by all copies of a prefab.
struct AnimatorController {
    std::vector<AnimatorLayer> layers; // each overrides those before it
    std::vector<AnimatorParameter> parameters;
    FIELDS(layers, parameters)
};

}
