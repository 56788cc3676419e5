#pragma once

#include "framework/instance/LibRender.h"

#include <span>

namespace morvane {

using LibRenders = std::span<LibRender* const>;

// Writes a value into the copies of the materials in slot `index`, or in all slots if it is negative.
template<class T> struct LibrarySetter {
    void operator()(LibRenders libRenders, std::string_view propName, const T& value, int index) const {
        const ShaderId id = propName;
        if (!id) return;
        for (LibRender* render : libRenders)
            render->EachRuntime(index, [&](Material& material, int) { material.Set(id, value); });
    }
};

// One change to all the renderers of an instance; LibRender says what each does.
class MaterialLibrarys {
public:
    MaterialLibrarys() = delete;

    static constexpr int MAX_STACK_POOL = 32;
    static LibRender* NewLibray();
    static void RecycleLibray(LibRender* lib);

    static constexpr LibrarySetter<int> SetRenderInt{};
    static constexpr LibrarySetter<float> SetRenderFloat{};
    static constexpr LibrarySetter<Color> SetRenderColor{};
    static constexpr LibrarySetter<Vector4> SetRenderVector{};
    static constexpr LibrarySetter<Ref<Texture>> SetRenderTexture{};

    static void SetMaterial(LibRenders libRenders, Material* pMaterial, int index, bool bAutoDestroy) {
        LerpToMaterial(libRenders, pMaterial, 0, index, 0, bAutoDestroy);
    }
    static void LerpToMaterial(
        LibRenders libRenders, Material* material, float fTime, int index, float fKeepTime, bool bAutoDestroy);
    static void FadeoutLerpMaterial(LibRenders libRenders);
    static void EnableKeyWorld(LibRenders libRenders, std::string_view keyWorld, bool bEnable, int index);
    // The look called `name` in the table of AShadersTabs, for those shaders that have one.
    static void ReplaceShader(LibRenders Libs, std::string_view name, int index);
};

}
