/*
 * Reads, checks and writes BPAK archives and hands out the plain content of their entries. Open
 * maps a file, and Parse compares the digest of header and table before it reads any entry; the
 * entries then point into the mapping and live no longer than the package. Verify digests an
 * entry's content once and remembers the result, while Read copies and deciphers without checking,
 * so callers run Verify first. Add keeps new content in memory, and Save writes the stored bytes
 * of all entries as they are, enciphered or not.
 */
#include "brindle/Package.h"

#include "brindle/Host.h"
#include "engine/base/Bytes.h"
#include "engine/base/Paths.h"

#include <bit>
#include <cstring>
#include <limits>

namespace brindle {

static_assert(std::endian::native == std::endian::little, "integers are copied without byte swapping");

// Copied to and from the file as raw memory, so the order and width of the fields are the format.
// There is no padding: 4 + 4 + 4 + 4 + 8 = 24 bytes.
struct Header {
    char magic[4] = {'B', 'P', 'A', 'K'};
    uint32_t format = 1;
    uint32_t version = 0;
    uint32_t count = 0;
    uint64_t table = 0;
};
static_assert(sizeof(Header) == 24);

// Reads values from the front of the entry table. Reading past its end returns zeros and clears isValid.
struct TableReader {
    std::span<const uint8_t> rest;
    bool isValid = true;

