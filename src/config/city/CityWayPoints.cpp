/*
 * Raises OnRefreshWayPoint for a holder unless bAutoAdd is off.
 */
#include "config/city/CityWayPoints.h"

namespace morvane {

REGISTER(CityWayPoints)

void CityWayPoints::Announce() {
    if (bAutoAdd) OnRefreshWayPoint.Raise(this);
}

}
