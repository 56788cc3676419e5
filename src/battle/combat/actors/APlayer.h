#pragma once

#include "actor/Actor.h"

namespace morvane {

// A member of a player's team.
class APlayer : public Actor {
    TYPE(APlayer, Actor)
public:
    virtual bool IsFrontRow() const = 0;
};

}
