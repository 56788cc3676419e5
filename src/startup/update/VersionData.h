#pragma once

#include "core/Engine.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace morvane {

// The build's version record, from the built-in resource "version". It is read once, before any server is contacted.
// Until then, or if the record is invalid, the defaults below apply.
class VersionData {
public:
    VersionData() = delete;

    struct Server {
        std::string name, url;
    };
    struct Config {
        std::string version = "1.0.0";
        int16_t packCount = 0;
        std::string assetbundleEncryptKey;
        int16_t defaultLanguage = -1;
        bool sceneStreamAB = false, offline = false, popPrivacy = false;
        std::string channel;
        std::vector<Server> serverUrls;

        [[nodiscard]] bool Parse(std::string bytes); // Takes the record as stored, enciphered.
    };

    [[nodiscard]] static bool Parser(); // Reads the record. On failure returns false and changes nothing.
    static void SetConfig(const Config& config) { data = config; }
    static inline std::string serverVersion = "1.0.0"; // For the scripts; start-up never sets it.

    static const std::string& version() { return data.version; }  // The shipped content's version.
    static int base_pack_cnt() { return data.packCount; }         // The number of shipped packages.
    static const std::string& channel() { return data.channel; }  // The distribution channel.
    static int defaultLanguage() { return data.defaultLanguage; } // For the first start; -1 if not set.
    static bool sceneStreamAB() { return data.sceneStreamAB; }    // Scenes are loaded from bundles.
    static bool offline() { return data.offline; }                // There is no login server.
    static bool popPrivacy() { return data.popPrivacy; }          // Start-up asks for privacy consent.
    static const std::vector<Server>& serverUrls() { return data.serverUrls; }
    static std::string GetServerUrl(); // Returns the first URL that is not empty, if any.

private:
    static Config data;
};

}
