#pragma once

#include "core/FVector.h"

#include <doctest/doctest.h>

// Failed checks print fixed-point values as decimal numbers.
template<> struct doctest::StringMaker<morvane::FFloat> {
    static String convert(morvane::FFloat value) { return value.ToString().c_str(); }
};
template<> struct doctest::StringMaker<morvane::FVector3> {
    static String convert(const morvane::FVector3& value) { return value.ToString().c_str(); }
};
