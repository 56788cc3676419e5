#pragma once

#include <cstdint>
#include <map>
#include <vector>

namespace morvane {

class ActionState;
class ActionStateStance;

// The states that may follow one state of an actor, by the stance it is in. All belong to the same graph, which this
// record never outlives.
struct SucceedAction {
    struct Item {
        ActionState* pState;
        uint8_t random; // 1 to 99: the chance in percent that a relay leaves it out
    };
    using Items = std::vector<Item>;

    std::map<const ActionStateStance*, Items> actions; // never walked
    int16_t loop = -1;                                 // of the state that follows; -1: its own
    bool random = false;

    SucceedAction() = default;
    explicit SucceedAction(int16_t loop) : loop(loop) {}

    void AddItem(const ActionStateStance* stance, ActionState* state, uint8_t nRandom) {
        if (stance && state) actions[stance].push_back({state, nRandom});
    }
    // Null if the stance has none, unless `autoNew` makes an empty list.
    Items* GetStance(const ActionStateStance* stance, bool autoNew) {
        if (!stance) return nullptr;
        if (autoNew) return &actions[stance];
        auto found = actions.find(stance);
        return found == actions.end() ? nullptr : &found->second;
    }
};

}
