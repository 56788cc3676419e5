/*
 * Applies REGISTER to the game, terrain and manager classes of these tests.
 */
#include "Ground.h"

namespace morvane {

REGISTER(BattleGame)
REGISTER(TestLayers)
REGISTER(GroundManager)
REGISTER(GroundGame)

}
