/*
 * Registers two HUD components that add only settings to their bases.
 */
#include "ui/widgets/hud/HudHolders.h"

namespace morvane {

REGISTER(ObjectHudHp)
REGISTER(HUDImage)

}
