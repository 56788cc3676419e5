#pragma once

#include "engine/base/Event.h"
#include "engine/render/Material.h"
#include "engine/ui/core/UIRect.h"
#include "engine/ui/events/UIEventReceiver.h"
#include "engine/ui/graphics/MeshBuilder.h"

#include <optional>

namespace engine {

class Canvas;

// Base of every visible UI element. The canvas pass rebuilds its mesh when it is dirty. To draw a custom shape,
// override OnPopulateMesh:
//
//     void Diamond::OnPopulateMesh(MeshBuilder& mesh) {
//         mesh.Clear();
//         ...
//     }
//
// A derived class may also override the Set...Dirty methods and the component hooks, but must call the base version.
class Graphic : public UIEventReceiver, public CanvasElement, public EffectLayer {
    TYPE(Graphic, UIEventReceiver)
public:
    bool raycastTarget = true; // whether pointers can hit it
    Color tint = Color::White; // multiplies the colours at draw time, without a rebuild

    const Color& GetColor() const { return color; }
    void SetColor(const Color& newColor);
    Color ShownColor() const { // with a running effect; for meshes
        const Vector4* shown = SeenChange(EffectKind::Color);
        return shown ? ToColor(*shown) : color;
    }

    Material* GetMaterial() const { return material.Get(); } // null means the default material
    void SetMaterial(Material* newMaterial);
    virtual Texture* MainTexture() const { return nullptr; } // null draws as white

    Rect PixelAdjustedRect() const { return GetRect().LocalRect(); }
    Canvas* GetCanvas() const;
    int Depth() const; // the index in its canvas's draw list; -1 if it is not drawn

    const MeshBuilder& Mesh() const { return mesh; } // the last one built
    void ClearMesh() { mesh.Clear(); }               // draws nothing until the next build

    virtual void SetVerticesDirty();
    virtual void SetMaterialDirty(); // call it when the texture changes, too
    virtual void SetLayoutDirty();
    void SetAllDirty();
    Event<> verticesDirtied, materialDirtied, layoutDirtied; // raised by the Set...Dirty methods

    virtual void OnPopulateMesh(MeshBuilder& mesh); // `mesh` still holds the old geometry; the default is one quad
    virtual void SetNativeSize() {}

    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void OnRectChanged() override;
    void Rebuild(CanvasPhase phase) override;

    Vector4 OwnValue(EffectKind) const override { return ToVector4(color); }
    void SetOwnValue(EffectKind, const Vector4& value) override { SetColor(ToColor(value)); }

private:
    friend class Canvas;

    void OnEffectChanged() override;

    Color color = Color::White;
    Ref<Material> material;
    mutable Ref<Canvas> canvas; // cached on first use
    MeshBuilder mesh;
    int depth = -1;
    bool isMeshStale = true, isColorChange = false;

    FIELDS(color, material, raycastTarget)
};

// Post-processes the mesh of the graphic on the same object. Modifiers run in component order.
class MeshModifier : public Component {
    TYPE(MeshModifier, Component)
public:
    virtual void ModifyMesh(MeshBuilder&) {}

    void OnEnable() override { MarkDirty(); }
    void OnDisable() override { MarkDirty(); }

protected:
    Graphic* GetGraphic() const;
    void MarkDirty(); // call when the modifier's effect changes
};

}
