/*
 * Packs asset files into one contiguous archive and reads back its table of contents. No offsets
 * are stored: the assets follow the table in its own order, so a position is the sum of the sizes
 * before it. Reading checks the header, the table's checksum, its encoding and finally the total
 * length, each step relying on the one before.
 */
#include "engine/assets/BundleFile.h"

#include "engine/base/Binary.h"
#include "engine/base/Hash.h"

#include <cstring>

namespace engine {

struct BundleHeader {
    char magic[4] = {'B', 'N', 'D', 'L'};
    uint32_t format = 1;
    uint32_t tableSize = 0;
    uint32_t tableChecksum = 0;
};
// The header is copied to and from the file as raw memory, so its size and field order are part of
// the format.
static_assert(sizeof(BundleHeader) == 16);

std::string WriteBundle(const std::string& name, const std::vector<AssetFile>& files) {
    BundleTable table{name, {}};
    for (const AssetFile& file : files)
        table.entries.push_back({file.path, std::string(AssetKind::OfFile(file.path).name), file.settings,
            static_cast<uint32_t>(file.bytes.size()), HashName(file.bytes)});

    std::string tableBytes = ToBinary(table);
    BundleHeader header;
    header.tableSize = static_cast<uint32_t>(tableBytes.size());
    header.tableChecksum = HashName(tableBytes);

    std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
    bytes += tableBytes;
    for (const AssetFile& file : files) bytes += file.bytes;
    return bytes;
}

bool ReadPieces(Stream& stream, int64_t position, size_t size, size_t pieceSize, std::string& bytes) {
    bytes.resize(size);
    std::span<uint8_t> rest(reinterpret_cast<uint8_t*>(bytes.data()), size);
    stream.Position(position);
    while (!rest.empty()) {
        // With 40 bytes left and pieces of 16, this asks for 16, 16 and 8. A short read only moves
        // the start of the next request.
        size_t read = stream.Read(rest.first(std::min(rest.size(), pieceSize)));
        if (read == 0) break;
        rest = rest.subspan(read);
    }

    bytes.resize(size - rest.size());
    return rest.empty();
}

std::string ReadBundleTable(Stream& stream, size_t pieceSize, BundleTable& table, int64_t& contents) {
    int64_t length = stream.Length();
    if (length <= 0) return "can't be read";

    std::string bytes;
    BundleHeader header, expected;
    if (!ReadPieces(stream, 0, sizeof header, pieceSize, bytes)) return "too short for a bundle";
    std::memcpy(&header, bytes.data(), sizeof header);
    // The first 8 bytes are the magic and the format, compared with a header that still has its
    // defaults.
    if (std::memcmp(&header, &expected, 8) != 0) return "not a bundle, or of an unsupported format";

    contents = static_cast<int64_t>(sizeof header + header.tableSize);
    // The length is compared first, so an oversized table is rejected before ReadPieces allocates
    // room for it.
    if (contents > length || !ReadPieces(stream, sizeof header, header.tableSize, pieceSize, bytes) ||
        HashName(bytes) != header.tableChecksum)
        return "damaged";
    if (std::string error = FromBinary(bytes, table); !error.empty()) return "damaged: " + error;

    // A header of 16, a table of 100 and assets of 30 and 50 bytes need a stream of exactly 196,
    // so missing and surplus bytes both count as damage.
    int64_t end = contents;
    for (const BundleTable::Entry& entry : table.entries) end += entry.size;
    return end == length ? "" : "damaged: its contents take " + std::to_string(end) + " bytes";
}

}
