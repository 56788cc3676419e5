#pragma once

#include <string>
#include <string_view>

namespace engine {

// The names of the 32 layers that scene objects can be on.
class Layers {
public:
    static int Index(std::string_view name);   // -1 for an unknown name
    static const std::string& Name(int index); // empty for a layer without a name
    static void SetName(int index, std::string name);
};

}
