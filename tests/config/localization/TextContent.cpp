/*
 * Registers the recording manager type once, outside the header that declares it.
 */
#include "TextContent.h"

namespace morvane {

REGISTER(Texts)

}
