#pragma once

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"

#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace engine {

class Texture;

// An interned shader property name, stable for the whole run. Id 0 is the empty name and means no property.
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

using ShaderValue = std::variant<std::monostate, float, int, Vector4, Color, Matrix4x4, Ref<Texture>,
    std::vector<Vector4>, std::vector<float>>;

// Converts a value to T: int and float convert to each other, as do Color and Vector4. A null pointer or any other type
// gives a zeroed T.
template<class T> T ReadShaderValue(const ShaderValue* value);

// Shader property values by id. Used by property blocks, materials, shader defaults and the shader globals.
//
//     block.Set("_Color", Color::Red);      // in loops, keep the ShaderId instead of passing the name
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
        if (T* same = std::get_if<T>(&held)) *same = value; // reuses the memory of a list
        else held = value;
    }
    void Set(ShaderId id, const ShaderValue& value) { Place(id) = value; }
    void Set(const PropertySet& others);        // merges the other set into this one
    const ShaderValue* Find(ShaderId id) const; // null if it was never set
    template<class T> T Get(ShaderId id) const { return ReadShaderValue<T>(Find(id)); }

    bool IsEmpty() const { return entries.empty(); }
    void Clear() { entries.clear(); } // keeps the allocated memory
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }
    bool operator==(const PropertySet&) const = default;

private:
    ShaderValue& Place(ShaderId id);

    std::vector<Entry> entries; // in insertion order; few enough for a linear search
};

template<class T> T ReadShaderValue(const ShaderValue* value) {
    if (const T* same = std::get_if<T>(value)) return *same;
    if constexpr (std::is_same_v<T, float>) {
        if (auto* integer = std::get_if<int>(value)) return static_cast<float>(*integer);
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
