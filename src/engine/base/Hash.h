#pragma once

#include <cstdint>
#include <string_view>

namespace engine {

// The FNV-1a hash used for all names: classes, shader properties, animator parameters, script owners. Authored data
// stores these hashes, so the function must never change. Only the empty name hashes to 0.
constexpr uint32_t HashName(std::string_view name) {
    if (name.empty()) return 0;
    uint32_t hash = 2166136261u;
    for (char c : name) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
    return hash ? hash : 1;
}

}
