/*
 * Registers LoginVirtualScene, which holds authored data and no logic.
 */
#include "config/city/LoginVirtualScene.h"

namespace morvane {

REGISTER(LoginVirtualScene)

}
