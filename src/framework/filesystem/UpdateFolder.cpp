#include "framework/filesystem/UpdateFolder.h"

#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "engine/base/MappedFile.h"
#include "engine/base/Md5.h"
#include "engine/base/Paths.h"
#include "engine/base/Trim.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "startup/update/HotScriptsModule.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace morvane {

static constexpr const char *CommittedListName = "updates.commit", *StagingName = "updates.staged",
                            *StampsName = "updates.checked", *BuildName = "updates.build", *PartialSuffix = ".download";

UpdateFolder::UpdateFolder(const AFileSystem& files)
    : fileSystem(files), isPacked(files.GetStreamType() == EFileSystemType::EncrptyPak) {}

bool UpdateFolder::IsValidName(std::string_view name) {
    constexpr size_t MaxPath = 1024, MaxComponent = 255 - std::string_view(PartialSuffix).size();
    if (JoinPath("", name).empty() || name.size() > MaxPath || name.ends_with(PartialSuffix)) return false;
    if (std::ranges::any_of(name, [](unsigned char c) { return c < ' '; })) return false;

    // These are prefixes, which also covers the temporary files beside them.
    for (auto* own :
        {"updates.json", NextListName, CommittedListName, StagingName, StampsName, BuildName, DownloadCatchName})
        if (name.starts_with(own)) return false;

    // Empty and "." components would give one file two names.
    for (size_t begin = 0; begin <= name.size();) {
        const std::string_view component = name.substr(begin, name.find('/', begin) - begin);
        if (component.empty() || component == "." || component.size() > MaxComponent) return false;
        begin += component.size() + 1;
    }
    return true;
}

std::string UpdateFolder::PathOf(std::string_view name) const { return JoinPath(fileSystem.GetUpdateDataPath(), name); }
std::string UpdateFolder::StagingPath() const { return PathOf(StagingName) + "/"; }

bool UpdateFolder::Exists(std::string_view name) const {
    std::error_code error;
    return std::filesystem::exists(PathOf(name), error);
}

// ---- At each start

void UpdateFolder::Recover() {
    if (IsForeign()) return RemoveAll();
    FinishCommit();

    // A list that was interrupted is downloaded anew: it has no digest that could vouch for a resumed one, and trouble
    // with resuming it would cost the player the update at this start.
    std::error_code error;
    std::filesystem::remove(PathOf(NextListName) + PartialSuffix, error);

    // An update that an earlier program has installed belongs to this build from now on.
    if (!Exists(BuildName) && std::filesystem::exists(fileSystem.GetLocalUpdateFile(), error)) (void)RecordBuild();
}

bool UpdateFolder::RecordBuild() const {
    if (WriteFile(PathOf(BuildName), fileSystem.GetPlublishVersion())) return true;
    log::Error("cannot write " + PathOf(BuildName));
    return false;
}

bool UpdateFolder::IsForeign() const {
    const std::string& shipped = fileSystem.GetPlublishVersion();
    std::string text;
    if (engine::ReadFile(PathOf(BuildName), text)) return text != shipped;

    // Earlier programs kept no record. Only an update above the build's version can be meant for it.
    std::string version;
    for (const std::string& path : {PathOf(CommittedListName), fileSystem.GetLocalUpdateFile()}) {
        UpdateList list;
        if (version.empty() && engine::ReadFile(path, text) && list.Parse(text, isPacked).empty())
            version = list.version;
    }
    if (version.empty() && engine::ReadFile(fileSystem.GetLocalVersionFile(), text)) version = Trim(text);
    return !version.empty() && FileSystemUtil::CompareVersion(version, shipped) <= 0;
}

// Every step here can be repeated, because a kill may interrupt it anywhere. The record goes last.
void UpdateFolder::RemoveAll() const {
    log::Info("deleting the update in " + fileSystem.GetUpdateDataPath() + ": it was made for another build");
    std::error_code error;
    std::filesystem::remove(fileSystem.GetLocalVersionFile(), error);
    std::filesystem::remove_all(PathOf(StagingName), error);

    for (const std::string& path : {PathOf(CommittedListName), fileSystem.GetLocalUpdateFile()}) {
        std::string text;
        UpdateList list;
        if (engine::ReadFile(path, text) && list.Parse(text, isPacked).empty())
            for (auto& [name, file] : list.files) std::filesystem::remove(PathOf(name), error);
        std::filesystem::remove(path, error);
    }
    std::filesystem::remove(PathOf(BuildName), error);
}

// ---- Checking files

bool UpdateFolder::IsUsable(const std::string& path, const std::string& name) {
    if (!name.starts_with(ScriptFolder)) return true;

    const std::string problem =
        HotScriptsModule::CheckUpdated(name.substr(ScriptFolder.size()), AsText(MappedFile(path).Bytes()));
    if (!problem.empty()) log::Error("the update is refused, because " + name + " " + problem);
    return problem.empty();
}

// Returns the line of "updates.checked" that vouches for the file as it is now, or an empty string if the file is
// missing or has the wrong size. Moving a file into place does not change its line.
static std::string StampOf(const std::string& path, const Package::UpdateItem& item) {
    std::error_code error;
    const auto size = static_cast<int64_t>(std::filesystem::file_size(path, error));
    if (error || (item.size > 0 && size != item.size)) return {};

    const auto time = std::filesystem::last_write_time(path, error).time_since_epoch().count();
    return error ? "" : item.md5 + " " + std::to_string(size) + " " + std::to_string(time) + " " + item.abName;
}

void UpdateFolder::LoadStamps() {
    if (std::exchange(hasStamps, true)) return;

    std::ifstream file(PathOf(StampsName));
    for (std::string line; std::getline(file, line);) stamps.insert(line);
}

