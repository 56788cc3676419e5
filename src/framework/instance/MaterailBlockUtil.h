#pragma once

#include "core/Engine.h"
#include "engine/render/Renderer.h"

#include <span>

namespace morvane {

// Writes one type of shader value to any kind of target. Does nothing for an empty name or a null target.
//
// With `bBlock`, the value goes into a property block: that of material slot `index`, or of the whole renderer if
// `index` is negative. Otherwise it goes into the material in that slot (or all materials), either the shared ones or
// the renderer's own.
template<class T> struct PropertySetter {
    void operator()(Renderer* render, std::string_view propertyName, const T& param, bool bBlock = true,
        bool bShare = true, int index = -1) const;
    void operator()(std::span<const Ref<Renderer>> renders, std::string_view propertyName, const T& param,
        bool bBlock = true, bool bShare = true, int index = -1) const;
    // These two overloads write to the object's first renderer.
    void operator()(SceneObject* go, std::string_view propertyName, const T& param, bool bBlock = true,
        bool bShare = true, int index = -1) const;
    void operator()(Transform* trans, std::string_view propertyName, const T& param, bool bBlock = true,
        bool bShare = true, int index = -1) const;
    // Writes to the material only if it has the property.
    void operator()(Material* material, std::string_view strProperty, const T& value) const;
    // Sets a global value for all shaders.
    void operator()(std::string_view propertyName, const T& value) const;
};

// Sets shader values on renderers, on materials or globally:
//
//     MaterailBlockUtil::SetRenderColor(renderer, "_Color", Color::Red);
//     MaterailBlockUtil::SetGlobalFloat("_Wetness", 0.5f);
class MaterailBlockUtil {
public:
    MaterailBlockUtil() = delete;
    using TextureRef = Ref<Texture>;
    using Vectors = std::vector<Vector4>;

    static int BuildPropertyID(std::string_view propertyName) { return ShaderId(propertyName); } // 0 for an empty name
    static int ProjectorColorID();

    // All of these are PropertySetters, so the arguments, not the name, decide where the value goes.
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
    static constexpr ListSetter SetGlobalVectorArray{}; // also accepts a matrix
    // Uses x and y of `param`. Always writes to the materials, even with `bBlock`.
    static void SetTextureScale(
        Renderer* render, std::string_view propertyName, const Vector4& param, bool bBlock, bool bShare, int index);
    static void SetGlobalLOD(int lod) { theShaderGlobals.maximumLevelOfDetail = lod; }

    // Reads from the whole renderer's property block. Returns zero if the value is not set.
    static Vector4 GetRenderVector(const Renderer* render, std::string_view propertyName);
    // These two read from the object's MeshRenderer and ignore other renderer types.
    static Vector4 GetGoVector(const SceneObject* target, std::string_view propertyName);
    static Vector4 GetTransformVector(const Transform* target, std::string_view propertyName);

    // Clears the per-slot property blocks, but not the block of the whole renderer.
    static void ClearBlock(Renderer* render);
    static void ClearBlock(std::span<const Ref<Renderer>> renders);
    static void ClearBlock(SceneObject* go);
    static void ClearRendersBlock(std::span<const Ref<Renderer>> renders) { ClearBlock(renders); }
    static void ClearaGOBlock(SceneObject* go) { ClearBlock(go); }

    // The scratch block that the setters fill. A caller that binds its own block finds the last written values in it.
    static void BindBlock(PropertySet* propertyBlock);
    static void UnBindBlock() { BindBlock(nullptr); }
    static PropertySet& GetBlockProp();
    static const PropertySet& GetEmptyBlockProp();

    static const Renderer::Materials& GetMaterials(Renderer& render, bool bShare) {
        return bShare ? render.SharedMaterials() : render.OwnMaterials();
    }
};

}
