/*
 * Clones every prefab that is set and keeps references to the clones, so that destroying the
 * component removes those and leaves the prefabs alone.
 */
#include "config/localization/DynamicSpawn.h"

namespace morvane {

REGISTER(DynamicSpawn)

void DynamicSpawn::Awake() {
    for (const Ref<SceneObject>& prefab : Prefabs)
        if (prefab) m_vInstnace.push_back(&prefab->Clone());
}

void DynamicSpawn::OnDestroy() {
    for (const Ref<SceneObject>& instance : m_vInstnace) DestroyLater(instance.Get());
}

}
