/*
 * Reads the build's version record from a built-in resource into one static Config that the
 * getters serve. Parser fills a local Config first and publishes it only if the whole parse
 * succeeds.
 */
#include "startup/update/VersionData.h"

#include "core/BinaryUtil.h"
#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "startup/native/GameDelegate.h"

namespace morvane {

VersionData::Config VersionData::data;

bool VersionData::Config::Parse(std::string bytes) {
    if (bytes.empty()) return false;
    try {
        // Deciphers this function's own copy in place, and the fields are then read from the same
        // bytes.
        if (!GameDelegate::DecodeBuffer(AsBytes(bytes), 1)) return false;
    } catch (const std::exception& error) {
        log::Error(std::string("version data parser error:") + error.what());
        return false;
    }

    BinaryUtil record(bytes);
    constexpr int Magic = 0x30726576; // "ver0"
    if (record.ToInt32() != Magic) return false;
    record.ToByte();

    // The order of the reads is the record's format, so it must not change. Each server stores its
    // URL before its name, unlike the struct.
    version = record.ToString();
    packCount = record.ToShort();
    assetbundleEncryptKey = record.ToString();
    defaultLanguage = record.ToShort();
    sceneStreamAB = record.ToBool();
    offline = record.ToBool();
    popPrivacy = record.ToBool();
    channel = record.ToString();

    serverUrls.resize(record.ToByte());
    for (Server& server : serverUrls) {
        server.url = record.ToString();
        server.name = record.ToString();
    }
    // A record without servers is refused, even for an offline build.
    return !serverUrls.empty();
}

bool VersionData::Parser() {
    Config config;
    // A missing resource becomes an empty string, which Parse rejects.
    if (!config.Parse(theResources.Bytes("version").value_or(""))) return false;
    SetConfig(config);
    return true;
}

std::string VersionData::GetServerUrl() {
    for (const Server& server : data.serverUrls)
        if (!server.url.empty()) return server.url;
    return {};
}

}
