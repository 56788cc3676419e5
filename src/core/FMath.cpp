#include "core/FMath.h"

namespace morvane::FMath {

static int RatioIndex(FFloat val) {
    constexpr int half = LUTAsin::HALF_COUNT;
    return static_cast<int>(half + Clamp(val._val / (FFloat::Precision / half), -half, half));
}

FFloat Asin(FFloat val) { return FFloat::Raw(LUTAsin::table[RatioIndex(val)]); }
FFloat Acos(FFloat val) { return FFloat::Raw(LUTAcos::table[RatioIndex(val)]); }

FFloat LutATan(FFloat ydx) {
    if (ydx < 1 || ydx >= LUTAtan2::SEGMENTS) return PIHalf;

    int64_t segment = ydx.ToLong() - 1, rest = ydx._val % FFloat::Precision;
    int64_t step = LUTAtan2::_arySize[segment] * rest / FFloat::Precision;
    return FFloat::Raw(LUTAtan2::_tblTbl[LUTAtan2::_startIdx[segment] + step]);
}

// The tables cover only the angles from 45 to 90 degrees. Every octant maps to that range, mirrored or not, measured
// from its own diagonal. The index bits, highest first, are x < 0, y < 0 and |y| > |x|.
struct Octant {
    int sign;
    FFloat diagonal;
};
static constexpr Octant octants[] = {
    {-1, PIQuad},
    {1, PIQuad},
    {1, -PIQuad},
    {-1, -PIQuad},
    {1, 3 * PIQuad},
    {-1, 3 * PIQuad},
    {-1, -3 * PIQuad},
    {1, -3 * PIQuad},
};

FFloat Atan2(int64_t y, int64_t x) {
    if (y == 0) return x < 0 ? PI : 0;
    if (x == 0) return y < 0 ? -PIHalf : PIHalf;

    int64_t width = Abs(x), height = Abs(y);
    Octant octant = octants[4 * (x < 0) + 2 * (y < 0) + (height > width)];
    if (width == height) return octant.diagonal;

    FFloat ratio = FFloat::Raw(
        height > width ? WrapMul(height, FFloat::Precision) / width : WrapMul(width, FFloat::Precision) / height);
    return octant.diagonal + octant.sign * (LutATan(ratio) - PIQuad);
}

}
