/*
 * Writes sorting orders into renderers: a fixed number, one that falls with distance, or an offset
 * from a reference. The two computed forms share a helper that converts to an integer last.
 */
#include "render/scene/RenderOrder.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/core/Canvas.h"

namespace morvane {

REGISTER(MeshRenderSorter)
REGISTER(RenderSortByDistance)
REGISTER(RendersOrderBy)

// Orders are summed in double, so that extreme authored values saturate instead of wrapping.
static void SetSummedOrder(Renderer& renderer, double order) { renderer.SetSortingOrder(ToInteger<int>(order)); }

void MeshRenderSorter::Awake() {
    if (auto* renderer = Owner().Get<Renderer>()) renderer->SetSortingOrder(sortingOrder);
}

void RenderSortByDistance::Update() {
    constexpr double OrderAtCamera = 16383;
    if (!distanceCamera || !sortRenderer) return;

    const float distance = Distance(distanceCamera->Position(), GetTransform().Position());
    // The fraction is dropped: at a distance of 12.7 with appendSort 5, the order is 16383 + 5 -
    // 12 = 16376.
    SetSummedOrder(*sortRenderer, OrderAtCamera + appendSort - std::trunc(distance));
}

void RendersOrderBy::UpdateOrder() {
    if (!OrderBy && !OrderByCanvas) return;

    // OrderBy wins when both references are set.
    const double reference = OrderBy ? OrderBy->SortingOrder() : OrderByCanvas->sortingOrder;
    for (const RenderOrder& entry : Renders)
        if (entry.render) SetSummedOrder(*entry.render, reference + entry.offset);
}

}
