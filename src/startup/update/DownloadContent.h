#pragma once

#include "core/Engine.h"

#include <cstdint>
#include <fstream>
#include <string>
#include <string_view>

namespace morvane {

// The local side of a transfer. Collects the bytes beside the target file, and puts them in its place when all are
// there. What a broken transfer leaves ends in a stamp: the time of the server's file, by which the next one can ask
// whether the rest still fits.
class DownloadContent {
public:
    explicit DownloadContent(std::string fileName); // finds what an earlier transfer left

    int64_t lastModified() const { return m_lLastModified; }                       // of what is left; 0: nothing
    int64_t lastTimeCompletedLength() const { return m_lLastTimeCompletedLength; } // how much of it there is

    bool Begin(int64_t position); // goes on from there; what lay behind is gone
    bool Write(std::string_view bytes);
    // Answer false if there was an error on the disk.
    bool Complete();
    void Keep(int64_t lastModified); // for the next transfer
    void Discard();

    int64_t Length() const { return m_lLength; }
    bool HasMd5(const std::string& md5); // of all that was written

private:
    std::string fileFullName, tempFileFullName;
    int64_t m_lLastModified = 0, m_lLastTimeCompletedLength = 0;
    std::ofstream fileStream;
    int64_t m_lLength = 0;
};

}
