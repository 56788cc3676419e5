#include "engine/render/Image.h"

#include <doctest/doctest.h>

using namespace engine;

static Image Sample() {
    Image image(23, 9);
    for (int y = 0; y < 9; ++y)
        for (int x = 0; x < 23; ++x) image(x, y) = {uint8_t(x * 11), uint8_t(y * 28), uint8_t(x ^ y), uint8_t(255 - x)};
    return image;
}

TEST_CASE("images: survive a round trip through PNG") {
    const Image image = Sample();
    Image read;
    REQUIRE(read.FromPng(image.ToPng()) == "");
    CHECK(read == image);
}

TEST_CASE("images: damaged files are rejected and leave the image unchanged") {
    const std::string file = Sample().ToPng();
    const Image before(2, 2, Color::Red);
    Image image = before;
    const size_t end = file.size() - 12; // everything but the empty IEND chunk
    for (size_t size = 0; size < end; ++size) {
        REQUIRE(image.FromPng(file.substr(0, size)) != "");
        REQUIRE(image == before);
    }

    for (size_t place = 0; place < end; ++place) { // every chunk carries a checksum
        std::string damaged = file;
        damaged[place] ^= 16;
        if (place >= 37 && place < 46) continue; // the optional colour space chunk, which the reader skips
        REQUIRE(image.FromPng(damaged).starts_with("not a readable PNG image: "));
        REQUIRE(image == before);
    }
}

TEST_CASE("images: a tiny file that claims a huge size is rejected before its pixels are allocated") {
    // A valid header for 16384 x 16384 RGBA pixels, and the start of an empty data chunk.
    const std::string file(
        "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x40\0\0\0\x40\0\x08\x06\0\0\0\xa9\xc8\x10\x84\0\0\0\0IDAT", 41);
    CHECK(Image().FromPng(file).ends_with("too short for its pixels"));
}
