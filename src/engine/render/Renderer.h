#pragma once

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Transform.h"

namespace engine {

// Draws a mesh with one material per submesh. Materials are shared between renderers. To change a single renderer, give
// it a property block, which overrides the material's values, or its own copy of the material.
//
//     renderer.SharedMaterial()->Set("_Color", Color::Red);     // every user of the material turns red
//     renderer.OwnMaterial()->Set("_Color", Color::Red);        // only this renderer, through a copy
//     renderer.SetPropertyBlock({{"_Color", Color::Red}});      // only this renderer, without a copy
class Renderer : public Component {
    TYPE(Renderer, Component)
public:
    using Materials = std::vector<Ref<Material>>; // a slot may be null

    const Materials& SharedMaterials() const { return materials; }
    void SetSharedMaterials(const Materials& newMaterials) { materials = newMaterials; }
    Material* SharedMaterial() const { return materials.empty() ? nullptr : materials[0].Get(); } // slot 0
    void SetSharedMaterial(Material* material);
    // Replaces shared materials with copies that this renderer owns and destroys.
    const Materials& OwnMaterials();
    Material* OriginalOf(Material* material) const; // returns the source of an owned copy, else `material` itself
    Material* OwnMaterial() { return OwnMaterials().empty() ? nullptr : materials[0].Get(); }

    // A property block applies to the whole renderer or to one material slot. The slot's values take precedence.
    static constexpr int WholeRenderer = -1;
    const PropertySet& PropertyBlock(int slot = WholeRenderer) const; // empty if never set
    void SetPropertyBlock(const PropertySet& values, int slot = WholeRenderer);
    template<class T> void SetProperty(ShaderId id, const T& value) { block.Set(id, value); } // one value of the block
    bool HasPropertyBlock() const;

    int SortingOrder() const { return sortingOrder; } // higher orders are drawn later
    void SetSortingOrder(int order);

    bool IsShown() const { return IsEnabled() && !isHiddenByLevel; } // false while a LODGroup shows another level

    virtual Mesh* GetMesh() const { return nullptr; }
    Bounds GetBounds() const; // in world space

    void OnDestroy() override;

private:
    friend class LODGroup;
    struct OwnCopy {
        Ref<Material> original, copy;
    };
    Material& CopyOf(Material& original);

    Materials materials;
    std::vector<OwnCopy> copies; // includes copies that were swapped out, since the caller may assign them again
    PropertySet block;
    std::vector<PropertySet> slotBlocks;
    int16_t sortingOrder = 0;
    bool isHiddenByLevel = false;

    FIELDS(materials, sortingOrder)
};

// Holds the mesh for the MeshRenderer on the same object.
class MeshFilter : public Component {
    TYPE(MeshFilter, Component)
public:
    Ref<Mesh> sharedMesh;
    FIELDS(sharedMesh)
};

class MeshRenderer : public Renderer {
    TYPE(MeshRenderer, Renderer)
public:
    Mesh* GetMesh() const override;
};

// The renderer of an animated mesh. It draws the mesh in its bind pose.
class SkinnedMeshRenderer : public Renderer {
    TYPE(SkinnedMeshRenderer, Renderer)
public:
    Ref<Mesh> sharedMesh;
    Ref<Transform> rootBone; // what attachments such as health bars follow
    Mesh* GetMesh() const override { return sharedMesh.Get(); }
    FIELDS(sharedMesh, rootBone)
};

}
