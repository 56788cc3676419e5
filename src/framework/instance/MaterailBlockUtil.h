#pragma once

#include "core/Engine.h"
#include "engine/render/Renderer.h"

#include <span>

namespace morvane {

// Writes one kind of shader value, wherever it belongs. Nothing happens for an empty name or a missing target.
//
// With `bBlock` a renderer keeps its materials, and the value goes into its block: that of the slot `index`, or that of
// the whole renderer if `index` is negative. Otherwise it goes into its materials, shared or its own: the one in that
// slot, or all.
template<class T> struct PropertySetter {
    void operator()(Renderer* render, std::string_view propertyName, const T& param, bool bBlock = true,
        bool bShare = true, int index = -1) const;
    void operator()(std::span<const Ref<Renderer>> renders, std::string_view propertyName, const T& param,
        bool bBlock = true, bool bShare = true, int index = -1) const;
    // The first renderer of that object.
    void operator()(SceneObject* go, std::string_view propertyName, const T& param, bool bBlock = true,
        bool bShare = true, int index = -1) const;
    void operator()(Transform* trans, std::string_view propertyName, const T& param, bool bBlock = true,
        bool bShare = true, int index = -1) const;
    // Only if the material has this property.
    void operator()(Material* material, std::string_view strProperty, const T& value) const;
    // For all shaders.
    void operator()(std::string_view propertyName, const T& value) const;
};

// The game's way to change the looks of things:
//
//     MaterailBlockUtil::SetRenderColor(renderer, "_Color", Color::Red);
//     MaterailBlockUtil::SetGlobalFloat("_Wetness", 0.5f);
class MaterailBlockUtil {
public:
    MaterailBlockUtil() = delete;
    using TextureRef = Ref<Texture>;
    using Vectors = std::vector<Vector4>;

    static int BuildPropertyID(std::string_view propertyName) { return ShaderId(propertyName); } // 0 for no name
    static int ProjectorColorID();

    // All are the setter above: what they are given decides where the value goes.
    static constexpr PropertySetter<float> SetFloat{}, SetRenderFloat{}, SetGoFloat{}, SetTransformFloat{},
        SetRendersFloat{}, SetGlobalFloat{};
    static constexpr PropertySetter<int> SetRenderInt{}, SetGoInt{}, SetTransformInt{}, SetRendersInt{}, SetGlobalInt{};
    static constexpr PropertySetter<Vector4> SetVector4{}, SetRenderVector{}, SetGoVector{}, SetTransformVector{},
        SetRendersVector{}, SetGlobalVector{};
    static constexpr PropertySetter<Color> SetColor{}, SetRenderColor{}, SetGoColor{}, SetTransformColor{},
        SetRendersColor{}, SetGlobalColor{};
    static constexpr PropertySetter<TextureRef> SetTexture{}, SetGlobalTexture{};
    static constexpr PropertySetter<Vectors> SetRenderVectorArray{}, SetGoVectorArray{};
    static constexpr PropertySetter<Matrix4x4> SetMatrix{};
    struct ListSetter : PropertySetter<Vectors>, PropertySetter<Matrix4x4> {
        using PropertySetter<Vectors>::operator();
        using PropertySetter<Matrix4x4>::operator();
    };
    static constexpr ListSetter SetGlobalVectorArray{}; // or a matrix
    // The x and y of `param`; always in the materials.
    static void SetTextureScale(
        Renderer* render, std::string_view propertyName, const Vector4& param, bool bBlock, bool bShare, int index);
    static void SetGlobalLOD(int lod) { theShaderGlobals.maximumLevelOfDetail = lod; }

    // What the block of the whole renderer says; zero if nothing.
    static Vector4 GetRenderVector(const Renderer* render, std::string_view propertyName);
    // The same of an object's mesh renderer: other kinds are not asked.
    static Vector4 GetGoVector(const SceneObject* target, std::string_view propertyName);
    static Vector4 GetTransformVector(const Transform* target, std::string_view propertyName);

    // Empties the blocks of the slots. That of the whole renderer stays.
    static void ClearBlock(Renderer* render);
    static void ClearBlock(std::span<const Ref<Renderer>> renders);
    static void ClearBlock(SceneObject* go);
    static void ClearRendersBlock(std::span<const Ref<Renderer>> renders) { ClearBlock(renders); }
    static void ClearaGOBlock(SceneObject* go) { ClearBlock(go); }

    // The block that is filled in on the way to a renderer. Who binds one of its own finds there what was written last.
    static void BindBlock(PropertySet* propertyBlock);
    static void UnBindBlock() { BindBlock(nullptr); }
    static PropertySet& GetBlockProp();
    static const PropertySet& GetEmptyBlockProp();

    static const Renderer::Materials& GetMaterials(Renderer& render, bool bShare) {
        return bShare ? render.SharedMaterials() : render.OwnMaterials();
    }
};

}
