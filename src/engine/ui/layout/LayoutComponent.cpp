/*
 * Registers the base type, whose behaviour is defined inline in its header.
 */
#include "engine/ui/layout/LayoutComponent.h"

namespace engine {

REGISTER(LayoutComponent)

}
