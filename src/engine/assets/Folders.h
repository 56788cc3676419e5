#pragma once

#include <string>

namespace engine {

// The absolute paths of the program's data folders. The host or a test sets them before start-up.
struct Folders {
    std::string applicationData; // read-only data shipped with the program
    std::string streamingAssets; // read-only packed content
    std::string persistent;      // writable player data; if empty, nothing is saved

    // Returns the standard layout, with the packed content in applicationData/StreamingAssets.
    static Folders Of(const std::string& applicationData, const std::string& persistent);
};
extern Folders theFolders;

}
