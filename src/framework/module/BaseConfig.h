#pragma once

#include "core/BaseUtil.h"

namespace morvane {

struct BaseConfig {
    // The position where objects are parked out of sight while they stay active.
    static constexpr Vector3 INVAILD_POS = BaseUtil::INVAILD_POS;
    static inline bool bProfilerDebug = false; // records extra data for debugging
};

}
