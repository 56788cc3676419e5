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

// Many named contents in one file. The file, little-endian:
//     "BPAK", u32 format 1, u32 version, u32 number of entries, u64 position of the table
//     the bytes of the entries
//     the table, for each entry: u16 length of the name, name, u64 position, u32 size, u8 flags (1: enciphered),
//         16 bytes MD5 of the content
//     16 bytes MD5 of header and table
// So damage anywhere is noticed: in header and table when the package is opened, in an entry when it is first used.
class Package {
public:
    struct Entry {
        std::string name;
        std::span<const uint8_t> stored;
        bool isEnciphered = false;
        Md5 md5{};
        enum { Unchecked, Sound, Damaged } state = Unchecked;
        std::vector<uint8_t> own; // holds `stored` of an entry that was added
    };

    Package() = default;
    // Null if the file can't be read, is no package, or is damaged. All but the second is logged.
    static std::unique_ptr<Package> Open(const std::string& path);
    bool Save() const; // to `path`; entries may still come from the file that is replaced

    bool Add(std::string_view name, std::span<const uint8_t> content, bool isEnciphered);
    Entry* Find(std::string_view name); // "packages/" before a name does not count

    static bool IsSound(Entry& entry);
    // Copies from `offset` on until either end, and answers how many bytes that was.
    static size_t Read(const Entry& entry, size_t offset, std::span<uint8_t> target);

    std::string path;
    uint32_t version = 0;
    uint32_t id = 0;       // of the handles that the host holds
    bool isLoaded = false; // from a file, so its entries can be read by name
    std::deque<Entry> entries;

private:
    explicit Package(const std::string& path) : path(path), file(path) {}
    bool Parse();
    Entry* Insert(std::string_view name); // null if there is one of that name

    engine::MappedFile file;
    std::unordered_map<std::string_view, Entry*> byName;
};

}
