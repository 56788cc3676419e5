/*
 * Times arithmetic, vector, matrix and box operations of the fixed-point types next to
 * hand-written equivalents in double. One constant table, filled before main, holds the fixed
 * inputs and their conversions to double. PAIR turns two expressions in `i` into two benchmarks,
 * and Run evaluates them over the table.
 */
#include "core/FQuaternion.h"
#include "core/IntersetionUtil.h"

#include <benchmark/benchmark.h>
#include <random>

// Compares fixed point with the same work in double. Both halves of a pair run over the same numbers.
using namespace morvane;

namespace {
constexpr int Count = 1024;

struct Point {
    double x, y, z;
};
// Stored column by column: row r of column c is m[4 * c + r], so the translation is in m[12] to
// m[14].
struct Matrix {
    double m[16];
};

struct Data {
    FFloat fixed[Count];
    double real[Count];
    FVector3 fixedPoints[Count];
    Point realPoints[Count];
    FMatrix4x4 fixedMatrices[Count];
    Matrix realMatrices[Count];

    Data() {
        std::mt19937 random(1);
        // Gives raw values from -limit * 10000 up to one below limit * 10000; a limit of 100 gives
        // -1,000,000 to 999,999.
        auto number = [&](int limit) { return static_cast<int>(random() % (2 * limit * 10000)) - limit * 10000; };
        for (int i = 0; i < Count; ++i) {
            // The sign is dropped and 1 added, so the raw value lies between 1 and 1,000,001. Zero
            // would break the division, and a negative number the root.
            fixed[i] = FFloat::Raw(std::abs(number(100)) + 1);
            real[i] = fixed[i].ToDouble();
            fixedPoints[i] = FVector3::Raw(number(100), number(100), number(100));
            realPoints[i] = {fixedPoints[i].x.ToDouble(), fixedPoints[i].y.ToDouble(), fixedPoints[i].z.ToDouble()};
            auto degrees = [&] { return FFloat::Raw(number(180)); };
            // The offsets shrink to three percent, which brings the boxes close together. Boxes
            // far apart would be told apart by one of the first axes, and the rest of the test
            // would hardly run.
            fixedMatrices[i] = FMatrix4x4::TRS(
                fixedPoints[i] * 0.03f, FQuaternion::Euler(degrees(), degrees(), degrees()), FVector3::one);
            for (int k = 0; k < 16; ++k) realMatrices[i].m[k] = fixedMatrices[i][k].ToDouble();
        }
    }
} const data;

// Runs `work(i)` over all numbers and keeps each result.
template<class F> void Run(benchmark::State& state, F work) {
    for (auto _ : state)
        for (int i = 0; i < Count - 1; ++i) benchmark::DoNotOptimize(work(i));
    state.SetItemsProcessed(state.iterations() * (Count - 1));
}

Point Normalized(const Point& p) {
    double length = std::sqrt(p.x * p.x + p.y * p.y + p.z * p.z);
    // A zero vector stays zero, as dividing by its length would give NaN.
    return length == 0 ? Point() : Point{p.x / length, p.y / length, p.z / length};
}
Point MultiplyPoint(const Matrix& a, const Point& p) {
    auto row = [&](int r) { return a.m[r] * p.x + a.m[4 + r] * p.y + a.m[8 + r] * p.z + a.m[12 + r]; };
    double w = row(3);
    // A w of 1 changes nothing and a w of 0 cannot divide, so both return the sums as they are.
    if (w == 1 || w == 0) return {row(0), row(1), row(2)};
    return {row(0) / w, row(1) / w, row(2) / w};
}
Matrix Multiply(const Matrix& a, const Matrix& b) {
    Matrix result;
    // `i` is the start of a column in both `b` and the result. For i = 4 and row = 2, m[6] becomes
    // a.m[2] * b.m[4] + a.m[6] * b.m[5] + a.m[10] * b.m[6] + a.m[14] * b.m[7].
    for (int i = 0; i < 16; i += 4) {
        const double* column = b.m + i;
        for (int row = 0; row < 4; ++row)
            result.m[i + row] =
                a.m[row] * column[0] + a.m[4 + row] * column[1] + a.m[8 + row] * column[2] + a.m[12 + row] * column[3];
    }
    return result;
}

// The separating-axis test in double, also using centres and arms.
bool Overlap(const Matrix& a, const Matrix& b) {
    // Columns 0 to 2 are the arms of a box and column 3 is its centre. This holds only for boxes
    // with a half size of one around their own origin, which is what BoxAgainstBox passes to the
    // fixed version.
    auto axis = [](const Matrix& m, int i) { return Point{m.m[4 * i], m.m[4 * i + 1], m.m[4 * i + 2]}; };
    auto dot = [](const Point& u, const Point& v) { return u.x * v.x + u.y * v.y + u.z * v.z; };
    // Compares the distance of the centres along the axis with the summed reach of the six arms.
    // For two upright boxes 3 apart on x, the way is 3 and the reach 2, so they are separate; at 2
    // apart they touch, which counts as an overlap. The axis need not have length one, as both
    // sides grow with it.
    auto separates = [&](const Point& along) {
        double way = dot(axis(b, 3), along) - dot(axis(a, 3), along), reach = 0;
        for (int i = 0; i < 3; ++i) reach += std::abs(dot(axis(a, i), along)) + std::abs(dot(axis(b, i), along));
        return std::abs(way) > reach;
    };
    // The six face directions go first, being cheaper than the nine cross products of edges below.
    for (int i = 0; i < 3; ++i)
        if (separates(axis(a, i)) || separates(axis(b, i))) return false;
    for (int i = 0; i < 3; ++i)
        for (int k = 0; k < 3; ++k) {
            Point u = axis(a, i), v = axis(b, k);
            // Parallel edges give a zero axis. Then way and reach are both 0, and 0 > 0 is false,
            // so it separates nothing.
            if (separates({u.y * v.z - u.z * v.y, u.z * v.x - u.x * v.z, u.x * v.y - u.y * v.x})) return false;
        }
    return true;
}
}

