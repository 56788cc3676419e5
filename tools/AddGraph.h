#pragma once

#include "actionstate/ActionStateManager.h"
#include "engine/base/Json.h"

#include <stdexcept>

namespace morvane {

// Adds an action graph that is not part of the packed content, for examples, tests and benchmarks. Throws if the JSON
// is malformed.
inline void AddGraphFromJson(const std::string& name, std::string_view json) {
    auto graph = std::make_shared<ActionGraphData>();
    if (const std::string problem = FromJson(json, *graph); !problem.empty())
        throw std::runtime_error("action graph " + name + ": " + problem);

    ActionStateManager::getInstance().AddActionGraph(name, graph);
}

}
