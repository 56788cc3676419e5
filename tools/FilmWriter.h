#pragma once

#include "core/Engine.h"
#include "engine/render/Image.h"

namespace morvane {

// Makes a film as engine::Film reads it, picture by picture.
class FilmWriter {
public:
    FilmWriter(int width, int height, int frameRate); // both sides even

    void Add(const Image& picture); // of that size
    const std::string& Bytes() const { return bytes; }

private:
    std::string bytes;
};

}
