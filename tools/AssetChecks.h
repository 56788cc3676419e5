#pragma once

#include <map>
#include <set>
#include <string>

namespace morvane {

// Decodes an image, a sound or a font, as the game would. Returns an error message, or an empty string.
[[nodiscard]] std::string CheckMedia(const std::string& path, const std::string& contents);

// Returns assets that refer to each other in a circle, as "A -> B -> A", or an empty string. The game cannot load them.
[[nodiscard]] std::string FindCircle(const std::map<std::string, std::set<std::string>>& references);

}
