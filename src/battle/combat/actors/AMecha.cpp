/*
 * Registers AMecha, which leaves taking over its team's strength to derived classes.
 */
#include "battle/combat/actors/AMecha.h"

namespace morvane {

REGISTER(AMecha)

}
