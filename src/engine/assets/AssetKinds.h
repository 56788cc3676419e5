#pragma once

#include "engine/scene/EngineObject.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A file of content, by the path under which the game asks for it.
struct AssetFile {
    std::string path; // "Assets/Heroes/Knight.png"
    std::string bytes;
    // JSON with those fields of its objects that the file itself can't tell: {"filter": 0, "border": [4, 4, 4, 4]}
    std::string settings;
};

// What can be made from files of content. Another kind is one more line in the table of AssetKinds.cpp.
struct AssetKind {
    std::string_view name;
    std::string_view endings; // of its files, with a blank behind each
    // Makes the objects, the asset itself first. Answers an empty text, or what is wrong; nothing is made then.
    std::string (*read)(AssetFile& file, std::vector<EngineObject*>& objects);

    static const AssetKind* Find(std::string_view name);   // null if there is none
    static const AssetKind& OfFile(std::string_view path); // files of unknown ending are plain bytes
};

}
