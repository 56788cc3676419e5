#pragma once

#include <string_view>

namespace morvane::AT {

class AgentTree;
class BaseNode;

// One way through the graphs: from a task's tick or start until it returns, with all that runs inside it, be it
// branches, events or the tasks that these start. Its length is limited, so that a loop in a graph costs a little time
// in every frame and never the game: what is left when a walk has become too long goes on with the next tick.
class Walk {
public:
    static constexpr int MaxNodes = 10000, MaxDepth = 100;

    explicit Walk(AgentTree* tree) : previous(current) {
        if (depth++ == 0) nodesLeft = MaxNodes;
        current = tree;
    }
    ~Walk() {
        --depth;
        current = previous;
    }
    Walk(const Walk&) = delete;

    // Whether one more node may run now.
    static bool Allows(BaseNode& node);
    static bool IsUnderWay() { return depth > 0; }
    static AgentTree* Tree() { return current; } // the one whose node runs now

private:
    AgentTree* previous;
    static inline AgentTree* current = nullptr;
    static inline int depth = 0, nodesLeft = 0;
};

}
