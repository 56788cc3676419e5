/*
 * Tracks what has changed in a graphic and rebuilds its mesh in the canvas pass. Setters call the
 * Set...Dirty methods, which queue the graphic and raise events; Rebuild later either recolours
 * the vertices or populates the mesh and runs the modifiers over it. Changes to an inactive
 * graphic are not queued, so OnEnable marks everything dirty again.
 */
#include "engine/ui/graphics/Graphic.h"

#include "engine/base/ForEachCopy.h"
#include "engine/base/Scoped.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/layout/Layout.h"

namespace engine {

REGISTER(Graphic)
REGISTER(MeshModifier)

void Graphic::SetColor(const Color& newColor) {
    if (color == newColor) return;
    color = newColor;
    Graphic::OnEffectChanged();
}

// Calls SetVerticesDirty so that overrides see the change. The flag tells it that recolouring the mesh is enough.
void Graphic::OnEffectChanged() {
    const Scoped recoloring(isColorChange, true);
    SetVerticesDirty();
}

void Graphic::SetMaterial(Material* newMaterial) {
    if (material == newMaterial) return;
    material = newMaterial;
    SetMaterialDirty();
}

void Graphic::SetVerticesDirty() {
    // The flag is consumed before the event is raised, so a listener that calls SetVerticesDirty
    // asks for a full rebuild.
    const bool areOnlyColors = std::exchange(isColorChange, false);
    if (!IsActiveAndEnabled()) return;

    // A colour change leaves an earlier stale mark in place, so it can't cancel a pending rebuild.
    if (!areOnlyColors) isMeshStale = true;
    CanvasPass::QueueGraphics(*this);
    verticesDirtied.Raise();
}

void Graphic::SetMaterialDirty() {
    if (IsActiveAndEnabled()) materialDirtied.Raise();
}

void Graphic::SetLayoutDirty() {
    if (!IsActiveAndEnabled()) return;
    MarkLayoutForRebuild(GetRect());
    layoutDirtied.Raise();
}

void Graphic::SetAllDirty() {
    SetLayoutDirty();
    SetVerticesDirty();
    SetMaterialDirty();
}

void Graphic::OnPopulateMesh(MeshBuilder& builder) {
    builder.Clear();
    builder.AddQuad(PixelAdjustedRect(), ShownColor(), {0, 0, 1, 1});
    builder.MarkOneColored();
}

void Graphic::Rebuild(CanvasPhase phase) {
    if (phase != CanvasPhase::PreRender) return;
    // A mesh with mixed colours, such as one with a shadow, is built again even for a mere colour
    // change.
    if (!isMeshStale && mesh.IsOneColored()) return mesh.Recolor(ShownColor());

    // Building can invalidate what was just built, as when a modifier's glyph makes the font's texture grow.
    constexpr int MostRounds = 3;
    for (int round = 0; round < MostRounds; ++round) {
        // Cleared before building, so that a SetVerticesDirty during the build sets it again and
        // starts another round. After the last round the mesh is kept as it is.
        isMeshStale = false;
        OnPopulateMesh(mesh);
        ForEachCopy(Owner().Components(), [this](Component* component) {
            if (auto* modifier = As<MeshModifier>(component); modifier && modifier->IsActiveAndEnabled())
                modifier->ModifyMesh(mesh);
        });
        if (!isMeshStale) return;
    }
}

Canvas* Graphic::GetCanvas() const {
    if (!canvas) canvas = GetRect().GetCanvas();
    return canvas.Get();
}

int Graphic::Depth() const {
    Canvas* nearest = IsActiveAndEnabled() ? GetCanvas() : nullptr;
    if (!nearest) return -1;

    auto& items = nearest->GetSortingCanvas().Order().items;
    // The initial depth of -1 becomes a huge index and fails the range test. A depth left from an
    // older order fails the comparison with `this`.
    const size_t place = static_cast<size_t>(depth);
    return place < items.size() && items[place].graphic == this ? depth : -1;
}

void Graphic::OnEnable() {
    Canvas::MarkOrderStale(Owner());
    isMeshStale = true;
    SetAllDirty();
}

void Graphic::OnDisable() {
    Canvas::MarkOrderStale(Owner());
    MarkLayoutForRebuild(GetRect());
}

void Graphic::OnParentChanged() {
    canvas = nullptr;
    SetAllDirty();
}

void Graphic::OnRectChanged() {
    SetVerticesDirty();
    // A rectangle moved by the layout itself must not request another layout.
    if (!CanvasPass::IsRebuildingLayout()) SetLayoutDirty();
}

Graphic* MeshModifier::GetGraphic() const { return Owner().Get<Graphic>(); }

void MeshModifier::MarkDirty() {
    if (Graphic* graphic = GetGraphic()) graphic->SetVerticesDirty();
}

}
