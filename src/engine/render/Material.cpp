/*
 * Stores a material's own values and resolves reads through fallbacks. Find goes from own values
 * to the globals to the shader's defaults, while FindWithDefault leaves out the globals.
 * SetTextureScale and Lerp use the latter, so they do not store a passing global value in the
 * material.
 */
#include "engine/render/Material.h"

namespace engine {

REGISTER(Material)

Material& Material::Make(std::string name, Shader& shader) {
    Material& material = *Create<Material>();
    material.name = std::move(name);
    material.shader = &shader;
    return material;
}

// Properties and keywords come over in CopyPropertiesFrom; another field is lost in the copy
// unless it is assigned here.
Material& Material::Clone() const {
    Material& copy = *Create<Material>();
    copy.name = name;
    copy.shader = shader;
    copy.enableInstancing = enableInstancing;
    copy.CopyPropertiesFrom(*this);
    return copy;
}

const ShaderValue* Material::FindWithDefault(ShaderId id) const {
    const ShaderValue* own = properties.Find(id);
    return own || !shader ? own : shader->properties.Find(id);
}

const ShaderValue* Material::Find(ShaderId id) const {
    if (const ShaderValue* own = properties.Find(id)) return own;
    const ShaderValue* global = theShaderGlobals.properties.Find(id);
    return global || !shader ? global : shader->properties.Find(id);
}

bool Material::IsTransparent() const {
    static const ShaderId blend = "_DstBlend";
    return Get<int>(blend) != 0;
}

void Material::SetTextureScale(std::string_view texture, const Vector2& scale) {
    ShaderId id = std::string(texture) + "_ST";
    // Starts from the current value to keep the offset: (1, 1, 0.5, 0) with scale (2, 3) becomes
    // (2, 3, 0.5, 0).
    Vector4 scaleAndOffset = ReadShaderValue<Vector4>(FindWithDefault(id));
    scaleAndOffset.x = scale.x;
    scaleAndOffset.y = scale.y;
    Set(id, scaleAndOffset);
}

PassFunctions Material::PreparePass(size_t pass) const {
    // No shader, a number out of range or an empty entry all give empty functions.
    if (!shader || pass >= shader->passes.size() || !shader->passes[pass]) return {};
    return shader->passes[pass](*this);
}

void Material::CopyPropertiesFrom(const Material& other) {
    properties = other.properties;
    keywords = other.keywords;
}

// `from` or `to` may be this material, so each value is read immediately before its only write.
void Material::Lerp(const Material& from, const Material& to, float t) {
    t = Clamp01(t);
    auto blend = [&](ShaderId id) {
        const ShaderValue *a = from.FindWithDefault(id), *b = to.FindWithDefault(id);
        if (!a || !b) return;
        // A property that none of the three has set is left unset, because the shader may take it from the globals.
        if (!from.properties.Find(id) && !to.properties.Find(id) && !properties.Find(id)) return;

        // The type found in `from` decides how `to` is read. From 2 to 6 at 0.25 gives 3. Types
        // without a branch below, such as textures, keep their value.
        auto between = [&]<class T>(const T& value) { Set(id, engine::Lerp(value, ReadShaderValue<T>(b), t)); };
        if (auto* number = std::get_if<float>(a)) between(*number);
        else if (auto* color = std::get_if<Color>(a)) between(*color);
        else if (auto* vector = std::get_if<Vector4>(a)) between(*vector);
    };

    if (from.shader)
        for (const auto& [id, value] : from.shader->properties) blend(id);
    // Adds the values that the first loop did not reach. One that only `to` has set is blended
    // only if the shader of `from` lists it.
    for (const auto& [id, value] : from.properties)
        if (!from.HasProperty(id)) blend(id);
}

}
