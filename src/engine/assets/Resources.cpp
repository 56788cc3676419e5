/*
 * Finds small files by their stem in the Resources folder and serves them as bytes, text or
 * imported objects. Contents come from Bytes, which prefers an in-memory replacement to the disk.
 * Only Objects caches its results; the other calls look again each time.
 */
#include "engine/assets/Resources.h"

#include "engine/assets/AssetKinds.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"

#include <filesystem>

namespace engine {

Resources theResources;

std::string Resources::PathOf(std::string_view name) {
    std::string path; // if several extensions match, the alphabetically first wins
    std::error_code error;
    // The error code turns a missing folder into an empty listing instead of an exception.
    for (auto& file : std::filesystem::directory_iterator(JoinPath(theFolders.applicationData, "Resources"), error))
        if (file.path().stem() == name && (path.empty() || file.path() < path)) path = file.path();
    return path;
}

std::optional<std::string> Resources::Bytes(std::string_view name) const {
    if (auto found = replacements.find(name); found != replacements.end()) return found->second;

    const std::string path = PathOf(name);
    std::string contents;
    if (path.empty() || !ReadFile(path, contents)) return std::nullopt;
    return contents;
}

const std::vector<EngineObject*>& Resources::Objects(const std::string& name) {
    // Never deleted, so the lists survive static destruction. Map nodes don't move, so returned
    // references stay valid as names are added.
    static auto& objects = *new std::map<std::string, std::vector<EngineObject*>>;
    // The entry exists before the import runs, so a failure is cached too and logged once.
    auto [found, isNew] = objects.try_emplace(name);
    if (!isNew) return found->second;

    std::string error = "it is missing";
    if (auto bytes = Bytes(name)) {
        AssetFile file{PathOf(name), std::move(*bytes), {}};
        // The stem of face.png.json is face.png, so the full file name finds the settings, while a
        // lookup of face doesn't match them.
        file.settings = Bytes(std::filesystem::path(file.path).filename().string()).value_or("");
        error = AssetKind::OfFile(file.path).read(file, found->second);
    }
    if (!error.empty()) log::Error("the built-in file '" + name + "': " + error);
    return found->second;
}

std::optional<std::string> Resources::Text(std::string_view name) const {
    std::optional<std::string> text = Bytes(name);
    if (text && text->starts_with("\xef\xbb\xbf")) text->erase(0, 3);
    return text;
}

}
