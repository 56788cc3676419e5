#pragma once

#include "engine/scene/Component.h"

namespace engine {

class Animator;

// Goes along with one state of the animator on the same object.
class AnimatorStateBehaviour : public Component {
    TYPE(AnimatorStateBehaviour, Component)
public:
    std::string state;
    int layer = 0;

    virtual void OnStateEnter(Animator&) {} // as the fade to it begins
    virtual void OnStateExit(Animator&) {}  // when another one has faded in

    FIELDS(state, layer)
};

}
