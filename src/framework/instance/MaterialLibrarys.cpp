#include "framework/instance/MaterialLibrarys.h"

#include "engine/base/Pool.h"
#include "framework/instance/AShadersTabs.h"

namespace morvane {

static Pool<LibRender>& Libraries() {
    static auto& pool = *new Pool<LibRender>(MaterialLibrarys::MAX_STACK_POOL);
    return pool;
}

LibRender* MaterialLibrarys::NewLibray() { return &Libraries().Take(); }

void MaterialLibrarys::RecycleLibray(LibRender* lib) {
    lib->Clear();
    Libraries().Return(*lib);
}

void MaterialLibrarys::LerpToMaterial(
    LibRenders libRenders, Material* material, float fTime, int index, float fKeepTime, bool bAutoDestroy) {
    for (LibRender* render : libRenders) render->LerpToMaterial(material, fTime, index, fKeepTime, bAutoDestroy);
}

void MaterialLibrarys::FadeoutLerpMaterial(LibRenders libRenders) {
    for (LibRender* render : libRenders) render->FadeoutLerp();
}

void MaterialLibrarys::EnableKeyWorld(LibRenders libRenders, std::string_view keyWorld, bool bEnable, int index) {
    if (keyWorld.empty()) return;
    for (LibRender* render : libRenders)
        render->EachRuntime(index, [&](Material& material, int) { material.keywords.Enable(keyWorld, bEnable); });
}

void MaterialLibrarys::ReplaceShader(LibRenders Libs, std::string_view name, int index) {
    if (!AShadersTabs::IsValid()) return;
    for (LibRender* render : Libs)
        render->EachRuntime(index, [&](Material& material, int) {
            const auto* look = material.shader ? AShadersTabs::FindShader(material.shader->Name(), name) : nullptr;
            if (!look) return;
            for (const std::string& keyWorld : look->keyWorlds)
                if (!keyWorld.empty()) material.keywords.Enable(keyWorld);
            if (look->shader) material.shader = look->shader;
        });
}

}