// A stamp that cannot be saved only costs hashing the file again.
void UpdateFolder::Record(const std::string& stamp) {
    LoadStamps();
    if (stamps.insert(stamp).second) std::ofstream(PathOf(StampsName), std::ios::app) << stamp << '\n';
}

bool UpdateFolder::Matches(const std::string& path, const Package::UpdateItem& item) {
    const std::string stamp = StampOf(path, item);
    if (stamp.empty()) return false;

    LoadStamps();
    if (stamps.contains(stamp)) return true;
    if (Md5Hex(MappedFile(path).Bytes()) != item.md5) return false;

    Record(stamp);
    return true;
}

void UpdateFolder::KeepStampsOf(const UpdateList& list) {
    LoadStamps();
    std::string text;
    for (auto& [name, file] : list.files)
        if (const std::string stamp = StampOf(PathOf(name), file); stamps.contains(stamp)) text += stamp + '\n';
    (void)WriteFile(PathOf(StampsName), text); // On failure the old stamps stay, which is harmless.
}

// ---- Staging

void UpdateFolder::BeginStaging(std::span<const Package::UpdateItem> items) {
    namespace fs = std::filesystem;
    std::error_code error;
    fs::remove(PathOf(CommittedListName), error); // A commit that could not be finished is superseded.
    if (!fs::is_directory(PathOf(StagingName), error)) fs::remove(PathOf(StagingName), error);

    std::unordered_set<std::string> kept;
    for (auto& item : items) kept.insert({item.abName, item.abName + PartialSuffix});

    std::vector<fs::path> stale;
    for (fs::recursive_directory_iterator entry(StagingPath(), error), end; entry != end; entry.increment(error))
        if (entry->is_directory(error) || !kept.contains(entry->path().lexically_relative(StagingPath())))
            stale.push_back(entry->path());

    // In reverse, so that folders come after their contents. Removing a folder that is not empty does nothing.
    for (auto path = stale.rbegin(); path != stale.rend(); ++path) fs::remove(*path, error);
}

void UpdateFolder::NoteStaged(const Package::UpdateItem& item) {
    if (const std::string stamp = StampOf(StagingPath() + item.abName, item); !stamp.empty()) Record(stamp);
}

// ---- Committing

bool UpdateFolder::Commit() {
    std::string text;
    UpdateList list;
    const bool isRead = engine::ReadFile(PathOf(NextListName), text) &&
        list.Parse(text, isPacked, fileSystem.GetPlublishVersion()).empty();
    if (!isRead || !HasUsableScripts(list) || !RecordBuild()) return false;

    std::error_code error;
    std::filesystem::rename(PathOf(NextListName), PathOf(CommittedListName), error);
    if (!error) return FinishCommit();

    log::Error("cannot commit the update in " + fileSystem.GetUpdateDataPath() + ": " + error.message());
    return false;
}

// The content would otherwise run with old scripts, which know nothing of it.
bool UpdateFolder::HasUsableScripts(const UpdateList& list) const {
    for (auto& [name, file] : list.files) {
        std::error_code error;
        const std::string staged = StagingPath() + name;
        if (!IsUsable(std::filesystem::exists(staged, error) ? staged : PathOf(name), name)) return false;
    }
    return true;
}

// Every step here can be repeated, because a kill may interrupt it anywhere.
bool UpdateFolder::FinishCommit() {
    std::string text;
    if (!engine::ReadFile(PathOf(CommittedListName), text)) return true;

    UpdateList list;
    if (const std::string problem = list.Parse(text, isPacked, fileSystem.GetPlublishVersion()); !problem.empty()) {
        log::Error(PathOf(CommittedListName) + ": " + problem);
        return false;
    }

    RemoveWithdrawnFiles(list);
    if (!MoveStagedFiles(list)) return false;
    SaveLocalVersion(list.version);

    std::error_code error;
    std::filesystem::rename(PathOf(CommittedListName), fileSystem.GetLocalUpdateFile(), error);
    if (error) {
        log::Error("cannot install " + fileSystem.GetLocalUpdateFile() + ": " + error.message());
        return false;
    }

    std::filesystem::remove_all(StagingPath(), error);
    KeepStampsOf(list);
    return true;
}

// Deletes the files that the installed list names and the new one does not.
void UpdateFolder::RemoveWithdrawnFiles(const UpdateList& list) const {
    std::string text;
    UpdateList installed;
    if (!engine::ReadFile(fileSystem.GetLocalUpdateFile(), text) || !installed.Parse(text, isPacked).empty()) return;

    std::error_code error;
    for (auto& [name, file] : installed.files)
        if (!list.files.Has(name)) std::filesystem::remove(PathOf(name), error);
}

bool UpdateFolder::MoveStagedFiles(const UpdateList& list) const {
    namespace fs = std::filesystem;
    for (auto& [name, file] : list.files) {
        std::error_code error;
        const fs::path staged = StagingPath() + name, target = PathOf(name);
        if (!fs::is_regular_file(staged, error)) continue; // Already installed.

        if (fs::is_directory(target, error)) fs::remove_all(target, error); // Left by an earlier update.
        fs::create_directories(target.parent_path(), error);
        fs::rename(staged, target, error);
        if (error) {
            log::Error("cannot install " + target.string() + ": " + error.message());
            return false;
        }
    }
    return true;
}

void UpdateFolder::SaveLocalVersion(const std::string& version) const {
    if (version.empty() || version == fileSystem.GetPlublishVersion()) return;

    const std::string& path = fileSystem.GetLocalVersionFile();
    if (!WriteFile(path, version)) log::Warning("save local version failed:" + path);
}

}
