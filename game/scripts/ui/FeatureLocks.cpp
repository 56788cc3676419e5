#include "ui/FeatureLocks.h"

#include "engine/base/Fields.h"

namespace morvane {

REGISTER(FeatureLocks)

}
