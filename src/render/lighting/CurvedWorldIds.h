#pragma once

#include "core/Engine.h"
#include "engine/render/PropertySet.h"

namespace morvane {

// The global shader values of the curved world, which GlobalShaderController writes and CurvedWorld reads.
struct CurvedWorldIds {
    ShaderId curve = "_V_CW_Curve";
    ShaderId pivot = "_V_CW_PivotPoint_Position", bendAxis = "_V_CW_BendAxis", bendOffset = "_V_CW_BendOffset";
    ShaderId secondPivot = "_V_CW_PivotPoint_2_Position", angle = "_V_CW_Angle", minimalRadius = "_V_CW_MinimalRadius";
    ShaderId pivotModeKeyword = "CURVE_PIVOT";

    static const CurvedWorldIds& Get() {
        static const CurvedWorldIds ids;
        return ids;
    }
};

}
