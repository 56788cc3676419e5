/*
 * Registers the SceneThemeData type; its fields and its empty Mapping are in the header.
 */
#include "config/settings/SceneThemeData.h"

namespace morvane {

REGISTER(SceneThemeData)

}
