/*
 * Starts routines on the framework's host and keeps their references, so that destroying the
 * module ends those still running.
 */
#include "framework/module/CoroutineSystem.h"

#include "framework/module/ModuleManager.h"

namespace morvane {

REGISTER(CoroutineSystem)

bool CoroutineSystem::Start(Routine cortuine) {
    // A finished routine's reference equals null; removing such entries here keeps the list from
    // growing with every start.
    std::erase(m_vCortuines, nullptr);
    if (m_pFramework) m_vCortuines.push_back(m_pFramework->StartCoroutine(std::move(cortuine)));
    return true;
}

bool CoroutineSystem::StartCoroutine(Routine cortuine, AFrameworkBase* pFrameWork) {
    AFrameworkBase* framework = pFrameWork ? pFrameWork : ModuleManager::mainFramework();
    CoroutineSystem* system = framework ? framework->coroutineSystem() : nullptr;
    return system && system->Start(std::move(cortuine));
}

void CoroutineSystem::OnDestroy() {
    for (auto& cortuine : std::exchange(m_vCortuines, {}))
        if (m_pFramework) m_pFramework->EndCoroutine(cortuine);
}

}
