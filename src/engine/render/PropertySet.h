#pragma once

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"

#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace engine {

class Texture;

// The number of a shader property's name, the same for the whole run. 0 is no property: that of an empty name.
class ShaderId {
public:
    constexpr ShaderId(int number = 0) : number(number) {}
    ShaderId(std::string_view name);
    ShaderId(const char* name) : ShaderId(std::string_view(name)) {}
    ShaderId(const std::string& name) : ShaderId(std::string_view(name)) {}
    constexpr operator int() const { return number; }
    const std::string& Name() const;

private:
    int number;
};

using ShaderValue =
    std::variant<std::monostate, float, int, Vector4, Color, Matrix4x4, Ref<Texture>, std::vector<Vector4>>;

// The value as a T: numbers read as each other, and so do colours and vectors. Null or another kind of value gives a T
// of zeros.
template<class T> T ReadShaderValue(const ShaderValue* value);

// Values of shader properties. Blocks of renderers, materials, shaders and the globals are all made of it.
//
//     block.Set("_Color", Color::Red);      // or by number, in loops
class PropertySet {
public:
    struct Entry {
        ShaderId id;
        ShaderValue value;
        bool operator==(const Entry&) const = default;
    };

    PropertySet() = default;
    PropertySet(std::initializer_list<Entry> entries) : entries(entries) {}

    template<class T> void Set(ShaderId id, const T& value) {
        ShaderValue& held = Place(id);
        if (T* same = std::get_if<T>(&held)) *same = value; // a list keeps its memory
        else held = value;
    }
    void Set(ShaderId id, const ShaderValue& value) { Place(id) = value; }
    void Set(const PropertySet& others);        // takes up what the others have
    const ShaderValue* Find(ShaderId id) const; // null if it was never set
    template<class T> T Get(ShaderId id) const { return ReadShaderValue<T>(Find(id)); }

    bool IsEmpty() const { return entries.empty(); }
    void Clear() { entries.clear(); } // keeps the memory
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }
    bool operator==(const PropertySet&) const = default;

private:
    ShaderValue& Place(ShaderId id);

    std::vector<Entry> entries; // a handful, in the order they came
};

template<class T> T ReadShaderValue(const ShaderValue* value) {
    if (const T* same = std::get_if<T>(value)) return *same;
    if constexpr (std::is_same_v<T, float>) {
        if (auto* whole = std::get_if<int>(value)) return static_cast<float>(*whole);
    } else if constexpr (std::is_same_v<T, int>) {
        if (auto* real = std::get_if<float>(value)) return ToInteger<int>(*real);
    } else if constexpr (std::is_same_v<T, Vector4>) {
        if (auto* color = std::get_if<Color>(value)) return {color->r, color->g, color->b, color->a};
    } else if constexpr (std::is_same_v<T, Color>) {
        auto* v = std::get_if<Vector4>(value);
        return v ? Color{v->x, v->y, v->z, v->w} : Color::Clear;
    }
    return T();
}

}
