#include "ai/AIRun.h"

#include "ai/AISystem.h"

namespace morvane {

AIRun::AIRun(AAIProcesser& processor)
    : id(++processor.m_nRuns), processor(processor), outer(std::exchange(processor.m_pRun, this)),
      ports(processor.m_vReplacedPorts.size()), argvs(processor.m_vReplacedArgvs.size()) {}

// The lists are shorter than at the beginning if a callback has reset the agent. Then nothing comes back.
AIRun::~AIRun() {
    processor.m_pRun = outer;

    auto& replacedPorts = processor.m_vReplacedPorts;
    for (; replacedPorts.size() > ports; replacedPorts.pop_back())
        processor.m_PortRuntimeArgv[replacedPorts.back().first] = replacedPorts.back().second;

    auto& replacedArgvs = processor.m_vReplacedArgvs;
    for (; replacedArgvs.size() > argvs; replacedArgvs.pop_back()) {
        auto& values = processor.m_RuntimeArgvs[replacedArgvs.back().first];
        std::swap(values, replacedArgvs.back().second);
        if (processor.m_pSystem) processor.m_pSystem->FreeRunValues(std::move(replacedArgvs.back().second));
    }
}

}
