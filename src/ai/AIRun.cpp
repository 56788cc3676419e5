#include "ai/AIRun.h"

namespace morvane {

AIRun::AIRun(AAIProcesser& processor)
    : id(++processor.m_Arguments.runCount), arguments(processor.m_Arguments), outer(std::exchange(arguments.run, this)),
      ports(arguments.replacedPorts.size()), lists(arguments.replacedLists.size()) {}

// Fewer are left than at the beginning if a callback has reset the agent. Then nothing comes back.
AIRun::~AIRun() {
    arguments.run = outer;

    auto& replacedPorts = arguments.replacedPorts;
    for (; replacedPorts.size() > ports; replacedPorts.pop_back())
        arguments.ports[replacedPorts.back().first] = replacedPorts.back().second;

    auto& replacedLists = arguments.replacedLists;
    for (; replacedLists.size() > lists; replacedLists.pop_back()) {
        std::swap(arguments.lists[replacedLists.back().first], replacedLists.back().second);
        arguments.Free(std::move(replacedLists.back().second));
    }
}

}
