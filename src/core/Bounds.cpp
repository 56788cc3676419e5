#include "core/Bounds.h"

namespace morvane {

int Bounds::GetHashCode() const {
    return m_Center.GetHashCode() ^ static_cast<int>(static_cast<uint32_t>(m_Extents.GetHashCode()) << 2);
}

std::string Bounds::ToString() const { return "Center: " + m_Center.ToString() + ", Extents: " + m_Extents.ToString(); }

}
