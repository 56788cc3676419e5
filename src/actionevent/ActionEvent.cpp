#include "actionevent/ActionEvent.h"

#include "core/SortUtility.h"

#include <utility>

namespace morvane {

REGISTER(ActionEvent)

void ActionEvent::Clear() {
    m_nRenderLayer = -1;
    bStoped = true;
    bSkip = false;
    bSpawnTransform = false;
    sound = 0;
    sound3D = false;
    SetRuntimeBind({}, true);
    m_bTriggered = false;
    m_bFreezed = false;
}

void ActionEvent::Reset(BaseEventParameter* parameter) {
    Clear();
    m_pCore = parameter;
}

void ActionEvent::SetRuntimeBind(UserData bind, bool bDestroyOld) {
    UserData old = std::exchange(m_pRuntimeBind, std::move(bind));
    if (Object* object = bDestroyOld ? old.GetObject() : nullptr) object->Destroy();
}

int ActionEvent::CompareTo(int, const ActionEvent& other) const {
    return SortUtility::Order(GetTriggerTime(), other.GetTriggerTime());
}

void ActionEventPool::FreeActionEvent(ActionEvent* event) {
    if (!event) return;
    event->Recyle();
    m_vEventPool.Return(*event);
}

}
