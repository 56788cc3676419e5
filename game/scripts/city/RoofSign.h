#pragma once

#include "core/Engine.h"
#include "engine/ui/core/CanvasPass.h"

namespace engine {
class Transform;
}

namespace morvane {

// Keeps its widget over the roof of a building. On a narrow screen it stays whole at the edge, until the roof is far
// outside.
class RoofSign : public Component, public CanvasElement {
    TYPE(RoofSign, Component)
public:
    Ref<Transform> building;

    void OnPooled() override { building = nullptr; }
    void LateUpdate() override { CanvasPass::QueueLayout(*this); }
    void Rebuild(CanvasPhase phase) override; // after all late updates, which move the camera
};

}
