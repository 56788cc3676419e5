/*
 * Registers BuildingAble, which is pure authored data declared in its header.
 */
#include "config/city/BuildingAble.h"

namespace morvane {

REGISTER(BuildingAble)

}
