/*
 * Supplies the REGISTER entry of UIHandle, whose listed methods are all pure virtual.
 */
#include "framework/module/UIHandle.h"

#include "engine/base/Fields.h"

namespace morvane {

REGISTER(UIHandle)

}
