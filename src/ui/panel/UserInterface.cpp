/*
 * Passes a panel's events to its event logic, and lets go of outside listeners and logic when
 * pooled.
 */
#include "ui/panel/UserInterface.h"

namespace morvane {

REGISTER(UserInterface)

void UserInterface::OnPooled() {
    DropOutside(*this, OnApplicationPauseCB);
    // A logic that is not Tracked stays set.
    const auto* logic = dynamic_cast<const Tracked*>(m_uLogic.Get());
    if (logic && IsOutside(*this, *logic)) m_uLogic = nullptr;
}

bool UserInterface::DoUIEvent(UIEventType type) {
    const UIEventData* data = GetEventData(type);
    return data && m_uLogic && m_uLogic->ExcudeEvent(GetTransform(), type, *data);
}

}
