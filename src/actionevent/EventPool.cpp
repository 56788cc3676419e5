/*
 * Hands out event records, preferring an idle one of the type, whose fields are first reset from
 * the type's sample, over a new one.
 */
#include "actionevent/EventPool.h"

#include "actionevent/ActionEventCore.h"
#include "framework/module/AFramework.h"

namespace morvane {

EventPtr EventPool::MallocEvent(EEventType type) {
    EventPtr event(m_vEventPool[type].TakeIdle());
    if (event) {
        const FieldTable& fields = event->Type().fields();
        CopyFields(fields, fields.sample, event.get());
        event->m_nVersion = 0;
    } else {
        event = ActionEventCore::NewEvent(type);
    }

    if (event) event->Create(m_pFramework);
    return event;
}

}
