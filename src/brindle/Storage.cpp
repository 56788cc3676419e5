/*
 * Finds the package entry or plain file behind a name and reads from it. Size and Read ask
 * FindEntry first and turn to FindFile only if it finds nothing, so a damaged entry is an error
 * and no file takes its place. Plain files stay open in a list that Read reorders and KeepOpen
 * trims. Loaded packages share one vector with those being created, and isLoaded tells them apart.
 */
#include "brindle/Storage.h"

#include "engine/base/Paths.h"

#include <algorithm>
#include <fcntl.h>
#include <unistd.h>

namespace brindle {

void Storage::SetFolders(std::string application, std::string streaming, std::string persistent) {
    applicationFolder = std::move(application);
    streamingFolder = std::move(streaming);
    persistentFolder = std::move(persistent);
}

// ---- Names

Package::Entry* Storage::FindEntry(std::string_view name) {
    if (!arePackagesRead) return nullptr;
    // Newest first, so a package loaded later overrides entries of the same name in earlier ones.
    for (auto package = packages.rbegin(); package != packages.rend(); ++package)
        if ((*package)->isLoaded)
            if (Package::Entry* entry = (*package)->Find(name)) return entry;

    // A name can also lead through a package's path: with a package at /s/a.pak, "/s/a.pak/b"
    // means its entry "b". Testing for the slash keeps "/s/a.pak2/b" from matching.
    const std::string full = PackagePath(name);
    for (auto& package : packages) {
        const std::string& path = package->path;
        if (package->isLoaded && full.size() > path.size() && full[path.size()] == '/' && full.starts_with(path))
            return package->Find(std::string_view(full).substr(path.size() + 1));
    }
    return nullptr;
}

std::string Storage::FindFile(std::string_view name, bool isComplete, struct stat& status) const {
    auto isFile = [&](const std::string& path) {
        return !path.empty() && stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode);
    };
    // A complete name is looked up in one place only, without the search through the folders
    // below.
    if (isComplete) {
        std::string path = name.starts_with('/') ? std::string(name) : engine::JoinPath(streamingFolder, name);
        return isFile(path) ? path : std::string();
    }

    // The order matters: a file in the persistent folder hides those of the same name in the other
    // two.
    for (auto* folder : {&persistentFolder, &streamingFolder, &applicationFolder})
        if (std::string path = engine::JoinPath(*folder, name); isFile(path)) return path;
    return {};
}

int64_t Storage::Size(std::string_view name, bool isComplete) {
    if (Package::Entry* entry = FindEntry(name))
        return Package::Verify(*entry) ? static_cast<int64_t>(entry->stored.size()) : -1;
    struct stat status;
    // FindFile runs first and fills `status`, which is read only if a file was found.
    return FindFile(name, isComplete, status).empty() ? -1 : status.st_size;
}

int64_t Storage::Read(std::string_view name, bool isComplete, size_t offset, std::span<uint8_t> target) {
    if (Package::Entry* entry = FindEntry(name))
        return Package::Verify(*entry) ? static_cast<int64_t>(Package::Read(*entry, offset, target)) : -1;

    struct stat status;
    std::string path = FindFile(name, isComplete, status);
    if (path.empty()) return -1;

    // A file replaced under the same path has another inode and is opened anew. The old handle
    // then drifts to the end of the list until it is closed.
    auto file = std::find_if(openFiles.begin(), openFiles.end(), [&](const OpenFile& file) {
        return file.path == path && file.device == status.st_dev && file.number == status.st_ino;
    });
    if (file == openFiles.end()) {
        int handle = open(path.c_str(), O_RDONLY | O_CLOEXEC);
        if (handle < 0) return -1;
        openFiles.push_front({path, handle, status.st_dev, status.st_ino});
    } else openFiles.splice(openFiles.begin(), openFiles, file);

    // Both branches above leave the file at the front. pread takes its own offset, so reads
    // sharing a handle don't disturb each other, and it returns 0 at the end of the file.
    auto size = pread(openFiles.front().handle, target.data(), target.size(), static_cast<off_t>(offset));
    // Trims only after the read, because a limit of 0 closes the file just used.
    KeepOpen(openFileLimit);
    return size;
}

void Storage::KeepOpen(size_t fileCount) {
    openFileLimit = fileCount;
    for (; openFiles.size() > openFileLimit; openFiles.pop_back()) close(openFiles.back().handle);
}

// ---- Packages

std::string Storage::PackagePath(std::string_view file) const {
    return file.starts_with('/') ? std::string(file) : engine::JoinPath(streamingFolder, file);
}

// Ids start at 1. The reference survives growth of the vector, which holds pointers.
Package& Storage::AddPackage(std::unique_ptr<Package> package) {
    package->id = ++lastId;
    return *packages.emplace_back(std::move(package));
}

Package* Storage::Load(std::string_view file) {
    auto package = Package::Open(PackagePath(file));
    if (!package) return nullptr;

    // Runs only once the new package is open. Pointers to the old package and its entries are
    // invalid afterwards.
    std::erase_if(packages, [&](auto& old) { return old->isLoaded && old->path == package->path; });
    return &AddPackage(std::move(package));
}

void Storage::Unload(std::string_view file) {
    while (Package* package = FindPackage(file)) Remove(*package);
}

void Storage::UnloadAll() {
    std::erase_if(packages, [](auto& package) { return package->isLoaded; });
}

void Storage::Remove(const Package& package) {
    std::erase_if(packages, [&](auto& other) { return other.get() == &package; });
}

Package* Storage::FindPackage(std::string_view file) {
    // Newest first. The test for an empty path keeps packages without a path from matching.
    auto found = std::find_if(packages.rbegin(), packages.rend(),
        [path = PackagePath(file)](auto& package) { return !path.empty() && package->path == path; });
    return found == packages.rend() ? nullptr : found->get();
}

Package* Storage::FindPackage(uint32_t id) {
    auto found = std::find_if(packages.begin(), packages.end(), [id](auto& package) { return package->id == id; });
    return found == packages.end() ? nullptr : found->get();
}

}
