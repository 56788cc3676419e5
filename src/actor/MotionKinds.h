#pragma once

#include <cstdint>

namespace morvane {

enum class EActorGroundType : uint8_t { Ground = 0, Air = 1, Crouch = 2, Lying = 3 };

// Where an actor touches the world. The actor itself reports only DOWN: within JUMP_HEIGHT_LOWER of the ground.
enum class ECollisionFlag : uint8_t { SIDES = 1, UP = 2, DOWN = 4 };

}
