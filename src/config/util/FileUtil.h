#pragma once

#include <string>
#include <vector>

namespace morvane {

// Whole text files, for tools. What the disk refuses throws std::filesystem::filesystem_error.
namespace FileUtil {

std::string ReadFile(const std::string& path); // every line ends in "\n", whatever ends it in the file
std::vector<std::string> GetDirectoryFilesName(const std::string& folder); // in the order of the alphabet
// Makes or replaces FOLDER/NAME.EXTENSION, with a line end behind the content.
void WriteFile(
    const std::string& folder, const std::string& name, const std::string& content, const std::string& extension);

}

}
