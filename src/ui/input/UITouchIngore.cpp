/*
 * Registers the component; its raycast filter in the header rejects every location.
 */
#include "ui/input/UITouchIngore.h"

namespace morvane {

REGISTER(UITouchIngore)

}
