#pragma once

#include "engine/scene/Routine.h"
#include "framework/module/AModule.h"

#include <vector>

namespace morvane {

// Runs routines for code that is not a component. They run on the framework's host and end with the framework.
class CoroutineSystem : public AModule {
    TYPE(CoroutineSystem, AModule)
public:
    void Awake() override {}
    void OnDestroy() override; // stops all routines started here

    bool Start(Routine cortuine);
    // Uses the main framework by default. Returns false if there is no framework.
    static bool StartCoroutine(Routine cortuine, AFrameworkBase* pFrameWork = nullptr);

    // For routines to co_await.
    static EndOfFrame waitForEndOfFrame() { return {}; }
    static FixedStep waitForFixedUpdate() { return {}; }

private:
    std::vector<RoutineRef> m_vCortuines; // finished routines are removed when the next one starts
};

}
