/*
 * Walks the sorted canvases and their draw lists backwards, so that what is painted last is hit
 * first. Each graphic's rectangle is intersected with a ray through the screen position, and the
 * few that are met then go through the costlier walk over the filters of their ancestors.
 */
#include "engine/ui/events/UIRaycast.h"

#include "engine/base/Log.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/graphics/Graphic.h"

namespace engine {

// Asks the filters on the object and its ancestors, up to the first canvas that overrides sorting.
static bool PassesFilters(const SceneObject& target, const Vector2& screen, const Camera* camera) {
    bool ignoresGroups = false;
    for (const SceneObject* object = &target; object; object = object->Parent()) {
        const Canvas* canvas = nullptr;
        auto& components = object->Components();
        for (size_t i = 0; i < components.size(); ++i) {
            Component* component = components[i];
            if (!component->IsActiveAndEnabled()) continue;
            if (auto* found = As<Canvas>(component)) canvas = found;

            const auto* filter = As<IRaycastFilter>(component);
            if (!filter) continue;
            const auto* group = As<AlphaGroup>(component);
            // After a group that ignores its parent groups, later groups in the walk no longer
            // count, but other filters such as masks still do.
            if (group && ignoresGroups) continue;

            bool isHit = true; // a filter that fails lets the touch pass
            log::Guard(component->Type().name, [&] { isHit = filter->IsRaycastLocationValid(screen, camera); });
            if (!isHit) return false;
            ignoresGroups = ignoresGroups || (group && group->IgnoresParentGroups());
        }
        // Tested after the component loop, so filters on the canvas's own object are still asked.
        if (canvas && canvas->OverridesSorting()) return true;
    }
    return true;
}

void RaycastUI(const Vector2& screen, std::vector<UIHit>& hits) {
    hits.clear();
    auto& canvases = Canvas::Sorted();
    for (size_t c = canvases.size(); c-- > 0;) {
        Camera* camera = canvases[c]->EventCamera();
        const Ray line = ScreenRay(screen, camera);
        auto& items = canvases[c]->Order().items;
        for (size_t i = items.size(); i-- > 0;) {
            Graphic& graphic = *items[i].graphic;
            // A shape mask's graphic can have a second entry that ends the mask; skipping it
            // avoids a duplicate hit.
            if (!graphic.raycastTarget || items[i].isMaskEnd) continue;

            const UIRect& rect = graphic.GetRect();
            const auto meeting = rect.Meet(line);
            // With a camera, a negative distance lies behind the start of the ray. An overlay has
            // no such limit.
            if (!meeting || (camera && meeting->distance < 0) || !rect.LocalRect().Contains(meeting->point)) continue;
            if (PassesFilters(graphic.Owner(), screen, camera))
                hits.push_back({&graphic, camera, meeting->distance, line.At(meeting->distance)});
        }
    }
}

}
