#pragma once

#include "brindle/Package.h"

#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <sys/stat.h>
#include <vector>

namespace brindle {

// Resolves names to the entries of the open packages, or else to plain files under the host's folders. Brindle.h
// describes the rules.
class Storage {
public:
    void SetFolders(std::string application, std::string streaming, std::string persistent);

    // Both return -1 if the file is missing or damaged.
    int64_t Size(std::string_view name, bool isComplete);
    int64_t Read(std::string_view name, bool isComplete, size_t offset, std::span<uint8_t> target);

    bool arePackagesRead = true;
    void KeepOpen(size_t fileCount); // Sets how many plain files stay open between reads.

    // Returns null if the file is not a valid package; one already loaded from that path then stays.
    Package* Load(std::string_view file);
    void Unload(std::string_view file);
    void UnloadAll(); // Packages being created are kept.
    Package* FindPackage(std::string_view file);
    Package* FindPackage(uint32_t id);
    Package& AddPackage(std::unique_ptr<Package> package);
    void Remove(const Package& package);

private:
    struct OpenFile {
        std::string path;
        int handle;
        dev_t device; // With `number`, detects that the file has been replaced.
        ino_t number;
    };

    Package::Entry* FindEntry(std::string_view name);
    // Returns the path of the plain file that a name resolves to, or an empty string.
    std::string FindFile(std::string_view name, bool isComplete, struct stat& status) const;
    std::string PackagePath(std::string_view file) const;

    std::string applicationFolder, streamingFolder, persistentFolder;
    std::vector<std::unique_ptr<Package>> packages; // Newest last.
    uint32_t lastId = 0;
    std::list<OpenFile> openFiles; // Most recently used first.
    size_t openFileLimit = 0;
};

}
