#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// Small files built into the program, asked for by their bare name: "version" is Resources/version.bytes in the
// application's data.
class Resources {
public:
    // A copy, the caller's to change. Nothing if there is no such file.
    std::optional<std::string> Bytes(std::string_view name) const;
    std::optional<std::string> Text(std::string_view name) const; // without a byte order mark

    // Contents by bare name that stand in for the files.
    std::map<std::string, std::string, std::less<>> replacements;
};
extern Resources theResources;

}
