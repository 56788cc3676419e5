#pragma once

#include "ai/AIRuntime.h"
#include "core/Engine.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Ref.h"

#include <memory>
#include <span>

namespace morvane {

class AIRun;
class AISystem;

// What the nodes of an AI processor pass on: the values of ports, and the argument lists of trigger nodes and queries.
// Within an AIRun, what is replaced of the runs around it comes back at its end.
class AIArguments {
public:
    using Ports = OrderedMap<const IPort*, PortValue>;

    explicit AIArguments(const Ref<AISystem>& processorSystem) : system(processorSystem) {}
    AIArguments(const AIArguments&) = delete;
    AIArguments& operator=(const AIArguments&) = delete;

    bool IsInRun() const { return run != nullptr; }
    void Clear(); // also forgets what a run would bring back

    void SetPort(const IPort* port, int value, int slot);
    const PortValue* FindPort(const IPort* port) const { return ports.Find(port); }
    const Ports& AllPorts() const { return ports; }

    void Fill(const IRuntime* owner, std::span<const int> values); // starts the list over
    RuntimeValues& ListOf(const IRuntime* owner);                  // adds an empty one if there is none
    RuntimeValues* FindList(const IRuntime* owner) const;

private:
    friend class AIRun;
    using List = std::unique_ptr<RuntimeValues>;

    void Free(List list);

    const Ref<AISystem>& system; // pools the lists
    Ports ports;
    OrderedMap<const IRuntime*, List> lists;

    AIRun* run = nullptr; // the innermost
    unsigned runCount = 0;
    std::vector<std::pair<const IPort*, PortValue>> replacedPorts;
    std::vector<std::pair<const IRuntime*, List>> replacedLists;
};

}
