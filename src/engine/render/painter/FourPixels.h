#pragma once

#include "engine/render/painter/Sampler.h"

#include <bit>
#include <cstring>

namespace engine {

// SIMD vector types. The rasterizer processes four pixels at a time.
using Floats = float __attribute__((vector_size(16)));
using Ints = int32_t __attribute__((vector_size(16))); // comparisons yield -1 for true and 0 for false
using Words = uint32_t __attribute__((vector_size(16)));
using Longs = int64_t __attribute__((vector_size(16)));
using Halves = uint16_t __attribute__((vector_size(16)));

inline Floats ToFloats(Ints values) { return __builtin_convertvector(values, Floats); }
// Truncates toward zero. Out-of-range values give an arbitrary integer, so clamp the result before indexing with it.
inline Ints CutOff(Floats values) { return __builtin_convertvector(values, Ints); }
inline Words All(Color32 color) { return Words{} + std::bit_cast<uint32_t>(color); }
inline bool IsAllSet(Ints mask) { return (((Longs)mask)[0] & ((Longs)mask)[1]) == -1; }
inline bool IsNoneSet(Ints mask) { return (((Longs)mask)[0] | ((Longs)mask)[1]) == 0; }

// Four colours widened to 16 bits per channel, so that one operation processes eight channels.
struct Channels {
    Halves redBlue, greenAlpha;

    static Channels Of(Words colors) { return {(Halves)(colors & 0xff00ff), (Halves)(colors >> 8 & 0xff00ff)}; }
    Words Join() const { return (Words)redBlue | (Words)greenAlpha << 8; }
};
inline Halves BothHalves(Words values) { return (Halves)(values | values << 16); }

// Interpolates from a to b; `step` runs from 0 to 256.
inline Halves Mix(Halves a, Halves b, Halves step) { return (a * (256 - step) + b * step + 128) >> 8; }
inline Channels Mix(const Channels& a, const Channels& b, Halves step) {
    return {Mix(a.redBlue, b.redBlue, step), Mix(a.greenAlpha, b.greenAlpha, step)};
}

// Scales products of two bytes back to bytes, where 255 means 1. Rounds to nearest.
inline Halves DivideBy255(Halves products) {
    products += 128;
    return (products + (products >> 8)) >> 8;
}
inline Words Multiply(Words a, Words b) {
    const Channels x = Channels::Of(a), y = Channels::Of(b);
    return Channels{DivideBy255(x.redBlue * y.redBlue), DivideBy255(x.greenAlpha * y.greenAlpha)}.Join();
}

// Alpha-blends `over` onto `under`. Opaque pixels stay opaque.
inline Words Blend(Words over, Words under) {
    const Halves alpha = BothHalves(over >> 24), rest = 255 - alpha;
    const Channels x = Channels::Of(over | 0xff000000), y = Channels::Of(under);
    return Channels{
        DivideBy255(x.redBlue * alpha + y.redBlue * rest), DivideBy255(x.greenAlpha * alpha + y.greenAlpha * rest)}
        .Join();
}

// Sums two bytes in each half, up to 255.
inline Halves AddBytes(Halves a, Halves b) {
    const Halves sum = a + b;
    return (sum | (Halves)(sum > 255)) & 255;
}

// Adds `over` times its alpha to `under`, which keeps its alpha.
inline Words AddLight(Words over, Words under) {
    const Halves alpha = BothHalves(over >> 24);
    const Channels x = Channels::Of(over & 0xffffff), y = Channels::Of(under);
    return Channels{
        AddBytes(DivideBy255(x.redBlue * alpha), y.redBlue), AddBytes(DivideBy255(x.greenAlpha * alpha), y.greenAlpha)}
        .Join();
}

// Blends `over`, whose colours are multiplied by their alpha already, onto `under`.
inline Words BlendPremultiplied(Words over, Words under) {
    const Halves rest = 255 - BothHalves(over >> 24);
    const Channels x = Channels::Of(over), y = Channels::Of(under);
    return Channels{
        AddBytes(x.redBlue, DivideBy255(y.redBlue * rest)), AddBytes(x.greenAlpha, DivideBy255(y.greenAlpha * rest))}
        .Join();
}

// A Sampler with precomputed constants, for reading four texels at a time.
class TextureReader {
public:
    explicit TextureReader(const Sampler& sampler)
        : texels(sampler.image->pixels.data()), isSmooth(sampler.filter == TextureFilter::Bilinear),
          isRepeated(sampler.wrap == TextureWrap::Repeat), across(sampler.image->width, *this),
          up(sampler.image->height, *this) {}

    Words Read(Floats u, Floats v) const {
        const Ints x = ToTexels(u, across), y = ToTexels(v, up), column = x >> 8, row = (y >> 8) * across.size;
        const Ints place = row + column;
        if (!isSmooth) return Gather(place);

        const Halves stepX = BothHalves((Words)x & 255), stepY = BothHalves((Words)y & 255);
        // The row above the top row is the bottom row. With clamping, its weight there is zero.
        const Ints isHighest = y >= up.lastTexel;
        const Ints placeAbove = place + (isHighest ? -row : across.size);
        if (IsNoneSet(x >= across.lastTexel))
            return Mix(MixPairs(place, stepX), MixPairs(placeAbove, stepX), stepY).Join();

        const Ints right = x >= across.lastTexel ? -column : Ints{} + 1;
        const Channels lower = Mix(Channels::Of(Gather(place)), Channels::Of(Gather(place + right)), stepX);
        const Channels upper = Mix(Channels::Of(Gather(placeAbove)), Channels::Of(Gather(placeAbove + right)), stepX);
        return Mix(lower, upper, stepY).Join();
    }

private:
    struct Axis {
        Ints size, end, last, lastTexel; // end, last and lastTexel are in 1/256 texel
        Floats scale, shift;

        Axis(int size, const TextureReader& reader)
            : size(Ints{} + size), end(Ints{} + size * 256),
              last(end - (reader.isSmooth && !reader.isRepeated ? 256 : 1)), lastTexel(end - 256), scale(ToFloats(end)),
              // A texel's colour lies at its centre (128); using half a step less rounds to nearest.
              shift(Floats{} + (reader.isSmooth ? 127.5f : 0)) {}
    };

    // Converts texture coordinates to 1/256 texel. The result is inside the image for any input, NaN included.
    Ints ToTexels(Floats u, const Axis& axis) const {
        if (isRepeated) {
            u -= ToFloats(CutOff(u));
            u += (Floats)((u < 0) & (Ints)(Floats{} + 1));
        }

        Ints texel = CutOff(u * axis.scale - axis.shift);
        if (isRepeated) texel += (texel < 0) & axis.end;
        texel &= texel > 0;
        return texel < axis.last ? texel : axis.last;
    }

    Words Gather(Ints places) const {
        auto texel = [&](int i) { return std::bit_cast<uint32_t>(texels[places[i]]); };
        return Words{texel(0), texel(1), texel(2), texel(3)};
    }

    // Interpolates between each texel and its right neighbour.
    Channels MixPairs(Ints places, Halves step) const {
        auto pair = [&](int i) {
            int64_t both;
            std::memcpy(&both, texels + places[i], sizeof both);
            return both;
        };
        const Words a = (Words)Longs{pair(0), pair(1)}, b = (Words)Longs{pair(2), pair(3)};
        return Mix(Channels::Of(__builtin_shufflevector(a, b, 0, 2, 4, 6)),
            Channels::Of(__builtin_shufflevector(a, b, 1, 3, 5, 7)), step);
    }

    const Color32* texels;
    bool isSmooth, isRepeated;
    Axis across, up;
};

}
