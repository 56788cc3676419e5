#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

namespace engine {

// A read-only memory-mapped file. The file must not be truncated while it is mapped; replacing it by a rename is safe.
class MappedFile {
public:
    MappedFile() = default;
    explicit MappedFile(const std::string& path); // empty if there is no such file
    ~MappedFile();
    MappedFile(const MappedFile&) = delete;

    std::span<const uint8_t> Bytes() const { return {data, size}; }

private:
    uint8_t* data = nullptr;
    size_t size = 0;
};

}
