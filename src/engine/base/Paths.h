#pragma once

#include <span>
#include <string>
#include <string_view>

namespace engine {

// Joins an untrusted name to a trusted folder. Returns an empty string if the name could escape the folder: if it is
// absolute, or contains "..", a backslash, a drive letter or a zero byte.
[[nodiscard]] std::string JoinPath(std::string_view folder, std::string_view name);

// Normalizes a content path for comparison: lower case, with forward slashes.
std::string FoldPath(std::string_view path);

// Writes to a temporary file and renames it, so that a crash never leaves a partial file. Creates missing folders.
[[nodiscard]] bool WriteFile(const std::string& path, std::string_view contents);
[[nodiscard]] bool WriteFile(const std::string& path, std::span<const std::string_view> pieces);
// Returns false and clears `contents` if the file is missing or unreadable.
[[nodiscard]] bool ReadFile(const std::string& path, std::string& contents);

// For tools, examples and tests, which cannot continue without the file. These throw std::runtime_error.
void WriteFileOrThrow(const std::string& path, std::string_view contents);
std::string ReadFileOrThrow(const std::string& path);

}
