#pragma once

#include "core/Engine.h"
#include "engine/assets/Stream.h"
#include "engine/base/Ref.h"

namespace morvane {

class AFileSystem;

enum class SeekOrigin { Begin, Current, End };

// A read-only stream over one entry of the open packages, read through a file system's storage.
class PackageStream : public Stream {
public:
    PackageStream(AFileSystem* pFileSystem, std::string strFile);

    int64_t Length() override; // cached after the first call
    int64_t Position() const override { return m_nPosition; }
    void Position(int64_t position) override { Seek(position, SeekOrigin::Begin); }
    size_t Read(std::span<uint8_t> buffer) override;
    // Returns the new position; a target outside the entry is ignored. Only SeekOrigin::Begin can reach the very end.
    int64_t Seek(int64_t offset, SeekOrigin origin);

    bool CanRead() const { return true; }
    bool CanSeek() const { return true; }
    bool CanWrite() const { return false; }
    void Flush() {}
    // Both throw std::logic_error.
    void SetLength(int64_t length);
    void Write(std::span<const uint8_t> buffer);

private:
    Ref<AFileSystem> m_pFileSystem;
    std::string m_strFile;
    int64_t m_nLength = -1, m_nPosition = 0;
};

}
