#pragma once

#include "core/FVector.h"

namespace morvane {

// A fixed-point axis-aligned box, given by its centre and half size. The float version is engine::Bounds.
struct Bounds {
    constexpr Bounds() = default;
    constexpr Bounds(const FVector3& center, const FVector3& extents) : m_Center(center), m_Extents(extents) {}

    constexpr FVector3 center() const { return m_Center; }
    constexpr FVector3 extents() const { return m_Extents; }
    constexpr FVector3 min() const { return m_Center - m_Extents; }
    constexpr FVector3 max() const { return m_Center + m_Extents; }

    constexpr bool operator==(const Bounds&) const = default;
    int GetHashCode() const;
    std::string ToString() const; // "Center: (0.00,0.00,0.00), Extents: (1.00,1.00,1.00)"

private:
    FVector3 m_Center, m_Extents;
};

}
