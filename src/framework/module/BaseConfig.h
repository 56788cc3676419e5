#pragma once

#include "core/BaseUtil.h"

namespace morvane {

struct BaseConfig {
    // Where presented objects are parked out of sight, active as ever.
    static constexpr Vector3 INVAILD_POS = BaseUtil::INVAILD_POS;
    static inline bool bProfilerDebug = false; // keeps records for whoever looks for a fault
};

}
