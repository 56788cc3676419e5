#pragma once

#include "actor/Actor.h"

namespace morvane {

// An actor that is only shown, as on a character screen.
class APreviewActor : public Actor {
    TYPE(APreviewActor, Actor)
public:
    virtual bool IsFrontRow() const { return true; }
};

}
