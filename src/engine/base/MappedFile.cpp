/*
 * Maps a non-empty regular file into memory for reading; in all other cases the object stays
 * empty.
 */
#include "engine/base/MappedFile.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
#endif

namespace engine {

MappedFile::MappedFile(const std::string& path) {
    int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    struct stat status;
    if (file >= 0 && fstat(file, &status) == 0 && S_ISREG(status.st_mode) && status.st_size > 0) {
        size_t length = static_cast<size_t>(status.st_size);
        void* memory = mmap(nullptr, length, PROT_READ, MAP_PRIVATE, file, 0);
        if (memory != MAP_FAILED) {
            data = static_cast<uint8_t*>(memory);
            size = length;
#ifdef __SANITIZE_ADDRESS__ // the rest of the last page is readable, so poison it to catch overruns
            // With pages of 4096 bytes, a file of 5000 leaves 3192 to poison.
            ASAN_POISON_MEMORY_REGION(data + size, -size % getpagesize());
#endif
        }
    }

    // The mapping stays valid without the descriptor.
    if (file >= 0) close(file);
}

MappedFile::~MappedFile() {
    if (!data) return;
#ifdef __SANITIZE_ADDRESS__
    // Must precede munmap, or a later mapping at this address would still count as poisoned.
    ASAN_UNPOISON_MEMORY_REGION(data + size, -size % getpagesize());
#endif
    munmap(data, size);
}

}
