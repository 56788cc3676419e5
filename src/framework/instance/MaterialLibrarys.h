#pragma once

#include "engine/scene/Destroy.h"
#include "framework/instance/LibRender.h"

#include <span>

namespace morvane {

using LibRenders = std::span<LibRender* const>;

// Writes a shader value into the material copies in slot `index`, or in all slots if it is negative. `bBlock` and
// `bShare` have no effect.
template<class T> struct LibrarySetter {
    void operator()(
        LibRender* render, std::string_view propName, const T& value, bool bBlock, bool bShare, int index) const {
        if (render) (*this)(LibRenders(&render, 1), propName, value, bBlock, bShare, index);
    }
    void operator()(LibRenders libRenders, std::string_view propName, const T& value, bool /*bBlock*/, bool /*bShare*/,
        int index) const {
        const ShaderId id = propName;
        if (!id) return;

        for (LibRender* render : libRenders) render->SetValue(index, id, value);
    }
};

// Applies one change to all the renderers of an instance. See LibRender for the individual operations.
class MaterialLibrarys {
public:
    MaterialLibrarys() = delete;

    static constexpr int MAX_STACK_POOL = 32;
    static LibRender* NewLibray();
    static void RecycleLibray(LibRender* lib);
    static Material* GetInstanceMaterial(const Material& material) { return &material.Clone(); }
    static void RecyleCloneMaterial(Material* clone) { DestroyNow(clone); }

    static constexpr LibrarySetter<int> SetRenderInt{};
    static constexpr LibrarySetter<float> SetRenderFloat{};
    static constexpr LibrarySetter<Color> SetRenderColor{};
    static constexpr LibrarySetter<Vector4> SetRenderVector{};
    static constexpr LibrarySetter<Ref<Texture>> SetRenderTexture{};

    static void SetMaterial(LibRenders libRenders, Material* pMaterial, int index, bool bAutoDestroy) {
        LerpToMaterial(libRenders, pMaterial, 0, index, 0, {}, bAutoDestroy);
    }
    static void LerpToMaterial(LibRenders libRenders, Material* material, float fTime, int index, float fKeepTime,
        std::string_view fPropertyName, bool bAutoDestroy);
    static void FadeoutLerpMaterial(LibRenders libRenders);
    static void EnableKeyWorld(LibRenders libRenders, std::string_view keyWorld, bool bEnable, int index);
    // Switches to the variant `name` of each material's shader, if AShadersTabs lists one.
    static void ReplaceShader(LibRenders Libs, std::string_view name, int index);
};

}
