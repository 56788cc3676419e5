/*
 * Holds a wingman's extern data and reports changes to OnExternDataDirty, except for the reset at
 * creation.
 */
#include "battle/combat/actors/AWingman.h"

namespace morvane {

REGISTER(AWingman)

void AWingman::InnerCreated() {
    Base::InnerCreated();
    m_pExternData = nullptr;
}

void AWingman::SetExternData(BaseData* data) {
    if (GetExternData() == data) return;
    m_pExternData = data;
    OnExternDataDirty(data);
}

}
