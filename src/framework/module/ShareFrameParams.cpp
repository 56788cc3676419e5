#include "framework/module/ShareFrameParams.h"

namespace morvane {

REGISTER(BaseShareFrameParams)
REGISTER(ShareFrameParams)

template<class... Containers> static void EmptyAll(Containers&... containers) {
    auto empty = [](auto& container) {
        if constexpr (requires { container.clear(); }) container.clear();
        else container.Clear();
    };
    (empty(containers), ...);
}

void BaseShareFrameParams::ClearLogicTemp() {
    EmptyAll(catchByteList, longCatchList, catchIntMapStats, catchUserDataSet, stringCatchStatsMap, catchUserDataList,
        catchTransforms, catchEngineObjs, catchIntList, catchPoints, catchFPoints, catchPointInt2Ds, catchPointInt3Ds,
        catchPointInt3DSets, LogicArgvs, intCatchSet, longCatchSet, stringCatchSet, stringCatchList);
    OnClearLogicTemp();
}

void ShareFrameParams::OnClearLogicTemp() { EmptyAll(catchNodeList, attrParamsList, catchActionFrames); }

}
