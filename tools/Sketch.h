#pragma once

#include "engine/render/Image.h"
#include "engine/render/painter/Rasterizer.h"

#include <span>
#include <string>

namespace engine {

// A sheet for the maps, charts and captioned frames that examples draw. Positions are pixels from the lower left.
//
//     Sketch sheet(800, 600);
//     sheet.Line({20, 40}, {300, 200}, Sketch::Blue, 3);
//     sheet.Legend({20, 10}, {{"track", Sketch::Blue}});
//     sheet.Save(".run/map.png");
class Sketch {
public:
    static constexpr Color32 Paper{250, 248, 244, 255}, Ink{30, 30, 30, 255}, Grey{170, 170, 170, 255},
        Red{200, 60, 50, 255}, Blue{40, 110, 190, 255}, Green{40, 140, 80, 255}, Orange{226, 130, 30, 255},
        Violet{130, 80, 180, 255};

    struct LegendEntry {
        std::string label;
        Color32 color;
    };

    Sketch(int width, int height, Color32 background = Paper);
    Sketch(const Sketch&) = delete;

    void Line(Vector2 from, Vector2 to, Color32 color, float width = 1);
    void Box(Vector2 from, Vector2 to, Color32 color); // filled, between two opposite corners
    void Dot(Vector2 center, float radius, Color32 color);
    void Polygon(std::span<const Vector2> corners, Color32 color); // filled; must be convex

    // Draws one line of text, starting on its baseline, with a light rim that sets it off from what it covers. Returns
    // the x at which it ends.
    float Text(Vector2 start, std::string_view text, Color32 color = Ink, int size = 14);

    // Draws a row of colour samples, each followed by its label.
    void Legend(Vector2 start, const std::vector<LegendEntry>& entries);

    void Paste(const Image& source, int left, int bottom);
    void Save(const std::string& file) const; // as PNG; logs an error if that fails

private:
    float Glyphs(Vector2 start, std::string_view text, Color32 color, int size);

    Image image;
    Rasterizer rasterizer;
};

}
