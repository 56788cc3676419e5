#pragma once

#include "engine/physics/BoxCollider.h"

namespace engine {

// The body of somebody who walks, which others bump into.
class CharacterController : public BoxCollider {
    TYPE(CharacterController, BoxCollider)
};

}
