#include "config/city/unlock/ARedDotManager.h"

namespace morvane {

REGISTER(ARedDotManager)

}
