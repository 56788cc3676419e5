/*
 * Registers the abstract effect class; subclasses supply the playback and binding behaviour.
 */
#include "framework/instance/AParticleController.h"

namespace morvane {

REGISTER(AParticleController)

}
