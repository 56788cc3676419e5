#pragma once

#include "engine/base/MappedFile.h"

namespace engine {

// A seekable source of bytes, such as a file or an entry of a package.
class Stream {
public:
    virtual ~Stream() = default;

    virtual int64_t Length() = 0; // 0 if there is nothing to read
    virtual int64_t Position() const = 0;
    virtual void Position(int64_t position) = 0; // ignores positions outside the stream
    // Reads up to buffer.size() bytes and returns how many were read.
    virtual size_t Read(std::span<uint8_t> buffer) = 0;
};

class FileStream : public Stream {
public:
    explicit FileStream(const std::string& path) : file(path) {}

    int64_t Length() override { return static_cast<int64_t>(file.Bytes().size()); }
    int64_t Position() const override { return position; }
    void Position(int64_t newPosition) override;
    size_t Read(std::span<uint8_t> buffer) override;

private:
    MappedFile file;
    int64_t position = 0;
};

}
