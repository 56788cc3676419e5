#pragma once

#include "engine/base/Event.h"
#include "engine/render/Material.h"
#include "engine/ui/core/UIRect.h"
#include "engine/ui/events/UIEventReceiver.h"
#include "engine/ui/graphics/MeshBuilder.h"

#include <optional>

namespace engine {

class Canvas;

// Base of all that an interface shows. A graphic has a mesh, which the canvas pass builds when something it depends on
// has changed. A class of its own overrides how:
//
//     void Diamond::OnPopulateMesh(MeshBuilder& mesh) {
//         mesh.Clear();
//         ...
//     }
//
// and may listen to the `Set...Dirty` steps by overriding them, calling the inherited one as well. As a component it
// overrides hooks in the same way: `Base::OnEnable()` goes first.
class Graphic : public UIEventReceiver, public CanvasElement {
    TYPE(Graphic, UIEventReceiver)
public:
    bool raycastTarget = true; // pointers hit it
    Color tint = Color::White; // times its colours when drawn: for passing effects, as it dirties nothing

    const Color& GetColor() const { return color; }
    void SetColor(const Color& newColor);
    Material* GetMaterial() const { return material.Get(); } // null: the standard one
    void SetMaterial(Material* newMaterial);
    virtual Texture* MainTexture() const { return nullptr; } // null: white

    Rect PixelAdjustedRect() const { return GetRect().LocalRect(); }
    Canvas* GetCanvas() const;
    int Depth() const; // its place in the order in which its canvas draws; -1 if it is not drawn

    // The finished mesh, and what of it can be seen: a part of the root canvas in the coordinates of that one's
    // rectangle; none if no mask is around it.
    const MeshBuilder& Mesh() const { return mesh; }
    std::optional<Rect> ClipRect() const;

    virtual void SetVerticesDirty();
    virtual void SetMaterialDirty(); // also: shows another texture
    virtual void SetLayoutDirty();
    void SetAllDirty();
    Event<> verticesDirtied, materialDirtied, layoutDirtied; // raised inside these calls

    virtual void OnPopulateMesh(MeshBuilder& mesh); // the mesh still holds the last state; here: one quad
    virtual void SetNativeSize() {}

    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void OnRectChanged() override;
    void Rebuild(CanvasPhase phase) override;

private:
    friend class Canvas;

    Color color = Color::White;
    Ref<Material> material;
    mutable Ref<Canvas> canvas; // found when first asked for
    MeshBuilder mesh;
    int depth = -1;
    bool isMeshStale = true, isColorChange = false;

    FIELDS(color, material, raycastTarget)
};

// A component that rewrites the finished mesh of the graphics on its object, after those before it.
class MeshModifier : public Component {
    TYPE(MeshModifier, Component)
public:
    virtual void ModifyMesh(MeshBuilder&) {}

    void OnEnable() override { MarkDirty(); }
    void OnDisable() override { MarkDirty(); }

protected:
    Graphic* GetGraphic() const;
    void MarkDirty(); // what it does to the mesh has changed
};

}
