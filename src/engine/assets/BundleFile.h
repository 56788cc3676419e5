#pragma once

#include "engine/assets/AssetKinds.h"
#include "engine/assets/Stream.h"
#include "engine/base/Fields.h"

namespace engine {

// The table of contents of a bundle file. The file's layout, little-endian:
//     "BNDL", u32 format 1, u32 length of the table, u32 checksum of the table
//     the table, in the format of Binary.h
//     the bytes of each asset, in table order
struct BundleTable {
    struct Entry {
        std::string path, kind, settings;
        uint32_t size = 0, checksum = 0;
        FIELDS(path, kind, settings, size, checksum)
    };
    std::string name; // the bundle's name
    std::vector<Entry> entries;
    FIELDS(name, entries)
};

// Serializes a bundle. The output is deterministic.
std::string WriteBundle(const std::string& name, const std::vector<AssetFile>& files);

// Returns an error message, or an empty string on success. `contents` receives the offset of the first asset.
[[nodiscard]] std::string ReadBundleTable(Stream& stream, size_t pieceSize, BundleTable& table, int64_t& contents);

// Reads `size` bytes in pieces. If the stream ends early, returns false and leaves what was read in `bytes`.
[[nodiscard]] bool ReadPieces(Stream& stream, int64_t position, size_t size, size_t pieceSize, std::string& bytes);

}
