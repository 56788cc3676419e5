/*
 * Maps layer names to indices and back through one table of 32 strings, which SetName can change
 * at run time.
 */
#include "engine/scene/Layers.h"

#include <algorithm>
#include <array>

namespace engine {

static std::array<std::string, 32>& LayerNames() {
    static auto& names = *new std::array<std::string, 32>{"Default", "TransparentFX", "Ignore Raycast", "", "Water",
        "UI", "", "", "BackLayer", "ForeLayer", "PhysicLayer", "EffectLayer", "UI_3D", "UIBG_3D", "UIBGAfter_3D"};
    return names;
}

// "Water" gives 4. If two layers share a name, the lower index wins. An empty name is refused,
// since it would match the first unnamed layer.
int Layers::Index(std::string_view name) {
    auto& names = LayerNames();
    auto found = std::find(names.begin(), names.end(), name);
    return name.empty() || found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

const std::string& Layers::Name(int index) {
    static const std::string none;
    return index >= 0 && index < 32 ? LayerNames()[static_cast<size_t>(index)] : none;
}

void Layers::SetName(int index, std::string name) {
    if (index >= 0 && index < 32) LayerNames()[static_cast<size_t>(index)] = std::move(name);
}

}
