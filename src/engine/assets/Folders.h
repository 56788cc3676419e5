#pragma once

#include <string>

namespace engine {

// Where the program finds and keeps its files, as full paths. Whoever starts the program sets them, tests included.
struct Folders {
    std::string applicationData; // comes with the program and is only read
    std::string streamingAssets; // likewise: the packed content
    std::string persistent;      // belongs to the player; empty: nothing is kept

    // With the content where a built program has it.
    static Folders Of(const std::string& applicationData, const std::string& persistent);
};
extern Folders theFolders;

}
