#pragma once

#include "actionstate/ActionGraphData.h"
#include "core/BinaryUtil.h"

namespace morvane {

// The binary container of action graphs, a file whose name ends in "agls": a count, then each graph's length, version
// and record.
namespace ActionGraphDataBinaryUtil {

// Appends the graphs of a container. Returns false if it is damaged: a truncated graph is left out, and reading stops
// after a graph whose length is wrong.
[[nodiscard]] bool ReadGraphs(std::string_view bytes, std::vector<ActionGraphData>& graphs);
ActionGraphData Read(BinaryUtil& binaryer); // one version and record; missing bytes read as defaults
std::string WriteGraphs(const std::vector<ActionGraphData>& graphs);

}

}
