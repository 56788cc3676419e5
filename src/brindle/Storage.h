#pragma once

#include "brindle/Package.h"

#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <sys/stat.h>
#include <vector>

namespace brindle {

// Everything that can be read by name: the entries of the open packages, then plain files below the host's folders.
// Brindle.h tells how names are resolved.
class Storage {
public:
    void SetFolders(std::string application, std::string streaming, std::string persistent);

    // -1 if there is no such file, or if it is damaged.
    int64_t Size(std::string_view name, bool isComplete);
    int64_t Read(std::string_view name, bool isComplete, size_t offset, std::span<uint8_t> target);

    bool arePackagesRead = true;
    void KeepOpen(size_t fileCount); // plain files, between two reads

    Package* Load(std::string_view file); // null if it is no sound package; an older one of that name then stays
    void Unload(std::string_view file);
    void UnloadAll(); // all that were loaded
    Package* FindPackage(std::string_view file);
    Package* FindPackage(uint32_t id);
    Package& AddPackage(std::unique_ptr<Package> package);
    void Remove(const Package& package);

private:
    struct OpenFile {
        std::string path;
        int handle;
        dev_t device; // with the number: another file may have taken the path meanwhile
        ino_t number;
    };

    Package::Entry* FindEntry(std::string_view name);
    // The plain file that a name leads to; an empty text if there is none.
    std::string FindFile(std::string_view name, bool isComplete, struct stat& status) const;
    std::string PackagePath(std::string_view file) const;

    std::string applicationFolder, streamingFolder, persistentFolder;
    std::vector<std::unique_ptr<Package>> packages; // the newest last
    uint32_t lastId = 0;
    std::list<OpenFile> openFiles; // the last used first
    size_t openFileLimit = 0;
};

}
