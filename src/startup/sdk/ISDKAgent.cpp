/*
 * Passes an agent's events to its own callback; only actions fall back to the hub.
 */
#include "startup/sdk/ISDKAgent.h"

#include "startup/sdk/GameSDK.h"

namespace morvane {

void ISDKAgent::OnStartUp() {
    if (m_pCallback) m_pCallback->OnStartUp(this);
}

void ISDKAgent::OnSDKAction(const ISDKParam& param) {
    if (m_pCallback) m_pCallback->OnSDKAction(this, param);
    else GameSDK::DoCallback(this, param);
}

}
