/*
 * Builds paths in the player's sdk folder and appends lines to files there.
 */
#include "startup/sdk/device/SDKFiles.h"

#include "engine/assets/Folders.h"
#include "engine/base/Paths.h"

#include <filesystem>
#include <fstream>

namespace morvane {

std::string SDKFilePath(std::string_view name) {
    // The empty path makes the caller's open fail, so AppendSDKLine returns false.
    if (engine::theFolders.persistent.empty()) return {};

    const std::string folder = engine::JoinPath(engine::theFolders.persistent, "sdk");
    std::error_code ignored; // the caller's write fails instead
    std::filesystem::create_directories(folder, ignored);
    return engine::JoinPath(folder, name);
}

bool AppendSDKLine(std::string_view name, std::string_view line) {
    std::ofstream file(SDKFilePath(name), std::ios::app);
    // endl also flushes, so good() covers the write itself and not just the buffering.
    file << line << std::endl;
    return file.good();
}

}
