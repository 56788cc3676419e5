/*
 * Declares the crash-report agent, which is started from its settings entry, with static setters
 * for what a report will name.
 */
#pragma once

#include "startup/sdk/ISDKAgent.h"

namespace morvane {

// The crash-report agent.
class Bugly : public ISDKAgent {
public:
    struct BuglyConfig : ISDKConfig {
        std::string BuglyAppIDForiOS, BuglyAppIDForAndroid;
        // Maps the two app IDs to the shorter keys under which the settings entry holds them.
        FIELDS(Named("ios", BuglyAppIDForiOS), Named("android", BuglyAppIDForAndroid))
    };
    using Config = BuglyConfig;
    static constexpr std::string_view Entry = "bugly";

    static std::unique_ptr<Bugly> StartUp(const BuglyConfig& config, ISDKCallback* callback);
    bool Init(const ISDKConfig& config) override;

    // What the next crash report will name.
    static void SetCurrentScene(int id);
    static void SetCurrentUserID(const std::string& id);
};

}
