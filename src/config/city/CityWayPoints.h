#pragma once

#include "engine/base/Event.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "framework/data/CurrentAsset.h"

namespace morvane {

// The path segments along which the city's people walk. The scripts move them.
class CityWayPoints : public Current<CityWayPoints, Component> {
    TYPE(CityWayPoints, Component)
public:
    struct WayPoint {
        uint8_t group = 0;
        Vector3 start, end;
        FIELDS(group, start, end)
    };

    // With bAutoAdd, raised whenever a holder is enabled, and again when it starts.
    static inline Event<CityWayPoints*> OnRefreshWayPoint;

    std::vector<WayPoint> wayPoints;
    bool bAutoAdd = true;

    void Awake() override { MakeCurrent(); }
    void OnEnable() override { Announce(); }
    void Start() override { Announce(); }

private:
    void Announce();

    FIELDS(wayPoints, bAutoAdd)
};

}
