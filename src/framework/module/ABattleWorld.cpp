#include "framework/module/ABattleWorld.h"

namespace morvane {

REGISTER(ABattleWorld)

}
