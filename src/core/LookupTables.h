#pragma once

#include <array>
#include <cstdint>

namespace morvane {

// The trigonometric tables of FMath; every element is the raw value of an FFloat. The contents must be identical on
// every machine, or battles diverge.
template<int Count> struct LookupTable { static constexpr int COUNT = Count, HALF_COUNT = COUNT >> 1; };

// One turn in 7200 steps.
struct LUTSin : LookupTable<7200> {
    static const std::array<int32_t, COUNT + 1> table;
};
struct LUTCos : LookupTable<7200> {
    static const std::array<int32_t, COUNT + 1> table;
};
// -1 to 1 in 4000 steps.
struct LUTAsin : LookupTable<4000> {
    static const std::array<int32_t, COUNT + 1> table;
};
struct LUTAcos : LookupTable<4000> {
    static const std::array<int32_t, COUNT + 1> table;
};
// Arctangents of the ratios from 1 to 1000. Each integer ratio starts a segment, which has one entry for every 0.001
// degrees up to the next integer.
struct LUTAtan2 {
    static constexpr int SEGMENTS = 1000;
    static const std::array<int32_t, SEGMENTS + 1> _arySize, _startIdx;
    static const std::array<int32_t, 45413> _tblTbl;
};

}