// The arguments are pasted into lambdas whose parameter is `i`, so they must use that name. A
// comma outside parentheses would split an argument.
#define PAIR(name, fixedWork, realWork)                                                                                \
    static void name##_fixed(benchmark::State& state) {                                                                \
        Run(state, [](int i) { return fixedWork; });                                                                   \
    }                                                                                                                  \
    static void name##_double(benchmark::State& state) {                                                               \
        Run(state, [](int i) { return realWork; });                                                                    \
    }                                                                                                                  \
    BENCHMARK(name##_fixed);                                                                                           \
    BENCHMARK(name##_double);

PAIR(Multiply, data.fixed[i] * data.fixed[i + 1], data.real[i] * data.real[i + 1])
PAIR(Divide, data.fixed[i] / data.fixed[i + 1], data.real[i] / data.real[i + 1])
PAIR(Root, FMath::Sqrt(data.fixed[i]), std::sqrt(data.real[i]))
PAIR(Normalize, data.fixedPoints[i].normalized(), Normalized(data.realPoints[i]))
PAIR(MatrixProduct, data.fixedMatrices[i] * data.fixedMatrices[i + 1],
    Multiply(data.realMatrices[i], data.realMatrices[i + 1]))
PAIR(TransformPoint, data.fixedMatrices[i].MultiplyPoint(data.fixedPoints[i]),
    MultiplyPoint(data.realMatrices[i], data.realPoints[i]))
PAIR(BoxAgainstBox,
    IntersetionUtil::CU_OBBOBBIntersection(
        FVector3::zero, FVector3::one, data.fixedMatrices[i], FVector3::zero, FVector3::one, data.fixedMatrices[i + 1]),
    Overlap(data.realMatrices[i], data.realMatrices[i + 1]))
PAIR(SineAndCosine, FMath::Sin(data.fixed[i]) + FMath::Cos(data.fixed[i]),
    std::sin(data.real[i]) + std::cos(data.real[i]))
PAIR(Atan2, FMath::Atan2(data.fixed[i], data.fixed[i + 1]), std::atan2(data.real[i], data.real[i + 1]))
