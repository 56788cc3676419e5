#include "ui/input/MorvaneUIInputMode.h"

#include "ui/input/MorvaneUIExecuteEvents.h"

namespace morvane {

REGISTER(MorvaneUIInputMode)

bool MorvaneUIInputMode::Deliver(SceneObject* target, UIEvent event, EventData& data) {
    return MorvaneUIExecuteEvents::Execute(target, event, data);
}

}
