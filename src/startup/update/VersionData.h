#pragma once

#include "core/Engine.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace morvane {

// What the build says of itself, in the built-in resource "version". Read once, before anything talks to a server; the
// values below stand until then, and if there is no sound record.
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

        bool Parse(std::string bytes); // as they are stored: enciphered
    };

    static bool Parser(); // reads the record; false leaves everything as it is
    static void SetConfig(const Config& config) { data = config; }

    static const std::string& version() { return data.version; }  // of the content
    static int base_pack_cnt() { return data.packCount; }         // packages that came with the build
    static const std::string& channel() { return data.channel; }  // who distributes it
    static int defaultLanguage() { return data.defaultLanguage; } // for the first start; -1: none
    static bool sceneStreamAB() { return data.sceneStreamAB; }    // scenes come in bundles
    static bool offline() { return data.offline; }                // there is no login server
    static bool popPrivacy() { return data.popPrivacy; }          // asks for consent at the start
    static const std::vector<Server>& serverUrls() { return data.serverUrls; }
    static std::string GetServerUrl(); // the first address there is; empty if there is none

private:
    static Config data;
};

}
