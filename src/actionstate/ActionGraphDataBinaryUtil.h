#pragma once

#include "actionstate/ActionGraphData.h"
#include "core/BinaryUtil.h"

namespace morvane {

// The container of all action graphs, a file whose name ends in "agls": a count, then for each graph the length of what
// follows, a version, and the record.
namespace ActionGraphDataBinaryUtil {

// Appends the graphs of a container. False if something is wrong with it: a graph whose bytes end early is left out,
// one that has not the length it says is the last.
bool ReadGraphs(std::string_view bytes, std::vector<ActionGraphData>& graphs);
std::string WriteGraphs(const std::vector<ActionGraphData>& graphs);

}

}
