#include "VideoWriter.h"

namespace morvane {

VideoWriter::VideoWriter(int width, int height, int frameRate)
    : bytes("YUV4MPEG2 W" + std::to_string(width) + " H" + std::to_string(height) + " F" + std::to_string(frameRate) +
          ":1 Ip A1:1 C420jpeg\n") {}

void VideoWriter::Add(const Image& image) {
    auto part = [](const Color32& c, int red, int green, int blue, int base) {
        return static_cast<char>(((red * c.r + green * c.g + blue * c.b + 128) >> 8) + base);
    };
    bytes += "FRAME\n";
    for (int y = image.height - 1; y >= 0; --y)
        for (int x = 0; x < image.width; ++x) bytes += part(image(x, y), 66, 129, 25, 16);

    // Each 2x2 block takes its chroma from one of its pixels.
    for (int y = image.height - 1; y > 0; y -= 2)
        for (int x = 0; x < image.width; x += 2) bytes += part(image(x, y), -38, -74, 112, 128);
    for (int y = image.height - 1; y > 0; y -= 2)
        for (int x = 0; x < image.width; x += 2) bytes += part(image(x, y), 112, -94, -18, 128);
}

}
