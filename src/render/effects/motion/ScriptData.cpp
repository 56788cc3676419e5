/*
 * Registers the two components, which hold data and have no behaviour of their own.
 */
#include "render/effects/motion/ScriptData.h"

namespace morvane {

REGISTER(AnimatorCross)
REGISTER(ElementMatBinder)

}
