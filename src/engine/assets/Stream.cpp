#include "engine/assets/Stream.h"

#include <filesystem>

namespace engine {

FileStream::FileStream(const std::string& path) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error)) return;
    file.open(path, std::ios::binary | std::ios::ate);
    if (file) length = file.tellg();
}

void FileStream::Position(int64_t newPosition) {
    if (newPosition >= 0 && newPosition <= length) position = newPosition;
}

size_t FileStream::Read(std::span<uint8_t> buffer) {
    file.clear();
    file.seekg(position);
    file.read(reinterpret_cast<char*>(buffer.data()), static_cast<std::streamsize>(buffer.size()));
    position += file.gcount();
    return static_cast<size_t>(file.gcount());
}

}
