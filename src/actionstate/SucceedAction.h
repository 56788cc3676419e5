#pragma once

#include <cstdint>
#include <map>
#include <vector>

namespace morvane {

class ActionState;
class ActionStateStance;

// The successors of one state, by stance. All pointers lead into the graph that owns this record.
struct SucceedAction {
    struct Item {
        ActionState* pState;
        uint8_t random; // 1 to 99: the chance in percent that a relay leaves it out
    };
    using Items = std::vector<Item>;

    std::map<const ActionStateStance*, Items> actions; // only searched, so its address order does not matter
    int16_t loop = -1;                                 // the successor's loop count; -1 keeps its own
    bool random = false;

    SucceedAction() = default;
    explicit SucceedAction(int16_t loop) : loop(loop) {}

    void AddItem(const ActionStateStance* stance, ActionState* state, uint8_t nRandom) {
        if (stance && state) actions[stance].push_back({state, nRandom});
    }
    // Returns null if the stance has no list, unless `autoNew` creates an empty one.
    Items* GetStance(const ActionStateStance* stance, bool autoNew) {
        if (!stance) return nullptr;
        if (autoNew) return &actions[stance];
        auto found = actions.find(stance);
        return found == actions.end() ? nullptr : &found->second;
    }
};

}
