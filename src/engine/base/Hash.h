#pragma once

#include <cstdint>
#include <string_view>

namespace engine {

// The one hash of names: of classes, shader properties, animator parameters, script owners. It is stored in authored
// data, so it never changes. 0 means "no name".
constexpr uint32_t HashName(std::string_view name) {
    if (name.empty()) return 0;
    uint32_t hash = 2166136261u;
    for (char c : name) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
    return hash ? hash : 1;
}

}
