#include "engine/math/Color.h"

#include <cstdio>

namespace engine {

static constexpr struct {
    std::string_view name;
    Color32 color;
} Names[] = {{"red", {255, 0, 0}}, {"cyan", {0, 255, 255}}, {"blue", {0, 0, 255}}, {"darkblue", {0, 0, 160}},
    {"lightblue", {173, 216, 230}}, {"purple", {128, 0, 128}}, {"yellow", {255, 255, 0}}, {"lime", {0, 255, 0}},
    {"fuchsia", {255, 0, 255}}, {"magenta", {255, 0, 255}}, {"white", {255, 255, 255}}, {"silver", {192, 192, 192}},
    {"grey", {128, 128, 128}}, {"gray", {128, 128, 128}}, {"black", {0, 0, 0}}, {"orange", {255, 165, 0}},
    {"brown", {165, 42, 42}}, {"maroon", {128, 0, 0}}, {"green", {0, 128, 0}}, {"olive", {128, 128, 0}},
    {"navy", {0, 0, 128}}, {"teal", {0, 128, 128}}, {"aqua", {0, 255, 255}}};

static int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    c |= 0x20;
    return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}

Color Color::FromArgb(uint32_t bits) {
    auto channel = [bits](int shift) { return static_cast<uint8_t>(bits >> shift); };
    return Color32(channel(16), channel(8), channel(0), channel(24));
}

std::optional<Color> Color::FromHtml(std::string_view text) {
    if (text.empty()) return {};
    if (text[0] != '#') {
        for (auto& [name, color] : Names)
            if (text == name) return color;
        return {};
    }

    text.remove_prefix(1);
    size_t perChannel = text.size() <= 4 ? 1 : 2;
    if (text.size() != 3 * perChannel && text.size() != 4 * perChannel) return {};

    int channels[4] = {0, 0, 0, 255};
    for (size_t i = 0; i < text.size(); i += perChannel) {
        int high = HexDigit(text[i]), low = HexDigit(text[i + perChannel - 1]);
        if (high < 0 || low < 0) return {};
        channels[i / perChannel] = high * 16 + low;
    }
    return Color{channels[0] / 255.0f, channels[1] / 255.0f, channels[2] / 255.0f, channels[3] / 255.0f};
}

std::string Color::ToHtml() const {
    Color32 c = *this;
    char text[9];
    std::snprintf(text, sizeof text, "%02X%02X%02X%02X", c.r, c.g, c.b, c.a);
    return text;
}

}
