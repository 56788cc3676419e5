#include "Ground.h"

namespace morvane {

REGISTER(BattleGame)
REGISTER(Ground)
REGISTER(GroundManager)
REGISTER(GroundGame)

}
