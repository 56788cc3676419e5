#include "engine/ui/core/AlphaGroup.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/core/Canvas.h"

namespace engine {

REGISTER(AlphaGroup)

// From the inside out, until one that ignores those above it.
template<class Visit> static void EachGroup(const SceneObject* object, Visit visit) {
    for (; object; object = object->Parent()) {
        const auto* group = object->Get<AlphaGroup>();
        if (!group || !group->IsActiveAndEnabled()) continue;
        visit(*group);
        if (group->IgnoresParentGroups()) return;
    }
}

bool AlphaGroup::AllowInteraction(const SceneObject& object) {
    bool isAllowed = true;
    EachGroup(&object, [&](const AlphaGroup& group) { isAllowed = isAllowed && group.interactable; });
    return isAllowed;
}

float AlphaGroup::AlphaOf(const SceneObject* object) {
    float alpha = 1;
    EachGroup(object, [&](const AlphaGroup& group) { alpha *= group.alpha; });
    return alpha;
}

void AlphaGroup::SetInteractable(bool isInteractable) {
    if (std::exchange(interactable, isInteractable) != isInteractable) TellBelow();
}

void AlphaGroup::SetIgnoreParentGroups(bool ignores) {
    if (std::exchange(ignoreParentGroups, ignores) != ignores) TellBelow();
}

void AlphaGroup::OnEnable() {
    Canvas::MarkOrderStale(Owner());
    TellBelow();
}
void AlphaGroup::OnDisable() { OnEnable(); }

void AlphaGroup::TellBelow() {
    for (auto* listener : Owner().GetAllInChildren<IAlphaGroupListener>()) listener->OnAlphaGroupChanged();
}

}
