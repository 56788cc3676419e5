/*
 * Reads a mapped file through a cursor kept between 0 and the length, so Read can take the rest
 * without a check and returns 0 at the end.
 */
#include "engine/assets/Stream.h"

#include <algorithm>

namespace engine {

void FileStream::Position(int64_t newPosition) {
    if (newPosition >= 0 && newPosition <= Length()) position = newPosition;
}

size_t FileStream::Read(std::span<uint8_t> buffer) {
    auto rest = file.Bytes().subspan(static_cast<size_t>(position));
    size_t count = std::min(rest.size(), buffer.size());
    std::copy_n(rest.begin(), count, buffer.begin());
    position += static_cast<int64_t>(count);
    return count;
}

}
