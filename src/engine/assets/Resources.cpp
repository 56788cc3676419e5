#include "engine/assets/Resources.h"

#include "engine/assets/Folders.h"
#include "engine/base/Paths.h"

#include <filesystem>

namespace engine {

Resources theResources;

std::optional<std::string> Resources::Bytes(std::string_view name) const {
    if (auto found = replacements.find(name); found != replacements.end()) return found->second;
    std::string path; // of several endings the first in the alphabet
    std::error_code error;
    for (auto& file : std::filesystem::directory_iterator(JoinPath(theFolders.applicationData, "Resources"), error))
        if (file.path().stem() == name && (path.empty() || file.path() < path)) path = file.path();
    std::string contents;
    if (path.empty() || !ReadFile(path, contents)) return std::nullopt;
    return contents;
}

std::optional<std::string> Resources::Text(std::string_view name) const {
    std::optional<std::string> text = Bytes(name);
    if (text && text->starts_with("\xef\xbb\xbf")) text->erase(0, 3);
    return text;
}

}
