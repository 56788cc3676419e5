/*
 * Registers LayoutComponent with the engine and holds no other code.
 */
#include "engine/ui/LayoutComponent.h"

namespace engine {

REGISTER(LayoutComponent)

}
