/*
 * Registers the table list's class, and does nothing else.
 */
#include "framework/data/ACsvConfig.h"

namespace morvane {

REGISTER(ACsvConfig)

}
