#include "actionevent/ActionControlEvents.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "framework/module/AFrameworkModule.h"

namespace morvane {

void AEventSystemTrigger::OnTimeScale(const TimeScaleEventParamenter& param) {
    AFrameworkModule* framework = GetBattleFramework();
    if (!framework || param.bUsedCurve) return;

    framework->TimeScaleFactor(param.timeScale);
    framework->TimeScaleDuration(param.fDuration);
}

}
