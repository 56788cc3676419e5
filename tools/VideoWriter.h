#pragma once

#include "core/Engine.h"
#include "engine/render/Image.h"

namespace morvane {

// Encodes images as a video that engine::VideoFile can read.
class VideoWriter {
public:
    VideoWriter(int width, int height, int frameRate); // Width and height must be even.

    void Add(const Image& image); // The image must have the video's size.
    const std::string& Bytes() const { return bytes; }

private:
    std::string bytes;
};

}
