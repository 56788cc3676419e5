#pragma once

#include "core/Engine.h"
#include "engine/base/Log.h"

namespace morvane {

// The device's crash reporting. Appends log lines, and a report of a fatal signal or an uncaught exception with the
// scene, the user and a backtrace, to sdk/crashes.txt. The program then ends as it would have without it.
class CrashReporter {
public:
    CrashReporter() = delete;

    static void InitWithAppId(const std::string& appId);
    static void EnableExceptionHandler();
    static void PrintLog(LogLevel level, const std::string& message);
    static void SetCurrentScene(int sceneId);
    static void SetUserId(const std::string& userId);
};

}
