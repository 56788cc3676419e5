/*
 * Writes shader values to property blocks, materials or the global set, and reads vectors back
 * from blocks. The overloads for a transform, an object and a list of renderers all end in the one
 * for a single renderer, which chooses between block and materials. Block writes pass through one
 * scratch block, either a bound one or a common fallback, so each write replaces what the previous
 * one left there.
 */
#include "framework/instance/MaterailBlockUtil.h"

#include "engine/scene/SceneObject.h"

namespace morvane {

// Not owned: whoever binds a block must keep it alive until it is unbound or another is bound, as
// every block write goes through this pointer.
static PropertySet* boundBlock = nullptr;

int MaterailBlockUtil::ProjectorColorID() {
    static const ShaderId id = "_ProjectorColor";
    return id;
}

void MaterailBlockUtil::BindBlock(PropertySet* propertyBlock) { boundBlock = propertyBlock; }

PropertySet& MaterailBlockUtil::GetBlockProp() {
    // Used while nothing is bound. It lives until the program ends, and its contents mean nothing
    // between two writes.
    static auto& shared = *new PropertySet;
    return boundBlock ? *boundBlock : shared;
}

const PropertySet& MaterailBlockUtil::GetEmptyBlockProp() {
    static const PropertySet empty;
    return empty;
}

// ---- Writing

// Visits the material in slot `index`, or all materials if it is negative.
template<class Write> static void EachMaterial(const Renderer::Materials& materials, int index, const Write& write) {
    // Null materials are skipped, and an index past the end visits nothing. With three materials,
    // index 1 reaches the second and -1 reaches all three.
    for (size_t i = 0; i < materials.size(); ++i)
        if (materials[i] && (index < 0 || static_cast<size_t>(index) == i)) write(*materials[i]);
}

template<class T>
void PropertySetter<T>::operator()(
    Renderer* render, std::string_view propertyName, const T& param, bool bBlock, bool bShare, int index) const {
    const ShaderId id = propertyName;
    if (!render || !id) return;

    if (bBlock) {
        PropertySet& block = MaterailBlockUtil::GetBlockProp();
        // Starts from the renderer's present block, because setting a block replaces the old one
        // whole. If it already holds a colour and a float is written, both are set afterwards;
        // without this copy the colour would be lost.
        block = render->PropertyBlock(index);
        block.Set(id, param);
        render->SetPropertyBlock(block, index);
    } else
        EachMaterial(MaterailBlockUtil::GetMaterials(*render, bShare), index,
            [&](Material& material) { material.Set(id, param); });
}

template<class T>
void PropertySetter<T>::operator()(std::span<const Ref<Renderer>> renders, std::string_view propertyName,
    const T& param, bool bBlock, bool bShare, int index) const {
    for (const Ref<Renderer>& render : renders) (*this)(render.Get(), propertyName, param, bBlock, bShare, index);
}

template<class T>
void PropertySetter<T>::operator()(
    SceneObject* go, std::string_view propertyName, const T& param, bool bBlock, bool bShare, int index) const {
    if (go) (*this)(go->Get<Renderer>(), propertyName, param, bBlock, bShare, index);
}

template<class T>
void PropertySetter<T>::operator()(
    Transform* trans, std::string_view propertyName, const T& param, bool bBlock, bool bShare, int index) const {
    if (trans) (*this)(&trans->Owner(), propertyName, param, bBlock, bShare, index);
}

template<class T>
void PropertySetter<T>::operator()(Material* material, std::string_view strProperty, const T& value) const {
    const ShaderId id = strProperty;
    if (material && id && material->HasProperty(id)) material->Set(id, value);
}

template<class T> void PropertySetter<T>::operator()(std::string_view propertyName, const T& value) const {
    if (const ShaderId id = propertyName) theShaderGlobals.properties.Set(id, value);
}

// The templates are defined in this file and only declared in the header, so each value type needs
// a line here. A setter for another type would compile elsewhere but fail to link.
template struct PropertySetter<float>;
template struct PropertySetter<int>;
template struct PropertySetter<Vector4>;
template struct PropertySetter<Color>;
template struct PropertySetter<Matrix4x4>;
template struct PropertySetter<MaterailBlockUtil::TextureRef>;
template struct PropertySetter<MaterailBlockUtil::Vectors>;

void MaterailBlockUtil::SetTextureScale(
    Renderer* render, std::string_view propertyName, const Vector4& param, bool /*bBlock*/, bool bShare, int index) {
    if (!render || propertyName.empty()) return;
    EachMaterial(GetMaterials(*render, bShare), index, [&](Material& material) {
        material.SetTextureScale(propertyName, {param.x, param.y});
    });
}

// ---- Reading and clearing

Vector4 MaterailBlockUtil::GetRenderVector(const Renderer* render, std::string_view propertyName) {
    if (!render || propertyName.empty()) return {};
    return render->PropertyBlock().Get<Vector4>(propertyName);
}

Vector4 MaterailBlockUtil::GetGoVector(const SceneObject* target, std::string_view propertyName) {
    return target ? GetRenderVector(target->Get<MeshRenderer>(), propertyName) : Vector4();
}

Vector4 MaterailBlockUtil::GetTransformVector(const Transform* target, std::string_view propertyName) {
    return target ? GetGoVector(&target->Owner(), propertyName) : Vector4();
}

void MaterailBlockUtil::ClearBlock(Renderer* render) {
    if (!render || !render->HasPropertyBlock()) return;
    // The number of blocks to clear follows from the number of materials, so a renderer without
    // materials is left as it is. LibRender::Restore resets the block of the whole renderer
    // itself, right after this call.
    for (size_t i = 0; i < render->SharedMaterials().size(); ++i)
        render->SetPropertyBlock(GetEmptyBlockProp(), static_cast<int>(i));
}

void MaterailBlockUtil::ClearBlock(std::span<const Ref<Renderer>> renders) {
    for (const Ref<Renderer>& render : renders) ClearBlock(render.Get());
}

void MaterailBlockUtil::ClearBlock(SceneObject* go) {
    if (go) ClearBlock(go->Get<Renderer>());
}

}
