#pragma once

#include "actor/Actor.h"

namespace morvane {

// A machine that fights beside a team, and takes its strength from it.
class AMecha : public Actor {
    TYPE(AMecha, Actor)
public:
    virtual void InheritActors(const std::vector<Ref<Actor>>& vPlayers) = 0;
};

}
