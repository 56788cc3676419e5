#include "engine/physics/CharacterController.h"

namespace engine {

REGISTER(CharacterController)

}
