/*
 * Collects the PNG pictures of a folder, shrinks each one and saves them together, captioned with
 * their file names, as one sheet four columns wide.
 */
#include "ContactSheet.h"

#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "FrameSheet.h"

#include <filesystem>
#include <set>

using namespace engine;
namespace fs = std::filesystem;

constexpr int Columns = 4, Width = 320, Height = 180;

// Each pixel is the mean of the pixels that it covers.
static Image Thumbnail(const Image& source) {
    Image small(Width, Height);
    for (int y = 0; y < Height; ++y) {
        for (int x = 0; x < Width; ++x) {
            int red = 0, green = 0, blue = 0, count = 0;
            // Neighbours can share a source pixel: from 1000 columns to 320, x 0 covers columns 0
            // to 3 and x 1 covers 3 to 6. A smaller source still gives at least one pixel, so
            // count is not zero.
            for (int v = y * source.height / Height; v * Height < (y + 1) * source.height; ++v) {
                for (int u = x * source.width / Width; u * Width < (x + 1) * source.width; ++u, ++count) {
                    red += source(u, v).r;
                    green += source(u, v).g;
                    blue += source(u, v).b;
                }
            }

            const auto mean = [count](int sum) { return static_cast<uint8_t>(sum / count); };
            small(x, y) = {mean(red), mean(green), mean(blue), 255};
        }
    }
    return small;
}

void WriteContactSheet(const std::string& folder, const std::string& file) {
    // The set sorts by path, since a directory is listed in no fixed order.
    std::set<fs::path> pictures;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder))
        if (entry.path().extension() == ".png") pictures.insert(entry.path());

    // Rounds up: five pictures need two rows.
    const int rows = (static_cast<int>(pictures.size()) + Columns - 1) / Columns;
    FrameSheet sheet(Columns, rows, Width, Height);
    for (const fs::path& picture : pictures) {
        Image image;
        if (const std::string problem = image.FromPng(ReadFileOrThrow(picture)); !problem.empty()) {
            log::Error(picture.string() + ": " + problem);
            continue;
        }

        sheet.Add(Thumbnail(image), picture.stem().string());
    }
    sheet.Save(file);
}
