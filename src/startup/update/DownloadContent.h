#pragma once

#include "core/Engine.h"

#include <cstdint>
#include <fstream>
#include <string>
#include <string_view>

namespace morvane {

// The disk side of a transfer. Writes to a temporary file beside the target, and renames it when it is complete. The
// temporary file ends in a resume stamp, the server's last-modified time, with which the next transfer asks whether it
// can continue. The stamp is renewed with each write, so that it is there even if the process is killed.
class DownloadContent {
public:
    // Reads the resume stamp of an earlier transfer, if any. A write fails rather than leave fewer free bytes on the
    // disk than `roomToLeave`.
    explicit DownloadContent(std::string fileName, uint64_t roomToLeave = 0);

    int64_t lastModified() const { return m_lLastModified; } // The stamp's time; 0 if there is nothing to resume.
    int64_t lastTimeCompletedLength() const { return m_lLastTimeCompletedLength; } // The bytes that can be resumed.

    // These three return false on a disk error.
    [[nodiscard]] bool Begin(int64_t position, int64_t lastModified); // Continues the temporary file at `position`.
    [[nodiscard]] bool Write(std::string_view bytes);
    [[nodiscard]] bool Complete();

    void Keep(); // Closes the file, to be resumed later.
    void Discard();

    int64_t Length() const { return m_lLength; }
    bool HasMd5(const std::string& md5); // Hashes the temporary file. Digits may be in either case.

private:
    bool HasRoom(size_t size) const;

    std::string m_strFile, m_strTempFile;
    uint64_t m_lRoomToLeave;
    int64_t m_lLastModified = 0, m_lLastTimeCompletedLength = 0;
    std::string m_strStamp;
    std::ofstream m_Stream;
    int64_t m_lLength = 0;
};

}
