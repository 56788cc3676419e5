#pragma once

#include "core/Engine.h"
#include "engine/ui/core/UIRect.h"

namespace morvane {

struct RectOffset {
    int left = 0, right = 0, top = 0, bottom = 0;
    FIELDS(left, right, top, bottom)
};

// Wraps an index into [0, length). Returns 0 for a length of 0.
int WrapIndex(int64_t index, int64_t length);

// Where the items of a ListView lie, computed from numbers alone. A line is a row of a vertical list or a column of a
// horizontal one. `scroll` is how far the content has moved from its start, and grows toward later lines.
struct ListGeometry {
    Axis axis = Axis::Vertical; // the scroll axis
    bool isLoop = false;
    Vector2 itemSize, space, viewSize;
    RectOffset margin;

    float Cell(Axis along) const { return Along(itemSize, along) + Along(space, along); }
    float Margins(Axis along) const;
    float Available(Axis along) const { return Along(viewSize, along) - Margins(along); }

    Vector2 ItemCenter(int line, int column) const; // from the content's top left corner
    Vector2 ContentSize(int lines, int perLine) const;
    int LineAt(float scroll) const;     // the first visible line
    float ScrollOfLine(int line) const; // puts the line one spacing inside the view
    int LinesInView() const;            // whole or partial; 0 if the cell has no length

private:
    float StartMargin(Axis along) const; // a loop has none on its scroll axis
};

// Converts to a line or item count that leaves room for arithmetic. NaN gives 0.
int SaturatedCount(double value);

}
