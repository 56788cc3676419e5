#pragma once

#include <cstddef>
#include <string_view>

namespace morvane::AT {

class AgentTree;
class BaseNode;

// One uninterrupted run of nodes: from a task's tick or start until it returns, including the branches, events and
// other tasks that run inside it. A walk has a budget, so an endless loop in a graph cannot hang the game: when the
// budget is spent, the remaining nodes run in the next tick.
class Walk {
public:
    static constexpr int MaxNodes = 10000, MaxDepth = 100;
    static constexpr size_t MaxWork = 1 << 24; // characters and list elements processed

    explicit Walk(AgentTree* tree) : previous(current) {
        if (depth++ == 0) {
            nodesLeft = MaxNodes;
            work = 0;
        }
        current = tree;
    }
    ~Walk() {
        --depth;
        current = previous;
    }
    Walk(const Walk&) = delete;

    // Returns whether the budget allows one more node to run.
    static bool Allows(BaseNode& node);
    // Charges an operation whose cost grows with the size of a string or list.
    static void Spend(size_t amount) { work += amount; }
    // Ends the walk because `node` looks like an endless loop. Logs only the first such problem of a tree.
    static void Abort(const BaseNode& node, std::string_view problem);

    static bool IsUnderWay() { return depth > 0; }
    static AgentTree* Tree() { return current; } // the tree of the running node

private:
    AgentTree* previous;
    static inline AgentTree* current = nullptr;
    static inline int depth = 0, nodesLeft = 0;
    static inline size_t work = 0;
};

}
