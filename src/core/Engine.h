#pragma once

// Makes the engine's classes usable without a prefix. A class of the same name in namespace morvane hides the engine's.
namespace engine {}
namespace morvane {
using namespace engine;
}
