/*
 * Looks up an obstacle type's bits in the current asset, with 0 when there is no asset or no entry
 * for the type.
 */
#include "battle/rules/config/CollisionFilters.h"

#include "engine/base/FindAt.h"

namespace morvane {

REGISTER(CollisionFilters)

uint16_t CollisionFilters::GetObstacleFilter(int type) {
    const uint16_t* filter = Instance() ? FindAt(Instance()->bitObstacleIgnoreFilter, type) : nullptr;
    return filter ? *filter : 0;
}

}
