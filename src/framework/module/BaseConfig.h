#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"

namespace morvane {

struct BaseConfig {
    // Where presented objects are parked out of sight, active as ever.
    static constexpr Vector3 INVAILD_POS{-9000, -9000, -9000};
    static inline bool bProfilerDebug = false; // keeps records for whoever looks for a fault
};

}
