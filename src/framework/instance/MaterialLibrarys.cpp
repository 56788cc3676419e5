/*
 * Passes one change on to each library in a list and recycles the libraries through a pool.
 * LerpToMaterial captures a renderer's materials by itself, but the keyword and shader changes
 * reach only slots that CheckRuntime has already captured.
 */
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
    // The pool hands the same object out again, so it must first let go of its renderer and
    // copies.
    lib->Clear();
    Libraries().Return(*lib);
}

void MaterialLibrarys::LerpToMaterial(LibRenders libRenders, Material* material, float fTime, int index,
    float fKeepTime, std::string_view /*fPropertyName*/, bool bAutoDestroy) {
    for (LibRender* render : libRenders) render->LerpToMaterial(material, fTime, index, fKeepTime, bAutoDestroy);
    if (bAutoDestroy && !LibRender::IsAutoDestroyed(material)) DestroyLater(material); // no slot has taken it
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
        render->EachRuntime(index, [&](Material& material, int slot) {
            const auto* variant = material.shader ? AShadersTabs::FindShader(material.shader->Name(), name) : nullptr;
            if (!variant) return;

            // Done before the shader test, so a variant without a shader can still switch keywords
            // on.
            for (const std::string& keyWorld : variant->keyWorlds)
                if (!keyWorld.empty()) material.keywords.Enable(keyWorld);
            if (!variant->shader) return;
            material.shader = variant->shader;
            // When the look comes off, Uncover takes the defaults from this copy's shader, so it
            // has to match the visible one.
            if (Material* beneath = render->Beneath(slot)) beneath->shader = variant->shader;
        });
}

}
