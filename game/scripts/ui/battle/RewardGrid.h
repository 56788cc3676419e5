#pragma once

#include "core/Engine.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace morvane {

// Shows rewards in the GridBox on its object, one cell for each.
class RewardGrid : public Component {
    TYPE(RewardGrid, Component)
public:
    struct Reward {
        std::string name, icon; // the icon is an asset path
        int count = 0;
    };

    void Show(const std::vector<Reward>& rewards); // replaces the earlier ones, and leaves out those with a count of 0
};

}
