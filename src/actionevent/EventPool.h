#pragma once

#include "actionevent/BaseEventParameter.h"
#include "engine/base/Pool.h"

namespace morvane {

// The event records of a framework, kept for reuse: a few of each type.
class EventPool {
public:
    explicit EventPool(AFramework* framework) : m_pFramework(framework) {}

    // Returns a record with its defaults that comes back here when released; null for a type without a class.
    EventPtr MallocEvent(EEventType type);

private:
    friend ReleaseEvent;
    void FreeEvent(BaseEventParameter& event) { m_vEventPool[event.GetEventType()].Return(event); }

    struct Records : Pool<BaseEventParameter> {
        Records() : Pool(16) {}
    };
    AFramework* m_pFramework; // the owner
    std::map<EEventType, Records> m_vEventPool;
};

}
