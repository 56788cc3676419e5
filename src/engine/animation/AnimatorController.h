#pragma once

#include "engine/base/Fields.h"

namespace engine {

// What an animator can do, authored once and shared by all that do it.
struct AnimatorState {
    std::string name;
    float length = 1; // in seconds
    float speed = 1;
    std::string speedParameter; // a parameter that the speed is multiplied by; or none
    FIELDS(name, length, speed, speedParameter)
};

struct AnimatorLayer {
    std::string name = "Base Layer";
    std::vector<AnimatorState> states; // it begins in the first
    FIELDS(name, states)
};

struct AnimatorParameter {
    std::string name;
    float value = 0; // to begin with
    FIELDS(name, value)
};

struct AnimatorController {
    std::vector<AnimatorLayer> layers;
    std::vector<AnimatorParameter> parameters;
    FIELDS(layers, parameters)
};

}
