#pragma once

#include "core/Engine.h"
#include "engine/base/Hash.h"
#include "engine/base/Log.h"

namespace morvane::AT {

struct AgentTreeUtl {
    // Returns `hashGUID` unless it is 0, otherwise the hash of the name.
    static int StringToHash(std::string_view name, int hashGUID) {
        return hashGUID ? hashGUID : static_cast<int>(HashName(name));
    }

    // Receives the runtime's messages about mismatched operands. Unset by default, since graphs may rely on such nodes
    // doing nothing.
    static inline log::Sink onLog;

    static void LogInfo(std::string_view msg) { Log(LogLevel::Info, msg); }
    static void LogWarning(std::string_view msg) { Log(LogLevel::Warning, msg); }
    static void LogError(std::string_view msg) { Log(LogLevel::Error, msg); }

private:
    static void Log(LogLevel level, std::string_view msg) {
        if (onLog) onLog(level, msg);
    }
};

}
