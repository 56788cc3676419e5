/*
 * Converts between scroll distances, lines and positions without touching any object. Distances
 * are computed in double and line counts saturate, so extreme sizes cannot overflow an int.
 */
#include "ui/widgets/list/ListGeometry.h"

#include <algorithm>
#include <cmath>

namespace morvane {

int WrapIndex(int64_t index, int64_t length) {
    // The second remainder handles negative indices: -1 in a length of 5 gives (-1 + 5) % 5 = 4.
    return length == 0 ? 0 : static_cast<int>((index % length + length) % length);
}

int SaturatedCount(double value) {
    constexpr double Limit = 1 << 30;
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp(value, -Limit, Limit));
}

float ListGeometry::Margins(Axis along) const {
    const bool isHorizontal = along == Axis::Horizontal;
    return static_cast<float>(isHorizontal ? margin.left : margin.top) +
        static_cast<float>(isHorizontal ? margin.right : margin.bottom);
}

float ListGeometry::StartMargin(Axis along) const {
    if (isLoop && along == axis) return 0;
    return static_cast<float>(along == Axis::Horizontal ? margin.left : margin.top);
}

Vector2 ListGeometry::ItemCenter(int line, int column) const {
    auto distance = [&](Axis along) {
        const double place = along == axis ? line : column;
        return static_cast<float>(place * Cell(along) + Along(itemSize, along) / 2 + StartMargin(along));
    };
    return {distance(Axis::Horizontal), -distance(Axis::Vertical)};
}

Vector2 ListGeometry::ContentSize(int lines, int perLine) const {
    auto length = [&](Axis along, double count) {
        return static_cast<float>(
            Margins(along) + count * Along(itemSize, along) + std::max(count - 1, 0.0) * Along(space, along));
    };

    Vector2 size;
    Along(size, axis) = length(axis, lines);
    Along(size, Across(axis)) = std::max(length(Across(axis), perLine), Along(viewSize, Across(axis)));
    return size;
}

int ListGeometry::LineAt(float scroll) const {
    // Written as a negation so that a NaN cell is caught too.
    if (!(Cell(axis) > 0)) return 0;

    const double passed = isLoop ? scroll : std::max(scroll - StartMargin(axis), 0.0f);
    return SaturatedCount(std::floor(passed / Cell(axis)));
}

float ListGeometry::ScrollOfLine(int line) const {
    if (line == 0 && !isLoop) return 0;
    return static_cast<float>(static_cast<double>(line) * Cell(axis) - Along(space, axis) + StartMargin(axis));
}

int ListGeometry::LinesInView() const {
    return Cell(axis) > 0 ? std::max(0, SaturatedCount(std::ceil(Along(viewSize, axis) / Cell(axis)))) : 0;
}

}
