#pragma once

#include "engine/scene/Routine.h"
#include "framework/module/AModule.h"

#include <vector>

namespace morvane {

// Runs routines for code that is no component: they run on the framework's host and end with the framework.
class CoroutineSystem : public AModule {
    TYPE(CoroutineSystem, AModule)
public:
    void Awake() override {}
    void OnDestroy() override; // stops all it started

    bool Start(Routine cortuine);
    // On the main framework if none is given; false if there is none.
    static bool StartCoroutine(Routine cortuine, AFrameworkBase* pFrameWork = nullptr);

private:
    std::vector<RoutineRef> m_vCortuines; // those that have ended are taken out when the next one starts
};

}
