/*
 * Lays out frames and their captions on one sketch, using a running count to find the next cell.
 */
#pragma once

#include "Sketch.h"

namespace engine {

// A grid of captioned frames of one size, filled row by row from the top.
class FrameSheet {
public:
    FrameSheet(int columns, int rows, int width, int height)
        : columns(columns), rows(rows), sheet(columns * (width + Margin) + Margin, rows * (height + Caption) + Margin) {
    }

    void Add(const Image& frame, std::string_view caption) {
        const int left = Margin + count % columns * (frame.width + Margin);
        // The y axis points up, so the first row lies highest. With 2 rows of frames 100 high,
        // their bottoms are at 160 and 30.
        const int bottom = (rows - 1 - count / columns) * (frame.height + Caption) + Caption;
        sheet.Paste(frame, left, bottom);
        sheet.Text({static_cast<float>(left), static_cast<float>(bottom - 18)}, caption);
        ++count;
    }
    void Save(const std::string& file) const { sheet.Save(file); }

private:
    static constexpr int Margin = 8, Caption = 30;
    int columns, rows, count = 0;
    Sketch sheet;
};

}
