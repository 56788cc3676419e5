#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

namespace engine {

// A file mapped into memory. It must not be cut while it is open; one that takes its place under the same name does no
// harm.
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
