/*
 * Checks and normalizes path texts, and moves whole files to and from memory. Both forms of
 * WriteFile end in the one that takes pieces, which, like ReadFile, reports failure by its result.
 * The OrThrow forms wrap these two and turn a false result into an exception.
 */
#include "engine/base/Paths.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <stdexcept>

namespace engine {

std::string JoinPath(std::string_view folder, std::string_view name) {
    // The length 3 is given because the zero byte would otherwise end the literal early.
    if (name.empty() || name.front() == '/' || name.find_first_of(std::string_view("\\:\0", 3)) != name.npos) return {};
    // Only a whole element counts: "a/../b" is refused at its second element, while "a..b" passes.
    for (size_t begin = 0; begin <= name.size();) {
        size_t end = std::min(name.find('/', begin), name.size());
        if (name.substr(begin, end - begin) == "..") return {};
        begin = end + 1;
    }

    std::string path(folder);
    if (!path.empty() && path.back() != '/') path += '/';
    return path.append(name);
}

std::string FoldPath(std::string_view path) {
    std::string folded(path);
    for (char& c : folded) {
        if (c == '\\') c = '/';
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    }
    return folded;
}

bool WriteFile(const std::string& path, std::string_view contents) { return WriteFile(path, std::span(&contents, 1)); }

bool WriteFile(const std::string& path, std::span<const std::string_view> pieces) {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);

    std::string draft = path + ".new";
    std::ofstream file(draft, std::ios::binary);
    for (std::string_view piece : pieces) file.write(piece.data(), static_cast<std::streamsize>(piece.size()));
    // Closing flushes the last bytes, so a full disk shows in `file` before the rename can replace
    // the old file.
    file.close();

    if (file) std::filesystem::rename(draft, path, error);
    if (file && !error) return true;
    std::filesystem::remove(draft, error);
    return false;
}

bool ReadFile(const std::string& path, std::string& contents) {
    contents.clear();
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    std::error_code error;
    // On Linux a folder can open as a stream too, but its size would mean nothing.
    if (!file || !std::filesystem::is_regular_file(path, error)) return false;

    contents.resize(static_cast<size_t>(file.tellg()));
    file.seekg(0);
    if (file.read(contents.data(), static_cast<std::streamsize>(contents.size()))) return true;
    contents.clear();
    return false;
}

void WriteFileOrThrow(const std::string& path, std::string_view contents) {
    if (!WriteFile(path, contents)) throw std::runtime_error(path + " can't be written");
}

std::string ReadFileOrThrow(const std::string& path) {
    std::string contents;
    if (!ReadFile(path, contents)) throw std::runtime_error(path + " can't be read");
    return contents;
}

}
