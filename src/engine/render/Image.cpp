/*
 * Reads and writes PNG data in memory through libpng's simplified interface. Both directions use a
 * negative row stride, because PNG starts with the top row and Image with the bottom one. Reading
 * checks the header's size before it allocates pixels.
 */
#include "engine/render/Image.h"

#include <png.h>

namespace engine {

static constexpr uint32_t LargestSide = 16384;
// A pixel takes at least one bit, and deflate compresses by at most 1032 to 1.
static constexpr uint64_t MostPixelsPerByte = 8 * 1032;

std::string Image::FromPng(std::string_view file) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    auto refuse = [&](std::string_view why) {
        png_image_free(&png);
        return "not a readable PNG image: " + std::string(why);
    };

    if (!png_image_begin_read_from_memory(&png, file.data(), file.size())) return refuse(png.message);
    if (png.width > LargestSide || png.height > LargestSide)
        return refuse(std::to_string(png.width) + " x " + std::to_string(png.height) + " pixels are too many");
    // A file of 100 bytes can hold at most 825,600 pixels, so a larger claim is refused before any
    // memory is taken for it.
    if (uint64_t{png.width} * png.height > file.size() * MostPixelsPerByte)
        return refuse("the file is too short for its pixels");

    png.format = PNG_FORMAT_RGBA;
    // Decodes into a local image, so a failure halfway leaves this one alone.
    Image image(static_cast<int>(png.width), static_cast<int>(png.height));
    // A negative stride stores the bottom row first.
    if (!png_image_finish_read(&png, nullptr, image.pixels.data(), -image.width * 4, nullptr))
        return refuse(png.message);

    *this = std::move(image);
    return {};
}

std::string Image::ToPng() const {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = static_cast<uint32_t>(width);
    png.height = static_cast<uint32_t>(height);
    png.format = PNG_FORMAT_RGBA;
    png.flags = PNG_IMAGE_FLAG_FAST;

    // This is an upper bound; writing replaces it with the real size, to which the string is then
    // cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::string file(size, '\0');
    if (!png_image_write_to_memory(&png, file.data(), &size, 0, pixels.data(), -width * 4, nullptr)) return {};
    file.resize(size);
    return file;
}

}
