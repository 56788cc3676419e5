/*
 * Loads text files with uniform line ends, lists a folder and writes exported text. Nothing is
 * kept between calls, and a failed read or write throws with the path in the exception.
 */
#include "config/util/FileUtil.h"

#include "core/Engine.h"
#include "core/Logger.h"
#include "engine/base/Paths.h"

#include <algorithm>
#include <filesystem>

namespace morvane::FileUtil {

using std::filesystem::filesystem_error;

std::string ReadFile(const std::string& path) {
    std::string bytes, text;
    if (!engine::ReadFile(path, bytes))
        throw filesystem_error("can't be read", path, std::make_error_code(std::errc::no_such_file_or_directory));

    // Turns "\r\n" and a lone "\r" into "\n": "a\r\nb\rc" becomes "a\nb\nc\n". The extra step over
    // "\n" keeps a pair from counting as two line ends. An empty file stays empty.
    for (size_t i = 0; i < bytes.size(); ++i) {
        const bool isLineEnd = bytes[i] == '\r' || bytes[i] == '\n';
        if (bytes[i] == '\r' && i + 1 < bytes.size() && bytes[i + 1] == '\n') ++i;
        text += isLineEnd ? '\n' : bytes[i];
    }
    if (!text.empty() && text.back() != '\n') text += '\n';
    return text;
}

std::vector<std::string> GetDirectoryFilesName(const std::string& folder) {
    std::vector<std::string> names;
    if (!std::filesystem::is_directory(folder)) return names;
    for (auto& entry : std::filesystem::directory_iterator(folder))
        if (entry.is_regular_file()) names.push_back(entry.path().filename());
    // A directory iterator has no defined order, so sorting makes the result repeatable.
    std::ranges::sort(names);
    return names;
}

void WriteFile(
    const std::string& folder, const std::string& name, const std::string& content, const std::string& extension) {
    const std::string path = folder + "/" + name + "." + extension;
    if (!engine::WriteFile(path, content + "\n"))
        throw filesystem_error("can't be written", path, std::make_error_code(std::errc::io_error));
    Logger::Error("模板导出成功:" + path); // An error, so that it stands out in the log.
}

}
