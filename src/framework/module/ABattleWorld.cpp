/*
 * Holds only the type registration of the abstract battle module.
 */
#include "framework/module/ABattleWorld.h"

#include "engine/base/Fields.h"

namespace morvane {

REGISTER(ABattleWorld)

}
