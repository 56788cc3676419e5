#include "startup/update/DownloadContent.h"

#include "engine/base/Log.h"
#include "engine/base/MappedFile.h"
#include "engine/base/Md5.h"
#include "engine/base/Numbers.h"
#include "engine/base/Paths.h"

#include <algorithm>
#include <filesystem>
#include <limits>

namespace morvane {

// The stamp is 32 decimal digits that count 100-nanosecond ticks since the year 1.
static constexpr int64_t StampSize = 32, TicksPerSecond = 10'000'000, TicksOf1970 = 621'355'968'000'000'000;
static constexpr int64_t LatestTime = (std::numeric_limits<int64_t>::max() - TicksOf1970) / TicksPerSecond;

static std::string ToStamp(int64_t time) {
    if (time > LatestTime) time = 0; // The server may send any date. The file is then not resumed.
    std::string digits = std::to_string(TicksOf1970 + time * TicksPerSecond);
    return std::string(StampSize - digits.size(), '0') + digits;
}

// Returns 0 unless the text is exactly what ToStamp writes: after a kill, the file's own data may end in digits.
static int64_t FromStamp(const std::string& stamp) {
    const int64_t ticks = ParseNumber<int64_t>(stamp).value_or(0);
    if (ticks <= TicksOf1970) return 0;

    const int64_t time = (ticks - TicksOf1970) / TicksPerSecond;
    return time > 0 && ToStamp(time) == stamp ? time : 0;
}

DownloadContent::DownloadContent(std::string fileName, uint64_t roomToLeave)
    : m_strFile(std::move(fileName)), m_strTempFile(m_strFile + ".download"), m_lRoomToLeave(roomToLeave) {
    std::ifstream file(m_strTempFile, std::ios::binary | std::ios::ate);
    const int64_t length = file ? static_cast<int64_t>(file.tellg()) - StampSize : 0;
    if (length <= 0) return;

    std::string stamp(StampSize, ' ');
    file.seekg(length).read(stamp.data(), StampSize);
    m_lLastModified = FromStamp(stamp);
    if (m_lLastModified) m_lLastTimeCompletedLength = length;
}

bool DownloadContent::Begin(int64_t position, int64_t lastModified) {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(m_strFile).parent_path(), error);
    if (!error) m_Stream.open(m_strTempFile, std::ios::binary | (position > 0 ? std::ios::in : std::ios::trunc));

    m_Stream.seekp(position);
    m_lLength = position;
    m_strStamp = ToStamp(lastModified);
    if (position > 0 ? m_Stream.good() : Write("")) return true; // a file that is continued has its stamp

    log::Error("[Assets] File Load Error : " + m_strFile);
    return false;
}

bool DownloadContent::HasRoom(size_t size) const {
    std::error_code error;
    const auto disk = std::filesystem::space(std::filesystem::path(m_strTempFile).parent_path(), error);
    return error || disk.available >= size + m_lRoomToLeave;
}

bool DownloadContent::Write(std::string_view bytes) {
    if (!HasRoom(bytes.size())) return false;

    m_Stream.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    m_Stream.write(m_strStamp.data(), StampSize).flush();
    if (!m_Stream) return false;

    m_lLength += static_cast<int64_t>(bytes.size());
    m_Stream.seekp(m_lLength); // The next bytes replace the stamp.
    return true;
}

bool DownloadContent::HasMd5(const std::string& md5) {
    const MappedFile file(m_strTempFile);
    const auto length = static_cast<size_t>(m_lLength); // Without the stamp.
    return file.Bytes().size() >= length && Md5Hex(file.Bytes().first(length)) == FoldPath(md5);
}

bool DownloadContent::Complete() {
    m_Stream.close();
    std::error_code error;
    std::filesystem::resize_file(m_strTempFile, static_cast<uintmax_t>(m_lLength), error);
    if (!error) std::filesystem::rename(m_strTempFile, m_strFile, error);
    return !error;
}

void DownloadContent::Keep() {
    m_Stream.close();
    if (m_Stream) return;

    // A write has failed, so the disk is probably full: give up some data to make room for the stamp.
    std::error_code error;
    const auto size = static_cast<int64_t>(std::filesystem::file_size(m_strTempFile, error));
    const int64_t kept = std::max<int64_t>(0, std::min(size, m_lLength) - StampSize);
    std::filesystem::resize_file(m_strTempFile, static_cast<uintmax_t>(kept), error);
    std::ofstream(m_strTempFile, std::ios::binary | std::ios::app) << m_strStamp;
}

void DownloadContent::Discard() {
    m_Stream.close();
    std::error_code error;
    std::filesystem::remove(m_strTempFile, error);
}

}
