#pragma once

#include <cstdint>

// The sample's panel types: the keys of Assets/Datas/Config/UIConfig.asset.
namespace morvane::PanelId {

inline constexpr uint16_t Title = 1, Home = 2, Guide = 3, Battle = 4, Result = 5, Tip = 9;

}
