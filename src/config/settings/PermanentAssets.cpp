/*
 * Registers the PermanentAssets type, which is pure data without methods of its own.
 */
#include "config/settings/PermanentAssets.h"

namespace morvane {

REGISTER(PermanentAssets)

}
