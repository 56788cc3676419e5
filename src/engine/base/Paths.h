#pragma once

#include <span>
#include <string>
#include <string_view>

namespace engine {

// The one way to join a name from outside to a folder. Answers an empty text for a name that could leave the folder:
// an absolute one, one with "..", a backslash, a drive or a zero byte. `folder` comes from the program itself.
std::string JoinPath(std::string_view folder, std::string_view name);

// How names of content are compared: in lower case, with / between folders.
std::string FoldPath(std::string_view path);

// Writes beside the file first and then takes its place, so that a crash never leaves half a file.
bool WriteFile(const std::string& path, std::string_view contents);
bool WriteFile(const std::string& path, std::span<const std::string_view> pieces); // one after the other
// False if there is no such file or it can't be read; `contents` is then empty.
bool ReadFile(const std::string& path, std::string& contents);

}
