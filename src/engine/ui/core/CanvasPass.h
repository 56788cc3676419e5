#pragma once

#include "engine/scene/Component.h"

namespace engine {

enum class CanvasPhase { PreLayout, Layout, PostLayout, PreRender };

// Implemented by components that the canvas pass rebuilds on request.
class CanvasElement {
public:
    virtual void Rebuild(CanvasPhase phase) = 0;
    virtual void LayoutComplete() {}
    virtual void GraphicUpdateComplete() {}

protected:
    ~CanvasElement() = default;

private:
    friend class CanvasQueue;
    bool isQueued[2] = {}; // [0] for layout, [1] for graphics
};

// Runs once per frame after LateUpdate: first the queued layouts, then the queued meshes.
//
//     CanvasPass::QueueLayout(*this);      // Rebuild is called in the three layout phases, then LayoutComplete
//     CanvasPass::QueueGraphics(*this);    // Rebuild is called in the phase PreRender, then GraphicUpdateComplete
//
// Queueing twice is harmless, and disabled or destroyed elements are skipped. A layout queued during the layout phases
// runs in the next frame. During PreRender, layout requests are ignored, and so is an element's request to queue
// itself.
class CanvasPass {
public:
    template<class T> static void QueueLayout(T& element) { QueueLayout(element, element); }
    template<class T> static void QueueGraphics(T& element) { QueueGraphics(element, element); }

    static void Run(); // may also be called mid-frame, to get final sizes at once
    static bool IsRebuildingLayout();

private:
    static void QueueLayout(CanvasElement& element, Component& component);
    static void QueueGraphics(CanvasElement& element, Component& component);
};

}
