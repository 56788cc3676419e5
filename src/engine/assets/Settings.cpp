/*
 * Keeps the settings in memory as one map per type and mirrors them to a JSON file in the
 * persistent folder. Access goes through Loaded, which rereads the file when that folder has
 * changed. Erase and Save use the current values and folder as they are, so Loaded must have run
 * before them.
 */
#include "engine/assets/Settings.h"

#include "engine/assets/Folders.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"

#include <filesystem>

namespace engine {

Settings theSettings;

static std::string SettingsFile(const std::string& folder) { return JoinPath(folder, "settings.json"); }

Settings::Values& Settings::Loaded() {
    // Both paths start empty, so without a persistent folder the values live in memory only.
    if (folder == theFolders.persistent) return values;

    // Remembered before reading, so a missing or damaged file isn't tried again on each access.
    folder = theFolders.persistent;
    values = {};
    const std::string path = SettingsFile(folder);
    std::string text;
    if (folder.empty() || !ReadFile(path, text)) return values;

    const std::string problem = FromJson(text, values);
    if (!problem.empty()) {
        // Keep the damaged file for manual recovery; the next save would overwrite it.
        std::error_code error;
        std::filesystem::rename(path, path + ".damaged", error);
        log::Warning("the settings in " + path + " are damaged and were reset: " + problem);
    }
    return values;
}

void Settings::Erase(const std::string& key) {
    values.integers.erase(key);
    values.fractions.erase(key);
    values.texts.erase(key);
}

void Settings::Save() {
    if (!folder.empty() && !WriteFile(SettingsFile(folder), ToJson(values, true)))
        log::Error("the settings could not be written to " + SettingsFile(folder));
}

bool Settings::Has(const std::string& key) {
    Values& all = Loaded();
    return all.integers.contains(key) || all.fractions.contains(key) || all.texts.contains(key);
}

template<class T> void Settings::Set(Map<T> Values::*map, const std::string& key, const T& value) {
    Map<T>& own = Loaded().*map;
    // An unchanged value costs no disk write.
    if (auto found = own.find(key); found != own.end() && found->second == value) return;

    // Clears the key from all three maps, so that an integer stored over a text doesn't leave the
    // text behind.
    Erase(key);
    own[key] = value;
    Save();
}
// The header only declares this template, so each type its inline overloads pass must be
// instantiated here.
template void Settings::Set(Map<int> Values::*, const std::string&, const int&);
template void Settings::Set(Map<float> Values::*, const std::string&, const float&);
template void Settings::Set(Map<std::string> Values::*, const std::string&, const std::string&);

void Settings::Remove(const std::string& key) {
    if (!Has(key)) return;
    Erase(key);
    Save();
}

void Settings::Clear() {
    Loaded() = {};
    Save();
}

}
