/*
 * Hands the crash-reporting setup, the current scene and the user id to CrashReporter. Init sets
 * the app id first and then turns on the exception handler.
 */
#include "startup/sdk/Bugly.h"

#include "startup/sdk/device/CrashReporter.h"

namespace morvane {

std::unique_ptr<Bugly> Bugly::StartUp(const BuglyConfig& config, ISDKCallback* callback) {
    return Start<Bugly>(config, callback);
}

bool Bugly::Init(const ISDKConfig& config) {
    // A config of another type is refused before the reporter is touched.
    const auto* own = dynamic_cast<const BuglyConfig*>(&config);
    if (!own) return false;

    CrashReporter::InitWithAppId(own->BuglyAppIDForAndroid);
    CrashReporter::EnableExceptionHandler();
    CrashReporter::PrintLog(LogLevel::Info, "Init the bugly sdk");
    return true;
}

void Bugly::SetCurrentScene(int id) { CrashReporter::SetCurrentScene(id); }
void Bugly::SetCurrentUserID(const std::string& id) { CrashReporter::SetUserId(id); }

}
