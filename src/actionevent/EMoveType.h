#pragma once

#include <cstdint>

namespace morvane {

// How a monster or an obstacle moves by itself.
enum class EMoveType : uint8_t { Fixed = 0, Rush = 1, Wander = 2, Standoff = 3, None = 255 };

}
