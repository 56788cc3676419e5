#pragma once

#include "engine/ui/core/UIRect.h"

#include <vector>

namespace engine {

class AlphaGroup;
class Camera;
class Graphic;
class RectMask;
class ShapeMask;

enum class CanvasMode : int {
    Overlay, // one world unit is one pixel; drawn on top of everything else
    Camera,  // fills the view of its camera
};

// A canvas's draw list, from back to front. It is cached until the hierarchy changes.
struct CanvasOrder {
    // The state that an alpha group or a mask applies to its subtree.
    struct Scope {
        int parent; // -1 for an outermost scope
        AlphaGroup* group;
        RectMask* rectMask;
        int maskLevel; // the number of enclosing shape masks
    };
    struct Item {
        Graphic* graphic;
        int scope;            // -1 if outside any scope
        ShapeMask* shapeMask; // set if the graphic is the shape of a mask
        bool isMaskEnd;       // marks the end of that mask's subtree
    };
    std::vector<Scope> scopes; // parents before their children
    std::vector<Item> items;
};

// The surface that graphics are drawn on. It draws its whole subtree, except for nested canvases that override sorting.
// A root canvas always fills the screen.
class Canvas : public Component {
    TYPE(Canvas, Component)
public:
    CanvasMode mode = CanvasMode::Overlay;
    Ref<Camera> camera;
    float planeDistance = 100; // from the camera
    int sortingOrder = 0;      // higher orders are drawn in front
    float referencePixelsPerUnit = 100;

    // A nested canvas is drawn in hierarchy order, unless it overrides sorting.
    bool OverridesSorting() const { return overrideSorting; }
    void SetOverrideSorting(bool overrides);
    bool SortsItself() const { return overrideSorting || !GetParentCanvas(); }

    // Screen pixels per canvas unit. Set it on a root canvas that has no CanvasScaler; it takes effect in the next
    // canvas pass.
    float ScaleFactor() const { return GetRootCanvas().scaleFactor; }
    void SetScaleFactor(float factor);

    UIRect& GetRect() const { return UIRect::Of(Owner()); }
    Canvas* GetParentCanvas() const;
    Canvas& GetRootCanvas() const;
    Canvas& GetSortingCanvas() const; // the canvas whose draw list holds this one's graphics
    Camera* EventCamera() const;      // the camera for pointer raycasts; null for an overlay

    const CanvasOrder& Order(); // only for a canvas that sorts itself
    void MarkOrderStale() { GetSortingCanvas().isOrderStale = true; }
    // Call when an object that affects the draw list of its canvas is enabled, disabled or reordered.
    static void MarkOrderStale(const SceneObject& object);

    // Returns the visible canvases that sort themselves, from back to front.
    static const std::vector<Canvas*>& Sorted();
    static void FitScreen(); // resizes and moves every root canvas to fill the screen

    bool NeedsRect() const override { return true; }
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;

private:
    void Fit();
    void List(SceneObject& object, int scope);
    int AddScope(const CanvasOrder::Scope& scope);

    float scaleFactor = 1;
    bool overrideSorting = false;
    bool isOrderStale = true;
    CanvasOrder order;

    FIELDS(mode, camera, planeDistance, sortingOrder, overrideSorting, referencePixelsPerUnit)
};

}
