/*
 * Keeps the registries through which shaders are found by name. Each Shader enters the list when
 * constructed and leaves it in OnDestroy. A CodedShader registers only itself at construction, and
 * its Shader is built when Get first runs, often through Shader::Find.
 */
#include "engine/render/Shader.h"

#include <algorithm>

namespace engine {

REGISTER(Shader)

ShaderGlobals theShaderGlobals;

void Keywords::Enable(ShaderId keyword, bool isEnabled) {
    // Inserting at the lower bound keeps the ids sorted and unique, which the binary search in Has
    // relies on.
    auto place = std::lower_bound(ids.begin(), ids.end(), keyword);
    bool isThere = place != ids.end() && *place == keyword;
    if (isEnabled && !isThere) ids.insert(place, keyword);
    if (!isEnabled && isThere) ids.erase(place);
}

bool Keywords::Has(ShaderId keyword) const { return std::binary_search(ids.begin(), ids.end(), keyword); }

static std::vector<Shader*>& AllShaders() {
    // Created on first call, so static constructors in other source files can register in whatever
    // order they run.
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
    if (name.empty()) return nullptr;

    auto& all = AllShaders();
    // Searching backwards makes the newest of several equal names win.
    auto found = std::find_if(all.rbegin(), all.rend(), [&](Shader* shader) { return shader->name == name; });
    return found != all.rend() ? *found : CodedShader::Find(name);
}

static std::vector<CodedShader*>& AllCodedShaders() {
    static auto& shaders = *new std::vector<CodedShader*>;
    return shaders;
}

CodedShader::CodedShader(const char* name, void (*define)(Shader&)) : name(name), define(define) {
    AllCodedShaders().push_back(this);
}

Shader& CodedShader::Get() {
    if (shader) return *shader;

    // Assigned before `define` runs, so a lookup of this shader from there returns it instead of
    // creating another.
    shader = &Shader::Make(name);
    define(*shader);

    // It counts as the oldest, so that it never hides a shader of the same name that was loaded before its first use.
    auto& all = AllShaders();
    // The constructor appended it as the newest, so it has to be moved.
    std::erase(all, shader.Get());
    all.insert(all.begin(), shader.Get());
    return *shader;
}

Shader* CodedShader::Find(std::string_view name) {
    for (CodedShader* coded : AllCodedShaders())
        if (coded->name == name) return &coded->Get();
    return nullptr;
}

}
