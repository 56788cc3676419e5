#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class EngineObject;

// Small files shipped with the program, looked up by name without extension: "version" is Resources/version.bytes in
// the application data folder.
class Resources {
public:
    // Returns a copy of the file's contents, or nullopt if there is no such file.
    std::optional<std::string> Bytes(std::string_view name) const;
    std::optional<std::string> Text(std::string_view name) const; // strips a byte order mark

    // Imports the file like bundle content (a PNG gives a texture and a sprite) and caches the objects. The import
    // settings of face.png are in face.png.json. On failure, logs the reason and returns an empty list.
    const std::vector<EngineObject*>& Objects(const std::string& name);

    // Contents, by name, that override the files on disk.
    std::map<std::string, std::string, std::less<>> replacements;

private:
    static std::string PathOf(std::string_view name); // empty if there is no such file
};
extern Resources theResources;

}
