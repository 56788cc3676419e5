#pragma once

#include <cstdint>

namespace morvane {

// How the height of the terrain is applied to a position.
enum class ETerrainHeightType : int32_t { None = 0, TerrainY = 1, TerrainH = 2 };

}
