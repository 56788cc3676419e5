#pragma once

#include "core/Engine.h"
#include "engine/render/Renderer.h"

namespace engine {
class Canvas;
}

namespace morvane {

// Sets the sorting order of its object's renderer when it wakes.
class MeshRenderSorter : public Component {
    TYPE(MeshRenderSorter, Component)
public:
    int sortingOrder = 0;

    void Awake() override;

    FIELDS(sortingOrder)
};

// Every frame, gives a renderer a sorting order that is higher the nearer this object is to the camera.
class RenderSortByDistance : public Component {
    TYPE(RenderSortByDistance, Component)
public:
    Ref<Transform> distanceCamera;
    Ref<Renderer> sortRenderer;
    int appendSort = 0;

    void Update() override;

    FIELDS(distanceCamera, sortRenderer, appendSort)
};

// Sorts renderers relative to another renderer or, without one, to a canvas.
class RendersOrderBy : public Component {
    TYPE(RendersOrderBy, Component)
public:
    struct RenderOrder {
        int offset = 0;
        Ref<Renderer> render;
        FIELDS(offset, render)

        RenderOrder() = default;
        RenderOrder(Renderer* render, int offset) : offset(offset), render(render) {}
    };

    Ref<Renderer> OrderBy;
    Ref<Canvas> OrderByCanvas;
    std::vector<RenderOrder> Renders;

    void UpdateOrder(); // call it again after the reference's order has changed
    void Awake() override { UpdateOrder(); }

    FIELDS(OrderBy, OrderByCanvas, Renders)
};

}
