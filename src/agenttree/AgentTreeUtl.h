#pragma once

#include "engine/base/Log.h"

namespace morvane::AT {

struct AgentTreeUtl {
    // Hears the runtime's remarks on operands that do not fit. Usually nobody does: graphs may rely on such nodes doing
    // nothing.
    static inline log::Sink onLog;

    static void LogWarning(std::string_view msg) {
        if (onLog) onLog(LogLevel::Warning, msg);
    }
};

}
