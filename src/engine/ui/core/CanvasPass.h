#pragma once

#include "engine/scene/Component.h"

namespace engine {

enum class CanvasPhase { PreLayout, Layout, PostLayout, PreRender, LatePreRender };

// Something that is brought up to date in the canvas pass of a frame in which it asked for it. A component has it as a
// second base class.
class CanvasElement {
public:
    virtual void Rebuild(CanvasPhase phase) = 0;
    virtual void LayoutComplete() {}
    virtual void GraphicUpdateComplete() {}

protected:
    ~CanvasElement() = default;

private:
    friend class CanvasQueue;
    bool isQueued[2] = {}; // for layout, for graphics
};

// The canvas pass: once a frame, after all LateUpdates, it lays out and then draws anew what has changed since.
//
//     CanvasPass::QueueLayout(*this);      // Rebuild is called in the three layout phases, then LayoutComplete
//     CanvasPass::QueueGraphics(*this);    // likewise in the two render phases, then GraphicUpdateComplete
//
// Asking twice is harmless; who is disabled or gone when the pass comes is left out. What asks for a layout during one
// has it in the next frame. While meshes are built, no layout can be asked for, and whoever is being rebuilt asks in
// vain for itself.
class CanvasPass {
public:
    template<class T> static void QueueLayout(T& element) { QueueLayout(element, element); }
    template<class T> static void QueueGraphics(T& element) { QueueGraphics(element, element); }

    static void Run(); // also within a frame, for who needs sizes at once
    static bool IsRebuildingLayout();
    static bool IsRebuildingGraphics();

private:
    static void QueueLayout(CanvasElement& element, Component& component);
    static void QueueGraphics(CanvasElement& element, Component& component);
};

}
