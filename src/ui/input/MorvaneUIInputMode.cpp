/*
 * Withholds events from targets that UISerialized::IsBelowHiding reports, returning false for
 * them, and sends the others through MorvaneUIExecuteEvents.
 */
#include "ui/input/MorvaneUIInputMode.h"

#include "ui/input/MorvaneUIExecuteEvents.h"
#include "ui/panel/UISerialized.h"

namespace morvane {

REGISTER(MorvaneUIInputMode)

bool MorvaneUIInputMode::Deliver(SceneObject* target, UIEvent event, EventData& data) {
    return !UISerialized::IsBelowHiding(target) && MorvaneUIExecuteEvents::Execute(target, event, data);
}

}
