/*
 * Manages what a renderer draws with: its material slots, its private material copies, its
 * property blocks and its world bounds. OwnMaterials swaps shared materials for copies, and the
 * list of copies tells later calls which slots are already private. Property blocks are kept apart
 * from the materials, so setting one makes no copy.
 */
#include "engine/render/Renderer.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace engine {

REGISTER(Renderer)
REGISTER(MeshFilter)
REGISTER(MeshRenderer)
REGISTER(SkinnedMeshRenderer)

Mesh* MeshRenderer::GetMesh() const {
    const MeshFilter* filter = Owner().Get<MeshFilter>();
    return filter ? filter->sharedMesh.Get() : nullptr;
}

void Renderer::SetSharedMaterial(Material* material) {
    if (materials.empty()) materials.emplace_back();
    materials[0] = material;
}

const Renderer::Materials& Renderer::OwnMaterials() {
    for (Ref<Material>& material : materials) {
        // A slot that already shows a copy is left alone, so repeated calls are stable. Two slots
        // with the same original get separate copies, since the first copy is then in use.
        auto isShown = [&](const OwnCopy& own) { return own.copy == material; };
        if (material && std::none_of(copies.begin(), copies.end(), isShown)) material = &CopyOf(*material);
    }
    return materials;
}

Material* Renderer::OriginalOf(Material* material) const {
    // If the original is gone, the copy itself is returned.
    for (const OwnCopy& own : copies)
        if (material && own.copy.Get() == material && own.original) return own.original.Get();
    return material;
}

// Reuses an earlier copy that is in no slot, so that switching between materials does not accumulate copies.
Material& Renderer::CopyOf(Material& original) {
    for (OwnCopy& own : copies) {
        bool isFree = own.copy && std::find(materials.begin(), materials.end(), own.copy) == materials.end();
        if (own.original != &original || !isFree) continue;

        // The reused copy may be out of date, so it takes over the original's present shader,
        // values and keywords.
        own.copy->shader = original.shader;
        own.copy->CopyPropertiesFrom(original);
        return *own.copy;
    }

    std::erase_if(copies, [](const OwnCopy& own) { return !own.copy; });
    return *copies.emplace_back(OwnCopy{&original, &original.Clone()}).copy;
}

void Renderer::OnDestroy() {
    // Covers copies no longer in a slot too, as the list still holds them.
    for (OwnCopy& own : copies) DestroyNow(own.copy.Get());
}

const PropertySet& Renderer::PropertyBlock(int slot) const {
    static const PropertySet none;
    if (slot < 0) return block;
    return static_cast<size_t>(slot) < slotBlocks.size() ? slotBlocks[static_cast<size_t>(slot)] : none;
}

void Renderer::SetPropertyBlock(const PropertySet& values, int slot) {
    // Slot blocks are allocated only when a non-empty set arrives for an existing material slot:
    // with three materials, setting slot 1 first creates three blocks. Clearing a slot that has
    // none allocates nothing.
    if (slot < 0) block = values;
    else if (static_cast<size_t>(slot) < slotBlocks.size()) slotBlocks[static_cast<size_t>(slot)] = values;
    else if (static_cast<size_t>(slot) < materials.size() && !values.IsEmpty()) {
        slotBlocks.resize(materials.size());
        slotBlocks[static_cast<size_t>(slot)] = values;
    }
}

bool Renderer::HasPropertyBlock() const {
    return !block.IsEmpty() ||
        std::any_of(slotBlocks.begin(), slotBlocks.end(), [](auto& values) { return !values.IsEmpty(); });
}

// Clamping comes before narrowing: 40000 becomes 32767 instead of wrapping to -25536.
void Renderer::SetSortingOrder(int order) { sortingOrder = static_cast<int16_t>(std::clamp(order, -32768, 32767)); }

Bounds Renderer::GetBounds() const {
    const Mesh* mesh = GetMesh();
    return mesh ? mesh->bounds.Transformed(GetTransform().LocalToWorld()) : Bounds{GetTransform().Position(), {}};
}

}
