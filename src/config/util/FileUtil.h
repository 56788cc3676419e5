#pragma once

#include <string>
#include <vector>

namespace morvane {

// Reads and writes whole text files, for tools. I/O errors throw std::filesystem::filesystem_error.
namespace FileUtil {

std::string ReadFile(const std::string& path);                             // Every line of the result ends in "\n".
std::vector<std::string> GetDirectoryFilesName(const std::string& folder); // Sorted by name.
// Creates or replaces FOLDER/NAME.EXTENSION, and appends a newline to the content.
void WriteFile(
    const std::string& folder, const std::string& name, const std::string& content, const std::string& extension);

}

}
