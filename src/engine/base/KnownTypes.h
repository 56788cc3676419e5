#pragma once

#include "engine/base/Type.h"

namespace engine {

// Returns all registered classes by the hash of their name. The loader of script modules takes out those of modules
// that are no longer in use.
std::unordered_map<uint32_t, const TypeInfo*>& KnownTypes();

}
