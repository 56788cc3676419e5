/*
 * Presents a file of the file system as a read-only stream, fetching each block on demand and
 * keeping only a position and the length.
 */
#include "framework/filesystem/PackageStream.h"

#include "engine/base/Log.h"
#include "framework/filesystem/AFileSystem.h"
#include <stdexcept>

namespace morvane {

PackageStream::PackageStream(AFileSystem* pFileSystem, std::string strFile)
    : m_pFileSystem(pFileSystem), m_strFile(std::move(strFile)) {}

int64_t PackageStream::Length() {
    // A negative length means not asked yet. A failed query is stored as 0, so the stream then
    // reads as empty.
    if (m_nLength < 0 && m_pFileSystem) {
        m_nLength = std::max(m_pFileSystem->GetFileSize(m_strFile, true), 0);
        if (m_pFileSystem->isEnableDebug()) log::Info(m_strFile + " length:" + std::to_string(m_nLength));
    }
    return std::max<int64_t>(m_nLength, 0);
}

size_t PackageStream::Read(std::span<uint8_t> buffer) {
    int64_t rest = Length() - m_nPosition;
    if (!m_pFileSystem || rest <= 0) return 0;

    buffer = buffer.first(std::min(buffer.size(), static_cast<size_t>(rest)));
    // A negative count is taken as nothing read, so the position never moves back.
    int count = std::max(m_pFileSystem->ReadBuffer(m_strFile, buffer, static_cast<int>(m_nPosition), true), 0);
    m_nPosition += count;
    return static_cast<size_t>(count);
}

int64_t PackageStream::Seek(int64_t offset, SeekOrigin origin) {
    int64_t end = Length();
    int64_t start = origin == SeekOrigin::Begin ? 0 : origin == SeekOrigin::Current ? m_nPosition : end;
    // Compared without adding, so a huge offset cannot overflow. A target outside the file leaves
    // the position unchanged; the end itself is accepted only from Begin.
    bool isInside = offset >= -start && offset < end - start;
    if (isInside || (origin == SeekOrigin::Begin && offset == end)) m_nPosition = start + offset;
    return m_nPosition;
}

void PackageStream::SetLength(int64_t) { throw std::logic_error("a package stream is read-only"); }
// Throws through SetLength.
void PackageStream::Write(std::span<const uint8_t>) { SetLength(0); }

}
