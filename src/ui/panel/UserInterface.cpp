#include "ui/panel/UserInterface.h"

namespace morvane {

REGISTER(UserInterface)

bool UserInterface::DoUIEvent(UIEventType type) {
    const UIEventData* data = GetEventData(type);
    return data && m_uLogic && m_uLogic->ExcudeEvent(GetTransform(), type, *data);
}

}
