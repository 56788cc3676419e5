#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

// A unique empty folder for a test, deleted with its contents on destruction.
class TempFolder {
public:
    TempFolder() {
        std::string pattern = std::filesystem::temp_directory_path() / "morvane-XXXXXX";
        if (!mkdtemp(pattern.data())) std::abort();
        path = pattern + "/";
    }
    ~TempFolder() { std::filesystem::remove_all(path); }
    TempFolder(const TempFolder&) = delete;

    std::string operator/(const std::string& name) const { return path + name; }

private:
    std::string path;
};
