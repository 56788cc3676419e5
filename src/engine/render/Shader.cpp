#include "engine/render/Shader.h"

#include <algorithm>

namespace engine {

REGISTER(Shader)

ShaderGlobals theShaderGlobals;

void Keywords::Enable(ShaderId keyword, bool isEnabled) {
    auto place = std::lower_bound(ids.begin(), ids.end(), keyword);
    bool isThere = place != ids.end() && *place == keyword;
    if (isEnabled && !isThere) ids.insert(place, keyword);
    if (!isEnabled && isThere) ids.erase(place);
}

bool Keywords::Has(ShaderId keyword) const { return std::binary_search(ids.begin(), ids.end(), keyword); }

static std::vector<Shader*>& AllShaders() {
    static auto& shaders = *new std::vector<Shader*>;
    return shaders;
}

Shader::Shader() { AllShaders().push_back(this); }
void Shader::OnDestroy() { std::erase(AllShaders(), this); }

Shader& Shader::Make(std::string name, PropertySet properties) {
    Shader& shader = *Create<Shader>();
    shader.name = std::move(name);
    shader.properties = std::move(properties);
    return shader;
}

Shader* Shader::Find(std::string_view name) {
    // The built-in shaders are created on first use.
    Standard();
    Colored();

    auto& all = AllShaders();
    auto found = std::find_if(all.rbegin(), all.rend(), [&](Shader* shader) { return shader->name == name; });
    return found == all.rend() || name.empty() ? nullptr : *found;
}

Shader& Shader::Standard() {
    static Shader& shader = Make("Standard",
        {{"_Color", Color::White}, {"_MainTex", Ref<Texture>()}, {"_MainTex_ST", Vector4{1, 1, 0, 0}}, {"_Lit", 1}});
    return shader;
}

Shader& Shader::Colored() {
    static Shader& shader = Make("Hidden/Internal-Colored",
        {{"_Color", Color::White}, {"_SrcBlend", 5}, {"_DstBlend", 10}, {"_ZWrite", 0}, {"_Cull", 0}});
    return shader;
}

}
