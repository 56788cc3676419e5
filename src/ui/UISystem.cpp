/*
 * Registers the component, which holds references and has no behaviour.
 */
#include "ui/UISystem.h"

namespace morvane {

REGISTER(UISystem)

}
