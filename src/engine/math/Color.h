#pragma once

#include "engine/math/Vector.h"

#include <optional>

namespace engine {

struct Color {
    float r = 0, g = 0, b = 0, a = 1;
    bool operator==(const Color&) const = default;
    FIELDS(r, g, b, a)

    static const Color White, Black, Clear, Red, Green, Blue, Yellow, Gray;

    // Parses "#RGB", "#RGBA", "#RRGGBB", "#RRGGBBAA" or a common colour name.
    [[nodiscard]] static std::optional<Color> FromHtml(std::string_view text);
    static Color FromArgb(uint32_t bits); // 0xAARRGGBB
    std::string ToHtml() const;           // "RRGGBBAA"
};
inline constexpr Color Color::White{1, 1, 1, 1}, Color::Black{0, 0, 0, 1}, Color::Clear{0, 0, 0, 0},
    Color::Red{1, 0, 0, 1}, Color::Green{0, 1, 0, 1}, Color::Blue{0, 0, 1, 1}, Color::Yellow{1, 0.92f, 0.016f, 1},
    Color::Gray{0.5f, 0.5f, 0.5f, 1};

constexpr Color operator*(const Color& a, const Color& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
constexpr Color operator*(const Color& c, float s) { return {c.r * s, c.g * s, c.b * s, c.a * s}; }
constexpr Color operator+(const Color& a, const Color& b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }
constexpr Color Lerp(const Color& a, const Color& b, float t) { return a * (1 - t) + b * t; }

// A colour in four bytes, as stored in images and UI vertices. Conversion from Color clamps and rounds.
struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 255;
    constexpr Color32() = default;
    constexpr Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    constexpr Color32(const Color& c) : r(ToByte(c.r)), g(ToByte(c.g)), b(ToByte(c.b)), a(ToByte(c.a)) {}
    constexpr operator Color() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    bool operator==(const Color32&) const = default;
    FIELDS(r, g, b, a)

private:
    static constexpr uint8_t ToByte(float channel) { return ToInteger<uint8_t>(channel * 255 + 0.5f); }
};

}
