#pragma once

#include "core/Engine.h"
#include "engine/base/Hash.h"
#include "engine/base/Log.h"

namespace morvane::AT {

struct AgentTreeUtl {
    // The hash of a name, unless the data brings one.
    static int StringToHash(std::string_view name, int hashGUID) {
        return hashGUID ? hashGUID : static_cast<int>(HashName(name));
    }

    // Hears the runtime's remarks on operands that do not fit. Usually nobody does: graphs may rely on such nodes doing
    // nothing.
    static inline log::Sink onLog;

    static void LogWarning(std::string_view msg) {
        if (onLog) onLog(LogLevel::Warning, msg);
    }
};

}
