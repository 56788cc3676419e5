#include "ui/FeatureLocks.h"

namespace morvane {

REGISTER(FeatureLocks)

}
