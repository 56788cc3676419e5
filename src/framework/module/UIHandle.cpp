#include "framework/module/UIHandle.h"

namespace morvane {

REGISTER(UIHandle)

}
