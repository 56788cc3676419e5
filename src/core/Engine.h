#pragma once

// The system speaks of the engine's classes by their bare names; where it has a class of the same name, its own wins.
namespace engine {}
namespace morvane {
using namespace engine;
}
