#pragma once

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Component.h"

namespace engine {

// Shows a mesh with materials, one for each of its parts. Many renderers may share a material; to look different, one
// has either blocks, whose values count before those of its materials, or materials of its own.
//
//     renderer.SharedMaterial()->Set("_Color", Color::Red);     // all that have this material turn red
//     renderer.OwnMaterial()->Set("_Color", Color::Red);        // only this one does, with a copy in its place
//     renderer.SetPropertyBlock({{"_Color", Color::Red}});      // likewise, and the material stays shared
class Renderer : public Component {
    TYPE(Renderer, Component)
public:
    using Materials = std::vector<Ref<Material>>; // a slot may be empty

    const Materials& SharedMaterials() const { return materials; }
    void SetSharedMaterials(const Materials& newMaterials) { materials = newMaterials; }
    Material* SharedMaterial() const { return materials.empty() ? nullptr : materials[0].Get(); } // the first
    void SetSharedMaterial(Material* material);
    // Puts copies in place of those that are not its own yet. They end with it.
    const Materials& OwnMaterials();
    Material* OriginalOf(Material* material) const; // of an own copy; any other is its own
    Material* OwnMaterial() { return OwnMaterials().empty() ? nullptr : materials[0].Get(); }

    // Values for the whole renderer, and for one slot of it: those of a slot count first.
    static constexpr int WholeRenderer = -1;
    const PropertySet& PropertyBlock(int slot = WholeRenderer) const; // empty if there is none
    void SetPropertyBlock(const PropertySet& values, int slot = WholeRenderer);
    bool HasPropertyBlock() const;

    int SortingOrder() const { return sortingOrder; } // what has a higher one is drawn later
    void SetSortingOrder(int order);

    virtual Mesh* GetMesh() const { return nullptr; }
    Bounds GetBounds() const; // in the world

    void OnDestroy() override;

private:
    struct OwnCopy {
        Ref<Material> original, copy;
    };
    Material& CopyOf(Material& original);

    Materials materials;
    std::vector<OwnCopy> copies; // also those that others have taken the place of: their users may put them back
    PropertySet block;
    std::vector<PropertySet> slotBlocks;
    int16_t sortingOrder = 0;

    FIELDS(materials, sortingOrder)
};

// Tells the mesh renderer beside it what to show.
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

// A mesh that its object's animation bends. Here it stays as it was made.
class SkinnedMeshRenderer : public Renderer {
    TYPE(SkinnedMeshRenderer, Renderer)
public:
    Ref<Mesh> sharedMesh;
    Mesh* GetMesh() const override { return sharedMesh.Get(); }
    FIELDS(sharedMesh)
};

}
