#include "engine/render/Image.h"

#include <doctest/doctest.h>

using namespace engine;

static Image Sample() {
    Image image(23, 9);
    for (int y = 0; y < 9; ++y)
        for (int x = 0; x < 23; ++x) image(x, y) = {uint8_t(x * 11), uint8_t(y * 28), uint8_t(x ^ y), uint8_t(255 - x)};
    return image;
}

TEST_CASE("images: come back from a PNG file as they were") {
    const Image image = Sample();
    Image read;
    REQUIRE(read.FromPng(image.ToPng()) == "");
    CHECK(read == image);
}

TEST_CASE("images: damaged files are refused and leave the picture alone") {
    const std::string file = Sample().ToPng();
    const Image before(2, 2, Color::Red);
    Image image = before;
    const size_t end = file.size() - 12; // all but the empty closing chunk
    for (size_t size = 0; size < end; ++size) {
        REQUIRE(image.FromPng(file.substr(0, size)) != "");
        REQUIRE(image == before);
    }
    for (size_t place = 0; place < end; ++place) { // every chunk carries a checksum
        std::string damaged = file;
        damaged[place] ^= 16;
        if (place >= 37 && place < 46) continue; // a remark on the colour space, which is just skipped
        REQUIRE(image.FromPng(damaged).starts_with("not a readable PNG picture: "));
        REQUIRE(image == before);
    }
}
