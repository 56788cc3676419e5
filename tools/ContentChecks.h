#pragma once

#include <string>
#include <string_view>

namespace morvane {

struct PackSettings;

// The packer's checks of single files. Each returns an error message without the file's name, or an empty string.

// Checks the JSON syntax of a file whose path or contents show that it is JSON. Classes and fields are checked only
// when the game loads the file, because the packer does not know the scripts' classes.
[[nodiscard]] std::string CheckSyntax(std::string_view path, std::string_view contents);

// Checks that the first scene, `host.json`, reads content in the form in which it is packed.
[[nodiscard]] std::string CheckStorage(std::string_view hostScene, bool isPacked);

// Reads `pack.json`. Unlike other JSON, it must not have unknown keys.
[[nodiscard]] std::string ReadPackSettings(std::string_view text, PackSettings& settings);

}
