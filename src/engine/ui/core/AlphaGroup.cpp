/*
 * Combines the settings of nested groups by walking from an object up through its ancestors,
 * multiplying the alphas and requiring every group reached to be interactable. Changes to the
 * flags that affect this walk, like enabling and disabling, make the listeners in the subtree ask
 * again.
 */
#include "engine/ui/core/AlphaGroup.h"

#include "engine/base/Assign.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/core/Canvas.h"

namespace engine {

REGISTER(AlphaGroup)

// Visits the groups from the object upwards, stopping after one that ignores its parent groups.
template<class Visit> static void EachGroup(const SceneObject* object, Visit visit) {
    for (; object; object = object->Parent()) {
        const auto* group = object->Get<AlphaGroup>();
        // A disabled group neither contributes nor ends the walk, even if it ignores its parents.
        if (!group || !group->IsActiveAndEnabled()) continue;
        visit(*group);
        // The group has already been visited: with alpha 0.5 here and 0.8 above, the result is
        // 0.5, not 0.4.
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
    EachGroup(object, [&](const AlphaGroup& group) { alpha *= group.ShownAlpha(); });
    return alpha;
}

void AlphaGroup::SetInteractable(bool isInteractable) {
    if (Assign(interactable, isInteractable)) NotifyListeners();
}

void AlphaGroup::SetIgnoreParentGroups(bool ignores) {
    if (Assign(ignoreParentGroups, ignores)) NotifyListeners();
}

void AlphaGroup::OnEnable() {
    // Enabled groups become scopes in the draw list, so the list must be rebuilt.
    Canvas::MarkOrderStale(Owner());
    NotifyListeners();
}
void AlphaGroup::OnDisable() { OnEnable(); }

void AlphaGroup::NotifyListeners() {
    for (auto* listener : Owner().GetAllInChildren<IAlphaGroupListener>()) listener->OnAlphaGroupChanged();
}

}
