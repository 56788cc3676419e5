#pragma once

#include "core/CommonUtility.h"

#include <algorithm>
#include <vector>

namespace morvane {

// The actors that one pass of an action state has hit, by volume type and attack layer. Actors are stored by instance
// id.
class HitMemory {
public:
    bool Has(EVolumeType type, uint32_t layer, int actorID) const {
        return std::ranges::find(m_vHits, Hit{type, layer, actorID}) != m_vHits.end();
    }
    void Add(EVolumeType type, uint32_t layer, int actorID) {
        if (!Has(type, layer, actorID)) m_vHits.push_back({type, layer, actorID});
    }

    int Count(EVolumeType type, uint32_t layer) const {
        auto isOnLayer = [=](const Hit& hit) { return hit.type == type && hit.layer == layer; };
        return static_cast<int>(std::ranges::count_if(m_vHits, isOnLayer));
    }
    int Count() const { return static_cast<int>(m_vHits.size()); } // an actor hit on two layers counts twice

    void Clear() { m_vHits.clear(); }

private:
    struct Hit {
        EVolumeType type;
        uint32_t layer;
        int actorID;
        bool operator==(const Hit&) const = default;
    };
    std::vector<Hit> m_vHits;
};

}
