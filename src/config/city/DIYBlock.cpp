/*
 * Registers DIYBlock, whose data and type test are in its header.
 */
#include "config/city/DIYBlock.h"

namespace morvane {

REGISTER(DIYBlock)

}
