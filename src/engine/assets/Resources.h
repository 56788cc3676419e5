#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class EngineObject;

// Small files built into the program, asked for by their bare name: "version" is Resources/version.bytes in the
// application's data.
class Resources {
public:
    // A copy, the caller's to change. Nothing if there is no such file.
    std::optional<std::string> Bytes(std::string_view name) const;
    std::optional<std::string> Text(std::string_view name) const; // without a byte order mark

    // What is made from it as from a file of content, say a texture and its sprite; Resources/face.png.json has the
    // settings of face.png. Made once, and kept. Without any, the log tells why.
    const std::vector<EngineObject*>& Objects(const std::string& name);

    // Contents by bare name that stand in for the files.
    std::map<std::string, std::string, std::less<>> replacements;

private:
    static std::string PathOf(std::string_view name); // empty if there is no such file
};
extern Resources theResources;

}
