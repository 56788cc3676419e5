#pragma once

#include "engine/scene/EngineObject.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A content file, identified by the path that the game loads it by.
struct AssetFile {
    std::string path; // "Assets/Heroes/Knight.png"
    std::string bytes;
    // Import settings: JSON fields for the created objects, such as {"filter": 0, "border": [4, 4, 4, 4]}.
    std::string settings;
};

// An importer for one kind of content file. To add a kind, add a row to the table in AssetKinds.cpp.
struct AssetKind {
    std::string_view name;
    std::string_view endings; // file extensions, each followed by a space
    // Creates the objects, main asset first. Returns an empty string, or an error message after creating nothing.
    std::string (*read)(AssetFile& file, std::vector<EngineObject*>& objects);

    static const AssetKind* Find(std::string_view name);   // null for an unknown name
    static const AssetKind& OfFile(std::string_view path); // unknown extensions load as plain bytes
};

}
