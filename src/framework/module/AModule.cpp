/*
 * Stores the framework before Awake runs, so that overrides can use it.
 */
#include "framework/module/AModule.h"

#include "framework/module/AFrameworkBase.h"

namespace morvane {

REGISTER(AModule)

void AModule::Init(AFrameworkBase* pFramwork) {
    m_pFramework = pFramwork;
    Awake();
}

}
