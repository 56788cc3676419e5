#pragma once

#include "core/EActionStateType.h"
#include "core/FVector.h"
#include "engine/base/Ref.h"

#include <string>

namespace morvane {

class Actor;

// Whom an actor holds and who holds it. Both ends of a link are always set and cleared together.
struct GrabLink {
    Ref<Actor> held, holder;

    // How this actor is held, copied from its holder's grab frame.
    std::string holderSlot, ownSlot;
    FVector3 holderOffset, ownOffset;
    bool usesSlotDirection = false;
    FFloat approachRate; // the share of the way to the slot covered per second; 0 places it at once
    EActionStateType holdAction = EActionStateType::Idle;
};

}
