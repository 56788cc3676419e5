/*
 * Registers APlayer, which leaves the choice of row to derived classes.
 */
#include "battle/combat/actors/APlayer.h"

namespace morvane {

REGISTER(APlayer)

}
