#pragma once

#include "framework/filesystem/UpdateList.h"

#include <span>
#include <unordered_set>

namespace morvane {

class AFileSystem;

// The player's update folder. Installs an update so that its files and its list take effect together, even if the
// process is killed at any moment:
//
//  1. The new list is downloaded as "updates.next" and its files into "updates.staged/". The game does not see them.
//  2. Renaming the list to "updates.commit" commits the update in one atomic step.
//  3. The files move into place, and the list becomes "updates.json". If this is interrupted, the next start finishes
//     it before anything is read.
//
// "updates.checked" records the size and time of each file whose digest has been checked, so that it is hashed once.
// "updates.build" holds the version of the build that the update was made for; under another build it is deleted.
class UpdateFolder {
public:
    static constexpr const char *NextListName = "updates.next", *DownloadCatchName = "download.catch";

    explicit UpdateFolder(const AFileSystem& files);

    // Returns whether a list may name a file so: the path stays in the folder, fits the file system, and is not one of
    // the updater's own files.
    static bool IsValidName(std::string_view name);

    std::string PathOf(std::string_view name) const; // Returns the path of an installed file.
    std::string StagingPath() const;
    bool Exists(std::string_view name) const;
    // Returns false, and logs why, for a script file that this build would not run. Other files are always usable.
    static bool IsUsable(const std::string& path, const std::string& name);

    // Return whether the file is there with the item's size and digest.
    bool Matches(const std::string& path, const Package::UpdateItem& item);
    bool IsInstalled(const Package::UpdateItem& item) { return Matches(PathOf(item.abName), item); }
    bool IsStaged(const Package::UpdateItem& item) { return Matches(StagingPath() + item.abName, item); }

    // Begins an update that will stage these files. Deletes whatever else earlier attempts have left, but keeps their
    // finished and partial downloads of these.
    void BeginStaging(std::span<const Package::UpdateItem> items);
    void NoteStaged(const Package::UpdateItem& item); // Records a download whose digest the caller has checked.

    // Steps 2 and 3. Call when every file of "updates.next" is installed or staged. Refuses an update whose scripts
    // would not run.
    [[nodiscard]] bool Commit();
    void Recover(); // Call at each start. Deletes another build's update, or else finishes a committed one.

private:
    bool FinishCommit();      // Step 3, if an update is committed. Errors are logged.
    bool IsForeign() const;   // The update was made for another build.
    bool RecordBuild() const; // Notes that the update belongs to this build. Logs a failure.
    void RemoveAll() const;
    bool HasUsableScripts(const UpdateList& list) const;

    void Record(const std::string& stamp);
    void LoadStamps();
    void KeepStampsOf(const UpdateList& list);
    void RemoveWithdrawnFiles(const UpdateList& list) const;
    bool MoveStagedFiles(const UpdateList& list) const;
    void SaveLocalVersion(const std::string& version) const;

    const AFileSystem& fileSystem;
    const bool isPacked;
    std::unordered_set<std::string> stamps; // The lines of "updates.checked".
    bool hasStamps = false;
};

}
