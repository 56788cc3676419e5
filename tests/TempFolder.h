#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

// An empty folder of its own for a test, gone with all it holds at the test's end.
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
