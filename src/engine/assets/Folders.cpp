/*
 * Derives the folder layout from two paths, making them absolute but leaving an empty persistent
 * path empty.
 */
#include "engine/assets/Folders.h"

#include <filesystem>

namespace engine {

Folders theFolders;

Folders Folders::Of(const std::string& applicationData, const std::string& persistent) {
    const std::string data = std::filesystem::absolute(applicationData);
    return {data, data + "/StreamingAssets", persistent.empty() ? "" : std::filesystem::absolute(persistent).string()};
}

}
