#pragma once

#include "core/Engine.h"
#include "engine/assets/Stream.h"
#include "engine/base/Ref.h"

namespace morvane {

class AFileSystem;

enum class SeekOrigin { Begin, Current, End };

// An entry of the open packages, read piece by piece through the storage of a file system.
class PackageStream : public Stream {
public:
    PackageStream(AFileSystem* pFileSystem, std::string strFile);

    int64_t Length() override; // asked for once
    int64_t Position() const override { return m_nPosition; }
    void Position(int64_t position) override { Seek(position, SeekOrigin::Begin); }
    size_t Read(std::span<uint8_t> buffer) override;
    // Answers the position, which stays for a target outside the entry. Its very end is only reached from the
    // beginning.
    int64_t Seek(int64_t offset, SeekOrigin origin);

private:
    Ref<AFileSystem> m_pFileSystem;
    std::string m_strFile;
    int64_t m_nLength = -1, m_nPosition = 0;
};

}
