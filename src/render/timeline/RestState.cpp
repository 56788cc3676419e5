/*
 * Records the local pose and active flag of objects and writes them back on request; the records
 * are kept, so this can be repeated.
 */
#include "render/timeline/RestState.h"

#include "engine/ui/core/UIRect.h"

namespace morvane {

void RestState::Remember(SceneObject& object) {
    const Transform& place = object.GetTransform();
    entries.push_back(
        {&object, object.IsActiveSelf(), place.LocalPosition(), place.LocalRotation(), place.LocalScale()});
}

void RestState::PutBack() const {
    for (const auto& [object, isActive, position, rotation, scale] : entries) {
        if (!object) continue;

        Transform& place = object->GetTransform();
        if (!As<UIRect>(&place)) place.SetLocalPosition(position); // a rectangle's depends on its parent's size
        place.SetLocalRotation(rotation);
        place.SetLocalScale(scale);
        // Comes last, so that whatever activation triggers already finds the restored pose.
        object->SetActive(isActive);
    }
}

}
