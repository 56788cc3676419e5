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
    Overlay, // a unit of the world is a pixel, in front of all else
    Camera,  // fills the view of its camera
};

// What a canvas draws, from back to front. Kept until the hierarchy changes.
struct CanvasOrder {
    // What holds for all that lies below certain components.
    struct Scope {
        int parent; // -1 at the top
        AlphaGroup* group;
        RectMask* rectMask;
        int maskLevel; // how many shape masks are around
    };
    struct Item {
        Graphic* graphic;
        int scope;            // -1: none
        ShapeMask* shapeMask; // that the graphic gives its shape to
        bool isMaskEnd;       // from here on no longer
    };
    std::vector<Scope> scopes; // outer ones first
    std::vector<Item> items;
};

// The surface on which graphics are drawn: all below it, down to the next canvas that sorts itself. The topmost canvas
// always fills the screen.
class Canvas : public Component {
    TYPE(Canvas, Component)
public:
    CanvasMode mode = CanvasMode::Overlay;
    Ref<Camera> camera;
    float planeDistance = 100; // from the camera
    int sortingOrder = 0;      // higher ones lie in front
    float referencePixelsPerUnit = 100;

    // A canvas inside another one lies in the order of the hierarchy, unless it sorts itself.
    bool OverridesSorting() const { return overrideSorting; }
    void SetOverrideSorting(bool overrides);
    bool SortsItself() const { return overrideSorting || !GetParentCanvas(); }

    // Screen pixels for a unit of its rectangle. Of the topmost canvas it can be set, if no canvas scaler does; the
    // next canvas pass goes by it.
    float ScaleFactor() const { return GetRootCanvas().scaleFactor; }
    void SetScaleFactor(float factor);

    UIRect& GetRect() const { return UIRect::Of(Owner()); }
    Canvas* GetParentCanvas() const;
    Canvas& GetRootCanvas() const;
    Canvas& GetSortingCanvas() const; // in whose order its graphics stand
    Camera* EventCamera() const;      // through which pointers see it; null: pixels are units

    const CanvasOrder& Order(); // of a canvas that sorts itself
    void MarkOrderStale() { GetSortingCanvas().isOrderStale = true; }
    // Who has a part in the order of its canvas comes, goes or moves among its siblings.
    static void MarkOrderStale(const SceneObject& object);

    // All that sort themselves and can be seen, the hindmost first.
    static const std::vector<Canvas*>& Sorted();
    static void FitScreen(); // topmost canvases take size and place of the screen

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
