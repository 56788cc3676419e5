/*
 * Keeps a list of the enabled canvases, fits the root ones to the screen and flattens each subtree
 * into a draw list. Hierarchy changes only set a stale flag, and the next call of Order walks the
 * subtree again. A nested canvas that does not override sorting adds its graphics to the list of a
 * canvas above it, which is why invalidation goes through GetSortingCanvas or marks every running
 * canvas.
 */
#include "engine/ui/core/Canvas.h"

#include "engine/base/Assign.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/core/CanvasScaler.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/graphics/RectMask.h"
#include "engine/ui/graphics/ShapeMask.h"

#include <algorithm>

namespace engine {

REGISTER(Canvas)

static auto& RunningCanvases() { // in the order they were enabled
    // Allocated once and never freed, so canvases disabled while the program exits can still
    // remove themselves.
    static auto& canvases = *new std::vector<Canvas*>;
    return canvases;
}

Canvas* Canvas::GetParentCanvas() const {
    const SceneObject* parent = Owner().Parent();
    return parent ? parent->GetInParents<Canvas>() : nullptr;
}

Canvas& Canvas::GetRootCanvas() const {
    const Canvas* root = this;
    while (const Canvas* parent = root->GetParentCanvas()) root = parent;
    return const_cast<Canvas&>(*root);
}

Canvas& Canvas::GetSortingCanvas() const {
    const Canvas* canvas = this;
    // Without any override the walk ends at the root, which has its own draw list in any case.
    while (!canvas->overrideSorting)
        if (const Canvas* parent = canvas->GetParentCanvas()) canvas = parent;
        else break;
    return const_cast<Canvas&>(*canvas);
}

Camera* Canvas::EventCamera() const {
    const Canvas& root = GetRootCanvas();
    // Only the root's settings count. In camera mode without a camera the result is null, so Fit
    // and Sorted treat the canvas as an overlay.
    return root.mode == CanvasMode::Camera ? root.camera.Get() : nullptr;
}

void Canvas::SetOverrideSorting(bool overrides) {
    if (Assign(overrideSorting, overrides)) OnParentChanged();
}

void Canvas::SetScaleFactor(float factor) {
    // Fit may pass the same factor in every pass; without this test all meshes would be rebuilt
    // each time.
    if (factor == scaleFactor) return;
    scaleFactor = factor;
    // Glyphs must be rasterized at the new size.
    for (auto* graphic : Owner().GetAllInChildren<Graphic>()) graphic->SetVerticesDirty();
}

// In camera mode, the canvas stands at planeDistance and is scaled to fill the view there.
void Canvas::Fit() {
    const Vector2 screen = theScreen.Size();
    if (const auto* scaler = Owner().Get<CanvasScaler>(); scaler && scaler->IsEnabled())
        SetScaleFactor(scaler->ScaleFactorFor(screen));

    Vector3 center{screen.x / 2, screen.y / 2, 0};
    Quaternion rotation;
    float unitsPerPixel = 1;
    if (const Camera* view = EventCamera()) {
        const Transform& eye = view->GetTransform();
        rotation = eye.Rotation();
        center = eye.Position() + rotation * Vector3{0, 0, planeDistance};
        // If the view is 50 units high at planeDistance and the screen 1000 pixels, a pixel is
        // 0.05 units. With a scaleFactor of 2 the rectangle is 500 units high and its scale is
        // 0.1, which gives 50 again.
        unitsPerPixel = view->ViewHeight(planeDistance) / screen.y;
    }

    const Vector3 scale = Vector3::One * (scaleFactor * unitsPerPixel);
    UIRect& rect = GetRect();
    // The position set below is the centre of the screen, so the pivot must be the centre of the
    // rectangle.
    rect.SetPivot({0.5f, 0.5f});
    rect.SetSizeWithCurrentAnchors(Axis::Horizontal, screen.x / scaleFactor);
    rect.SetSizeWithCurrentAnchors(Axis::Vertical, screen.y / scaleFactor);

    // Set only what differs, because every setter marks the whole subtree as moved.
    if (rect.Rotation() != rotation) rect.SetRotation(rotation);
    if (rect.Position() != center) rect.SetPosition(center);
    if (rect.LocalScale() != scale) rect.SetLocalScale(scale);
}

void Canvas::FitScreen() {
    auto& canvases = RunningCanvases();
    // Uses an index because resizing runs OnRectChanged hooks; one that enables a canvas would
    // grow the vector and invalidate iterators.
    for (size_t i = 0; i < canvases.size(); ++i)
        if (!canvases[i]->GetParentCanvas()) canvases[i]->Fit();
}

void Canvas::MarkOrderStale(const SceneObject& object) {
    if (auto* canvas = object.GetInParents<Canvas>()) canvas->MarkOrderStale();
}

const CanvasOrder& Canvas::Order() {
    if (std::exchange(isOrderStale, false)) {
        order.scopes.clear();
        order.items.clear();
        List(Owner(), -1);
    }
    return order;
}

int Canvas::AddScope(const CanvasOrder::Scope& scope) {
    order.scopes.push_back(scope);
    // Scopes are referred to by index, since a pointer would dangle when the vector grows.
    return static_cast<int>(order.scopes.size()) - 1;
}

// Lists an object before its children, so children are drawn in front of it and later siblings in
// front of earlier ones. A mask with one child gives three items: the mask's graphic, the child
// and the mask's end.
void Canvas::List(SceneObject& object, int scope) {
    if (!object.IsActiveInHierarchy()) return;

    AlphaGroup* group = nullptr;
    RectMask* rectMask = nullptr;
    ShapeMask* shapeMask = nullptr;
    Graphic* graphic = nullptr;
    for (Component* component : object.Components()) {
        // Skip a nested canvas that sorts itself or is disabled.
        if (auto* canvas = As<Canvas>(component); canvas && canvas != this)
            if (canvas->overrideSorting || !canvas->IsActiveAndEnabled()) return;
        if (!component->IsActiveAndEnabled()) continue;
        if (auto* found = As<Graphic>(component)) graphic = found;
        else if (auto* found = As<AlphaGroup>(component)) group = found;
        else if (auto* found = As<RectMask>(component)) rectMask = found;
        else if (auto* found = As<ShapeMask>(component)) shapeMask = found;
    }

    // A group or rectangle mask keeps this level; only a shape mask raises it, and only for the
    // children.
    const int level = scope < 0 ? 0 : order.scopes[static_cast<size_t>(scope)].maskLevel;
    if (group) scope = AddScope({scope, group, nullptr, level});
    // The graphic is inside its own group's scope but outside its own masks, which apply to the
    // children alone. A shape mask without an enabled graphic has no shape and is ignored.
    const CanvasOrder::Item own{graphic, scope, graphic ? shapeMask : nullptr, false};
    if (graphic) {
        // End markers take up an index too, so depths increase in drawing order but may have gaps.
        graphic->depth = static_cast<int>(order.items.size());
        order.items.push_back(own);
    }

    if (rectMask || own.shapeMask) scope = AddScope({scope, nullptr, rectMask, level + (own.shapeMask ? 1 : 0)});
    for (SceneObject* child : object.Children()) List(*child, scope);
    if (own.shapeMask) order.items.push_back({graphic, own.scope, shapeMask, true});
}

const std::vector<Canvas*>& Canvas::Sorted() {
    // The same vector is refilled by each call, so a returned list must not be kept across another
    // call.
    static auto& sorted = *new std::vector<Canvas*>;
    sorted.clear();
    for (Canvas* canvas : RunningCanvases()) {
        bool isShown = canvas->SortsItself();
        // A disabled canvas anywhere above hides this one, even if this one overrides sorting.
        for (Canvas* above = canvas->GetParentCanvas(); above && isShown; above = above->GetParentCanvas())
            isShown = above->IsActiveAndEnabled();
        if (isShown) sorted.push_back(canvas);
    }

    auto isBehind = [](const Canvas* a, const Canvas* b) {
        const Camera *cameraA = a->EventCamera(), *cameraB = b->EventCamera();
        // If just one of the two has a camera, that one is behind, so overlays end up in front
        // whatever their sortingOrder.
        if (!cameraA != !cameraB) return cameraA != nullptr;
        if (cameraA && cameraA->depth != cameraB->depth) return cameraA->depth < cameraB->depth;
        return a->sortingOrder < b->sortingOrder;
    };
    for (size_t i = 1; i < sorted.size(); ++i) // a stable insertion sort that does not allocate
        for (size_t j = i; j > 0 && isBehind(sorted[j], sorted[j - 1]); --j) std::swap(sorted[j], sorted[j - 1]);
    return sorted;
}

void Canvas::OnEnable() {
    // Must come before OnParentChanged, which marks only the canvases in this list.
    RunningCanvases().push_back(this);
    GetRect(); // creates the UIRect, which reports hierarchy changes to this canvas
    if (!GetParentCanvas()) Fit();

    // Graphics that were enabled earlier have cached a canvas further up.
    for (Graphic* graphic : Owner().GetAllInChildren<Graphic>()) graphic->OnParentChanged();
    OnParentChanged();
}

void Canvas::OnDisable() {
    // Runs while this canvas is still in the list, so that its own order is marked stale as well.
    OnParentChanged();
    std::erase(RunningCanvases(), this);
}

// This canvas's graphics may now belong to the draw list of another canvas.
void Canvas::OnParentChanged() {
    // After a move the canvas that used to list these graphics can't be found from here, so all
    // are marked.
    for (Canvas* canvas : RunningCanvases()) canvas->isOrderStale = true;
}

}
