#pragma once

#include "engine/base/MappedFile.h"
#include "engine/render/Image.h"

#include <memory>
#include <span>

namespace engine {

// Decodes an uncompressed YUV4MPEG2 video, whatever the file's extension. The format has no audio.
class VideoFile {
public:
    // Both return an error message, or an empty string on success.
    [[nodiscard]] std::string FromFile(const std::string& path);
    [[nodiscard]] std::string FromBytes(std::string file);

    int Width() const { return width; }
    int Height() const { return height; }
    double FrameRate() const { return frameRate; }
    int FrameCount() const { return static_cast<int>(frames.size()); }
    double Length() const { return FrameCount() / frameRate; } // In seconds.
    int FrameAt(double seconds) const;                         // Clamped to the valid frames.
    void Draw(int frame, Image& image) const;                  // Resizes the image to the video's size.

private:
    [[nodiscard]] std::string Parse(std::span<const uint8_t> file);
    [[nodiscard]] std::string ParseHeader(std::string_view header);

    std::unique_ptr<MappedFile> mapped; // Backs the frames after FromFile.
    std::string bytes;                  // Backs the frames after FromBytes.
    int width = 0, height = 0;
    double frameRate = 0;
    int halfX = 0, halfY = 0;            // 1 if chroma is subsampled in that direction.
    int chromaWidth = 0, chromaSize = 0; // Chroma samples per row and per frame; 0 for greyscale.
    std::vector<const uint8_t*> frames;
};

}
