#pragma once

#include "brindle/Cipher.h"
#include "engine/base/MappedFile.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace brindle {

// An archive of named entries. The file format, little-endian:
//     "BPAK", u32 format 1, u32 version, u32 number of entries, u64 position of the table
//     the bytes of the entries
//     the table, for each entry: u16 length of the name, name, u64 position, u32 size, u8 flags (1: enciphered),
//         16 bytes MD5 of the content
//     16 bytes MD5 of header and table
// Damage to the header or table is detected on opening, damage to an entry on its first use.
class Package {
public:
    struct Entry {
        std::string name;
        std::span<const uint8_t> stored;
        bool isEnciphered = false;
        Md5 md5{};
        enum { Unchecked, Valid, Damaged } state = Unchecked;
        std::vector<uint8_t> own; // Backs `stored` for an entry added in memory.
    };

    Package() = default;
    // Returns null if the file is unreadable or damaged, which is logged, or if it is not a package, which is not.
    [[nodiscard]] static std::unique_ptr<Package> Open(const std::string& path);
    // Writes the package to `path`. Its entries may still be mapped from the file being replaced.
    [[nodiscard]] bool Save() const;

    [[nodiscard]] bool Add(std::string_view name, std::span<const uint8_t> content, bool isEnciphered);
    Entry* Find(std::string_view name); // A "packages/" prefix is ignored.

    [[nodiscard]] static bool Verify(Entry& entry); // Checks the entry's digest on the first call.
    // Copies from `offset` up to the end of the entry or of the target. Returns the number of bytes copied.
    static size_t Read(const Entry& entry, size_t offset, std::span<uint8_t> target);

    std::string path;
    uint32_t version = 0;
    uint32_t id = 0;       // Identifies the package in the host's handles.
    bool isLoaded = false; // Only loaded packages are searched by name.
    std::deque<Entry> entries;

private:
    explicit Package(const std::string& path) : path(path), file(path) {}
    [[nodiscard]] bool Parse();
    Entry* Insert(std::string_view name); // Returns null if the name is taken.

    engine::MappedFile file;
    std::unordered_map<std::string_view, Entry*> byName;
};

}
