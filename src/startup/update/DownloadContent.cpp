#include "startup/update/DownloadContent.h"

#include "engine/base/MappedFile.h"
#include "engine/base/Numbers.h"
#include "startup/native/GameDelegate.h"

#include <filesystem>

namespace morvane {

// The stamp counts tenths of a microsecond since the year 1, in so many digits.
static constexpr int64_t StampSize = 32, TicksPerSecond = 10'000'000, TicksOf1970 = 621'355'968'000'000'000;

static std::string ToStamp(int64_t time) {
    std::string digits = std::to_string(TicksOf1970 + time * TicksPerSecond);
    return std::string(StampSize - digits.size(), '0') + digits;
}
// 0 if it is none. Digits of the file itself could stand there: only what ToStamp writes counts.
static int64_t FromStamp(const std::string& stamp) {
    const int64_t ticks = ParseNumber<int64_t>(stamp).value_or(0);
    const int64_t time = (ticks - TicksOf1970) / TicksPerSecond;
    return time > 0 && ToStamp(time) == stamp ? time : 0;
}

DownloadContent::DownloadContent(std::string fileName)
    : fileFullName(std::move(fileName)), tempFileFullName(fileFullName + ".download") {
    std::ifstream file(tempFileFullName, std::ios::binary | std::ios::ate);
    const int64_t length = file ? static_cast<int64_t>(file.tellg()) - StampSize : 0;
    if (length <= 0) return;
    std::string stamp(StampSize, ' ');
    file.seekg(length).read(stamp.data(), StampSize);
    m_lLastModified = FromStamp(stamp);
    if (m_lLastModified) m_lLastTimeCompletedLength = length;
}

bool DownloadContent::Begin(int64_t position) {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(fileFullName).parent_path(), error);
    if (position > 0) std::filesystem::resize_file(tempFileFullName, static_cast<uintmax_t>(position), error);
    fileStream.open(tempFileFullName, std::ios::binary | (position > 0 ? std::ios::app : std::ios::trunc));
    m_lLength = position;
    return !error && fileStream;
}

bool DownloadContent::Write(std::string_view bytes) {
    fileStream.write(bytes.data(), static_cast<std::streamsize>(bytes.size())).flush();
    m_lLength += static_cast<int64_t>(bytes.size());
    return static_cast<bool>(fileStream);
}

bool DownloadContent::HasMd5(const std::string& md5) {
    return GameDelegate::Md5(MappedFile(tempFileFullName).Bytes()) == md5;
}

bool DownloadContent::Complete() {
    fileStream.close();
    std::error_code error;
    std::filesystem::rename(tempFileFullName, fileFullName, error);
    return !error;
}

void DownloadContent::Keep(int64_t lastModified) {
    fileStream.clear(); // even if the disk is full, that may have changed
    Write(ToStamp(lastModified));
    fileStream.close();
}

void DownloadContent::Discard() {
    fileStream.close();
    std::error_code error;
    std::filesystem::remove(tempFileFullName, error);
}

}
