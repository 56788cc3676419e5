/*
 * Converts FFloat to and from text through float, which keeps about seven significant digits.
 */
#include "core/FFloat.h"

namespace morvane {

std::string FFloat::ToString() const { return FormatFixed(ToFloat(), 3); }

bool FFloat::TryParse(std::string_view intPut, FFloat& outV) {
    auto number = ParseNumber<float>(intPut);
    // A failed parse still overwrites outV, with zero.
    outV = number ? FFloat(*number) : zero;
    return number.has_value();
}

}