    // A failed read consumes nothing, but isValid stays false, so a caller can take several fields
    // and test once at the end.
    std::span<const uint8_t> Take(size_t size) {
        if (size > rest.size()) {
            isValid = false;
            return {};
        }

        auto taken = rest.first(size);
        rest = rest.subspan(size);
        return taken;
    }
    template<class T> T Take() {
        T value{};
        // Tests isValid instead of the length, so that every value after a failure is zero, even
        // where a shorter one would still fit.
        if (auto bytes = Take(sizeof value); isValid) std::memcpy(&value, bytes.data(), sizeof value);
        return value;
    }
};

// The type of `value` decides the width of the field in the file, which is why Save casts its
// arguments.
template<class T> static void Append(std::string& text, const T& value) {
    text.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// Entries of different content must not share a keystream.
static uint64_t Nonce(const Package::Entry& entry) {
    // Uses the first 8 of the 16 digest bytes, so the digest must be set before the entry is
    // enciphered or read.
    uint64_t nonce;
    std::memcpy(&nonce, entry.md5.data(), sizeof nonce);
    return nonce;
}

std::unique_ptr<Package> Package::Open(const std::string& path) {
    // make_unique can't reach the private constructor.
    std::unique_ptr<Package> package(new Package(path));
    auto bytes = package->file.Bytes();
    if (bytes.empty()) Log(Error, "package can't be read: " + path);
    else if (engine::AsText(bytes).starts_with("BPAK")) {
        if (package->Parse()) return package;
        Log(Error, "package is damaged: " + path);
    }
    return nullptr;
}

bool Package::Parse() {
    auto bytes = file.Bytes();
    // The smallest package has 24 + 16 = 40 bytes. This also keeps the subtraction for `end` from
    // wrapping.
    if (bytes.size() < sizeof(Header) + sizeof(Md5)) return false;

    Header header;
    std::memcpy(&header, bytes.data(), sizeof header);
    size_t end = bytes.size() - sizeof(Md5);
    if (header.format != 1 || header.table < sizeof header || header.table > end) return false;

    TableReader table{bytes.subspan(header.table, end - header.table)};
    // Nothing has been taken yet, so `table.rest` is still the whole table. The entries' bytes are
    // not covered; Verify checks those.
    Md5 digest = Digest({bytes.first(sizeof header), table.rest});
    if (std::memcmp(digest.data(), &bytes[end], sizeof digest) != 0) return false;

    version = header.version;
    isLoaded = true;
    for (uint32_t i = 0; i < header.count; ++i) {
        auto name = engine::AsText(table.Take(table.Take<uint16_t>()));
        auto offset = table.Take<uint64_t>();
        auto size = table.Take<uint32_t>();
        auto flags = table.Take<uint8_t>();
        auto md5 = table.Take<Md5>();
        // Compares with a difference because offset + size could wrap. With the table at 1000 and
        // an offset of 900, a size of 100 fits and 101 does not.
        bool isInside = offset >= sizeof header && offset <= header.table && size <= header.table - offset;
        if (!table.isValid || name.empty() || !isInside || size > std::numeric_limits<int32_t>::max() || flags > 1)
            return false;

        Entry* entry = Insert(name);
        // A repeated name makes the whole package invalid.
        if (!entry) return false;
        entry->stored = bytes.subspan(offset, size);
        entry->isEnciphered = flags;
        entry->md5 = md5;
    }
    // Bytes left over mean that the table and the number of entries disagree.
    return table.rest.empty();
}

bool Package::Save() const {
    Header header;
    header.version = version;
    header.count = static_cast<uint32_t>(entries.size());

    uint64_t offset = sizeof header;
    std::string table;
    // The first piece is reserved for the header, whose table position is known only after the
    // loop. Entries of 10 and 20 bytes get the offsets 24 and 34, and the table goes to 54.
    std::vector<std::string_view> pieces{{}};
    for (const Entry& entry : entries) {
        Append(table, static_cast<uint16_t>(entry.name.size()));
        table += entry.name;
        Append(table, offset);
        Append(table, static_cast<uint32_t>(entry.stored.size()));
        Append(table, static_cast<uint8_t>(entry.isEnciphered));
        Append(table, entry.md5);
        pieces.push_back(engine::AsText(entry.stored));
        offset += entry.stored.size();
    }

    header.table = offset;
    pieces[0] = {reinterpret_cast<const char*>(&header), sizeof header};
    // Digests the header through pieces[0], so header.table must be final by now.
    Append(table, Digest({engine::AsBytes(pieces[0]), engine::AsBytes(table)}));
    // Added last, since appending to `table` may move its text and leave an earlier view dangling.
    pieces.push_back(table);

    if (engine::WriteFile(path, pieces)) return true;
    Log(Error, "package can't be written: " + path);
    return false;
}

// Lookup and insertion both use this, so "packages/a" and "a" are one name, and adding the second
// replaces the content of the first.
static std::string_view WithoutFolder(std::string_view name) {
    constexpr std::string_view folder = "packages/";
    return name.starts_with(folder) ? name.substr(folder.size()) : name;
}

Package::Entry* Package::Find(std::string_view name) {
    auto found = byName.find(WithoutFolder(name));
    return found == byName.end() ? nullptr : found->second;
}

Package::Entry* Package::Insert(std::string_view name) {
    // A deque doesn't move its elements when it grows at the end. That keeps the pointers in
    // byName valid, and also its keys, which are views of the entries' own names.
    Entry& entry = entries.emplace_back();
    entry.name = name;
    // If the name is taken, the new element still stays in `entries`. Add therefore looks the name
    // up first, and Parse gives up the package.
    return byName.try_emplace(WithoutFolder(entry.name), &entry).second ? &entry : nullptr;
}

bool Package::Add(std::string_view name, std::span<const uint8_t> content, bool isEnciphered) {
    if (name.empty() || name.size() > std::numeric_limits<uint16_t>::max() ||
        content.size() > std::numeric_limits<int32_t>::max())
        return false;

    Entry* entry = Find(name);
    if (!entry) entry = Insert(name);
    entry->own.assign(content.begin(), content.end());
    // `stored` views `own`, so enciphering `own` in place below changes both.
    entry->stored = entry->own;
    // The digest is that of the plain content and must come before Encipher, which takes its nonce
    // from it.
    entry->md5 = Digest({content});
    entry->state = Entry::Valid;
    entry->isEnciphered = isEnciphered;
    if (isEnciphered) Encipher(entry->own, 0, BuildKey, Nonce(*entry));
    return true;
}

bool Package::Verify(Entry& entry) {
    if (entry.state == Entry::Unchecked) {
        std::vector<uint8_t> plain;
        if (entry.isEnciphered) {
            plain.resize(entry.stored.size());
            Read(entry, 0, plain);
        }
        bool isValid = Digest({entry.isEnciphered ? plain : entry.stored}) == entry.md5;
        // Keeping the result means that a damaged entry is logged once and fails from then on
        // without another digest.
        entry.state = isValid ? Entry::Valid : Entry::Damaged;
        if (!isValid) Log(Error, "package entry is damaged: " + entry.name);
    }
    return entry.state == Entry::Valid;
}

size_t Package::Read(const Entry& entry, size_t offset, std::span<uint8_t> target) {
    // Also covers an empty entry, and keeps the subtraction below from wrapping.
    if (offset >= entry.stored.size()) return 0;
    target = target.first(std::min(target.size(), entry.stored.size() - offset));
    std::memcpy(target.data(), &entry.stored[offset], target.size());
    // The offset lets a read start in the middle of an entry. For 100 stored bytes, offset 90 and
    // a target of 64, the 10 copied bytes are deciphered as bytes 90 to 99.
    if (entry.isEnciphered) Encipher(target, offset, BuildKey, Nonce(entry));
    return target.size();
}

}
