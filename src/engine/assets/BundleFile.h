#pragma once

#include "engine/assets/AssetKinds.h"
#include "engine/assets/Stream.h"
#include "engine/base/Fields.h"

namespace engine {

// The file of a bundle, little-endian:
//     "BNDL", u32 format 1, u32 length of the table, u32 checksum of the table
//     the table, as Binary.h writes it
//     the bytes of its files, one after the other
struct BundleTable {
    struct Entry {
        std::string path, kind, settings;
        uint32_t size = 0, checksum = 0;
        FIELDS(path, kind, settings, size, checksum)
    };
    std::string name; // of the bundle
    std::vector<Entry> entries;
    FIELDS(name, entries)
};

// The same files always give the same bytes.
std::string WriteBundle(const std::string& name, const std::vector<AssetFile>& files);

// Answers an empty text, or what is wrong. `contents` is where the bytes of the first file begin.
std::string ReadBundleTable(Stream& stream, size_t pieceSize, BundleTable& table, int64_t& contents);

// Reads so many bytes, in pieces. False, with fewer, if the stream ends early.
bool ReadPieces(Stream& stream, int64_t position, size_t size, size_t pieceSize, std::string& bytes);

}
