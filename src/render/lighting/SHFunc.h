#pragma once

#include <array>

namespace morvane {

// The real spherical harmonics, with z as the polar axis. The coefficient of band l and order m has index l(l + 1) + m.
namespace SHFunc {

extern std::array<int, 32> LM16; // after Init: l of the first 16 indices, then their m
void Init();

void tranferK(int k, int& l, int& m);
float P(int l, int m, float x); // the associated Legendre polynomial with the factor (-1)^m, for m >= 0
float K(int l, int m);          // the normalization factor, for m >= 0
int Factorial(int n);           // exact up to 12
float SH(int l, int m, float theta, float phi);

}

}
