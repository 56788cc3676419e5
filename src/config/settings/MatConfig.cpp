/*
 * Looks up the two shader property ids in Init and writes the current colours to the global shader
 * properties in Apply. A changed colour takes effect only with the next Apply.
 */
#include "config/settings/MatConfig.h"

namespace morvane {

void MatConfig::Init() { propertyIDs = {"game_environment_color", "game_actor_color"}; }

void MatConfig::Apply() {
    // Init sets both ids together, so testing one is enough.
    if (!propertyIDs.scene_colorID) return;
    theShaderGlobals.properties.Set(propertyIDs.scene_colorID, sceneColor);
    theShaderGlobals.properties.Set(propertyIDs.actor_colorID, actorColor);
}

}
