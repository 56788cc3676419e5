#pragma once

#include "engine/scene/Component.h"

namespace engine {

class Animator;

// Is notified when the animator on the same object enters and leaves one state.
class AnimatorStateBehaviour : public Component {
    TYPE(AnimatorStateBehaviour, Component)
public:
    std::string state;
    int layer = 0;

    virtual void OnStateEnter(Animator&) {} // when the fade to the state begins
    virtual void OnStateExit(Animator&) {}  // when another state has faded in

    FIELDS(state, layer)
};

}
