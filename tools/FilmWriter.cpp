/*
 * Builds an uncompressed YUV4MPEG2 stream in memory: one header, then for each picture a full-size
 * brightness plane and two quarter-size colour planes. Rows are written from the highest y down.
 */
#include "FilmWriter.h"

namespace morvane {

FilmWriter::FilmWriter(int width, int height, int frameRate)
    : bytes("YUV4MPEG2 W" + std::to_string(width) + " H" + std::to_string(height) + " F" + std::to_string(frameRate) +
          ":1 Ip A1:1 C420jpeg\n") {}

void FilmWriter::Add(const Image& picture) {
    // Fixed-point weights in 256ths; adding 128 rounds. White gives (220 * 255 + 128) >> 8 = 219,
    // plus 16 is 235.
    auto part = [](const Color32& c, int red, int green, int blue, int base) {
        return static_cast<char>(((red * c.r + green * c.g + blue * c.b + 128) >> 8) + base);
    };
    bytes += "FRAME\n";
    for (int y = picture.height - 1; y >= 0; --y)
        for (int x = 0; x < picture.width; ++x) bytes += part(picture(x, y), 66, 129, 25, 16);
    // Four pixels share a colour: that of one of them.
    for (int y = picture.height - 1; y > 0; y -= 2)
        for (int x = 0; x < picture.width; x += 2) bytes += part(picture(x, y), -38, -74, 112, 128);
    for (int y = picture.height - 1; y > 0; y -= 2)
        for (int x = 0; x < picture.width; x += 2) bytes += part(picture(x, y), 112, -94, -18, 128);
}

}
