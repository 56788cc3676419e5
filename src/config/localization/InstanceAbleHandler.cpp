/*
 * Registers the component type; its lookup by name is a template and so stays in the header.
 */
#include "config/localization/InstanceAbleHandler.h"

namespace morvane {

REGISTER(InstanceAbleHandler)

}
