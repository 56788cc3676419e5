/*
 * Splits a YUV4MPEG2 stream into raw frames and converts one frame at a time to RGB when it is
 * drawn. FromFile and FromBytes first put the data into a member, then Parse reads the header line
 * and steps over the frames. The frame list holds pointers into that data, not copies, so it is
 * valid only as long as the member behind it. Draw and FrameAt use the sizes and the rate that
 * ParseHeader stored, so they need a successful parse first.
 */
#include "engine/video/VideoFile.h"

#include "engine/base/Bytes.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace engine {

std::string VideoFile::FromFile(const std::string& path) {
    mapped = std::make_unique<MappedFile>(path);
    // An empty file gives the same message as a missing one.
    return mapped->Bytes().empty() ? "there is no file " + path : Parse(mapped->Bytes());
}

std::string VideoFile::FromBytes(std::string file) {
    // The bytes must reach their final place before parsing, because the frames will point into
    // them.
    bytes = std::move(file);
    return Parse(AsBytes(bytes));
}

// Consumes a line and returns it without its newline. Returns an empty string if there is no complete, short line.
static std::string_view TakeLine(std::span<const uint8_t>& file) {
    constexpr size_t MaxLength = 1024;
    // The search stops after 1024 bytes, so that a file without newlines is not scanned to its
    // end.
    std::string_view text = AsText(file.first(std::min(file.size(), MaxLength)));
    const size_t end = text.find('\n');
    if (end == text.npos) return {};
    file = file.subspan(end + 1);
    return text.substr(0, end);
}

std::string VideoFile::Parse(std::span<const uint8_t> file) {
    // Cleared before the header is checked, so a failed parse leaves a frame count of 0.
    frames.clear();
    if (std::string error = ParseHeader(TakeLine(file)); !error.empty()) return error;

    // One byte per pixel, then two chroma planes: 640 x 360 in 4:2:0 takes 230400 + 2 * 57600 =
    // 345600 bytes.
    const auto frameSize = static_cast<size_t>(width * height + 2 * chromaSize);
    // The prefix test admits parameters after FRAME. At the end of the data TakeLine returns an
    // empty string, which ends the loop; a last frame that is cut short is dropped.
    while (TakeLine(file).starts_with("FRAME") && file.size() >= frameSize) {
        frames.push_back(file.data());
        file = file.subspan(frameSize);
    }
    return frames.empty() ? "the video has no frames" : "";
}

// "YUV4MPEG2 W640 H360 F25:1 C420jpeg ..."
std::string VideoFile::ParseHeader(std::string_view header) {
    struct Format {
        std::string_view name;
        bool hasColor;
        int halfX, halfY;
    };
    constexpr Format Formats[] = {{"420", true, 1, 1}, {"420jpeg", true, 1, 1}, {"420mpeg2", true, 1, 1},
        {"420paldv", true, 1, 1}, {"422", true, 1, 0}, {"444", true, 0, 0}, {"mono", false, 0, 0}};
    constexpr int MaxSize = 8192;

    if (!header.starts_with("YUV4MPEG2 ")) return "not a YUV4MPEG2 video";

    // Text that is not a number, or overflows, gives 0, which the checks after the loop reject for
    // the size and the rate.
    auto number = [](std::string_view text) {
        int value = 0;
        std::from_chars(text.data(), text.data() + text.size(), value);
        return value;
    };

    width = height = 0;
    frameRate = 0;
    std::string_view format = "420";
    while (!header.empty()) {
        const std::string_view word = header.substr(0, header.find(' '));
        // The last word has no space after it, hence the limit.
        header.remove_prefix(std::min(header.size(), word.size() + 1));
        if (word.empty()) continue;
        const std::string_view value = word.substr(1);
        if (word[0] == 'W') width = number(value);
        if (word[0] == 'H') height = number(value);
        if (word[0] == 'C') format = value;
        if (word[0] == 'F') { // The frame rate is a fraction.
            // Without a colon the denominator is empty, reads as 0 and is raised to 1: F25 gives
            // 25, while F30000:1001 gives about 29.97.
            const size_t colon = std::min(value.find(':'), value.size() - 1);
            frameRate = number(value) / std::max(1.0, 1.0 * number(value.substr(colon + 1)));
        }
    }

    if (width <= 0 || height <= 0 || width > MaxSize || height > MaxSize) return "the video's size is invalid";
    if (frameRate <= 0) return "the video has no frame rate";
    auto found = std::find_if(std::begin(Formats), std::end(Formats), [&](auto& one) { return one.name == format; });
    if (found == std::end(Formats)) return "unknown video colour format " + std::string(format);

    halfX = found->halfX;
    halfY = found->halfY;
    // Rounds up, so that an odd last column still has a chroma sample: a width of 5 gives 3 when
    // halved.
    chromaWidth = found->hasColor ? (width + halfX) >> halfX : 0;
    chromaSize = chromaWidth * ((height + halfY) >> halfY);
    return {};
}

int VideoFile::FrameAt(double seconds) const {
    // The small addition keeps a time computed as index / frameRate from landing just below its
    // own frame: 2.9999999 becomes 3, not 2.
    return static_cast<int>(std::clamp(std::floor(seconds * frameRate + 1e-6), 0.0, FrameCount() - 1.0));
}

// Converts limited-range YCbCr, where luma 16 is black and 235 is white.
static Color32 FromVideo(int luma, int blue, int red) {
    // The factors are scaled by 256; adding 128 rounds before the shift. Luma 235 gives 298 * 219
    // = 65262, and so 255.
    auto byte = [](int value) { return static_cast<uint8_t>(std::clamp((value + 128) >> 8, 0, 255)); };
    const int light = 298 * (luma - 16);
    return {byte(light + 409 * red), byte(light - 100 * blue - 208 * red), byte(light + 516 * blue), 255};
}

void VideoFile::Draw(int frame, Image& image) const {
    if (image.width != width || image.height != height) image = Image(width, height);

    // The index is not checked here and must come from FrameAt or lie below FrameCount.
    const uint8_t* luma = frames[frame];
    const uint8_t *blues = luma + width * height, *reds = blues + chromaSize;
    for (int row = 0; row < height; ++row) { // Videos store the top row first.
        Color32* pixels = &image(0, height - 1 - row);
        for (int x = 0; x < width; ++x, ++luma) {
            // Neighbouring pixels share a sample: in 4:2:0 at width 640, row 5 and x 7 read sample
            // 2 * 320 + 3 = 643.
            const int chroma = (row >> halfY) * chromaWidth + (x >> halfX);
            pixels[x] = chromaSize ? FromVideo(*luma, blues[chroma] - 128, reds[chroma] - 128) : FromVideo(*luma, 0, 0);
        }
    }
}

}
