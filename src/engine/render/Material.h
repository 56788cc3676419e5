#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/Rasterizer.h"
#include "engine/render/Texture.h"

#include <variant>

namespace engine {

// The number of a shader property's name: the same for the whole run, and never 0.
int ShaderId(std::string_view name);

using ShaderValue = std::variant<std::monostate, float, int, Vector4, Color, Matrix4x4, Ref<Texture>>;

// Values under the numbers of shader properties.
class PropertySet {
public:
    void Set(int id, ShaderValue value);
    const ShaderValue* Find(int id) const; // null if it was never set
    template<class T> T Get(int id) const {
        const ShaderValue* value = Find(id);
        const T* found = value ? std::get_if<T>(value) : nullptr;
        return found ? *found : T();
    }
    void Clear() { entries.clear(); }

private:
    struct Entry {
        int id;
        ShaderValue value;
    };
    std::vector<Entry> entries; // a handful
};

// How something is drawn, beyond its texture and colour.
class Material : public NamedObject {
    TYPE(Material, NamedObject)
public:
    PropertySet properties;
    // Gives the colour of each pixel; none leaves it as texture and vertices make it.
    std::function<Color32(const Material& material, const RasterPixel& pixel)> shade;
};

}
