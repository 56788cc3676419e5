#pragma once

#include "engine/base/MappedFile.h"
#include "engine/render/Image.h"

#include <memory>
#include <span>

namespace engine {

// A film of uncompressed pictures in the YUV4MPEG2 format, whatever its file's name ends in. It has no sound.
class Film {
public:
    // Both answer an empty text, or what is wrong.
    std::string FromFile(const std::string& path);
    std::string FromBytes(std::string file);

    int Width() const { return width; }
    int Height() const { return height; }
    double FrameRate() const { return frameRate; }
    int FrameCount() const { return static_cast<int>(frames.size()); }
    double Length() const { return FrameCount() / frameRate; } // seconds
    int FrameAt(double seconds) const;                         // one of its frames, whatever the time
    void Draw(int frame, Image& picture) const;                // which takes the film's size

private:
    std::string Parse(std::span<const uint8_t> file);
    std::string ParseHeader(std::string_view header);

    std::unique_ptr<MappedFile> mapped; // holds the pictures,
    std::string bytes;                  // or this does
    int width = 0, height = 0;
    double frameRate = 0;
    int halfX = 0, halfY = 0;            // 1: two pixels share a colour, in a row or in a column
    int chromaWidth = 0, chromaSize = 0; // so many colours are in a row, and in a picture; 0: all is grey
    std::vector<const uint8_t*> frames;
};

}
