/*
 * Registers the abstract dot module; its behaviour comes from derived classes.
 */
#include "config/city/unlock/ARedDotManager.h"

#include "engine/base/Fields.h"

namespace morvane {

REGISTER(ARedDotManager)

}
