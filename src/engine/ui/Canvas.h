#pragma once

#include "engine/ui/UIRect.h"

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
    // What holds for a graphic because it lies below certain components.
    struct Scope {
        int parent; // -1 at the top
        AlphaGroup* group;
        RectMask* rectMask;
        ShapeMask* shapeMask;
        int maskLevel; // how many shape masks are around what lies here
    };
    struct Item {
        Graphic* graphic;
        int scope;      // -1: none
        bool isMaskEnd; // the graphic's shape masks no longer from here on
    };
    std::vector<Scope> scopes; // parents first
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

    // Screen pixels for a unit of its rectangle; a canvas scaler sets it.
    float ScaleFactor() const { return GetRootCanvas().scaleFactor; }
    void SetScaleFactor(float factor);

    UIRect& GetRect() const { return UIRect::Of(Owner()); }
    Canvas* GetParentCanvas() const;
    Canvas& GetRootCanvas() const;
    Camera* EventCamera() const; // through which pointers see it; null: pixels are units

    const CanvasOrder& Order(); // of a canvas that sorts itself
    void MarkOrderStale();      // whoever has a part in it comes, goes or moves among its siblings
    void FitScreen();           // the topmost canvas takes size and place of the screen

    // All that sort themselves and can be seen, the hindmost first.
    static const std::vector<Canvas*>& Sorted();
    static void FitAll();

    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;

private:
    void List(SceneObject& object, int scope);

    float scaleFactor = 1;
    bool overrideSorting = false;
    bool isOrderStale = true;
    CanvasOrder order;

    FIELDS(mode, camera, planeDistance, sortingOrder, overrideSorting, referencePixelsPerUnit)
};

}
