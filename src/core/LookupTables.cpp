#include "core/LookupTables.h"

#include <algorithm>
#include <type_traits>

namespace morvane {

// The tables are built at compile time if the compiler can evaluate sines, otherwise before all other static objects.
// The functions are evaluated in double and rounded to float, because their float versions differ between C libraries.
#if defined(__clang__)
#define TABLE __attribute__((init_priority(101))) const
#else
#define TABLE constexpr
#endif

template<class Table, class F> static constexpr auto FillTable(F element) {
    std::remove_const_t<Table> table{};
    for (int i = 0; i < static_cast<int>(table.size()); ++i) table[i] = element(i);
    return table;
}

// Angles, ratios and the functions' results all pass through a float.
static constexpr auto toRaw = [](double value) { return static_cast<int32_t>(static_cast<float>(value) * 10000.0); };
static constexpr auto angleOf = [](int i) { return static_cast<float>(i * double(3.14159274f) / LUTSin::HALF_COUNT); };
static constexpr auto ratioOf = [](int i) { return static_cast<float>(i / double(LUTAsin::HALF_COUNT) - 1); };

TABLE std::array<int32_t, LUTSin::COUNT + 1> LUTSin::table =
    FillTable<decltype(table)>([](int i) { return toRaw(__builtin_sin(angleOf(i))); });
TABLE std::array<int32_t, LUTCos::COUNT + 1> LUTCos::table =
    FillTable<decltype(table)>([](int i) { return toRaw(__builtin_cos(angleOf(i))); });
TABLE std::array<int32_t, LUTAsin::COUNT + 1> LUTAsin::table =
    FillTable<decltype(table)>([](int i) { return toRaw(__builtin_asin(ratioOf(i))); });
TABLE std::array<int32_t, LUTAcos::COUNT + 1> LUTAcos::table =
    FillTable<decltype(table)>([](int i) { return toRaw(__builtin_acos(ratioOf(i))); });

TABLE std::array<int32_t, LUTAtan2::SEGMENTS + 1> LUTAtan2::_arySize = FillTable<decltype(_arySize)>([](int i) {
    if (i == SEGMENTS) return 1;
    auto degrees = [](int ratio) { return static_cast<float>(__builtin_atan(ratio)) * 57.29578f; };
    return std::max(static_cast<int>((degrees(i + 2) - degrees(i + 1)) * 1000), 1);
});
TABLE std::array<int32_t, LUTAtan2::SEGMENTS + 1> LUTAtan2::_startIdx =
    FillTable<decltype(_startIdx)>([next = 0](int i) mutable {
        if (i == SEGMENTS) return static_cast<int>(_tblTbl.size());
        int start = next;
        next += _arySize[i];
        return start;
    });
TABLE std::array<int32_t, 45413> LUTAtan2::_tblTbl = FillTable<decltype(_tblTbl)>([segment = 0](int i) mutable {
    if (i == static_cast<int>(_tblTbl.size()) - 1) return 7853; // belongs to no segment
    if (i == _startIdx[segment + 1]) ++segment;
    double ratio = segment + 1 + double(i - _startIdx[segment]) / _arySize[segment];
    return toRaw(__builtin_atan(static_cast<float>(ratio)));
});

}
