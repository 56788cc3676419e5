/*
 * Carries one persistent set of lights to the transform it follows, and switches them off when
 * there is none. SetSyncSlot begins the following through SetFollow and then copies the slot's
 * settings onto the lights, while LateUpdate keeps position and rotation up to date.
 */
#include "render/lighting/CustomLightSystem.h"

#include "engine/scene/SceneObject.h"
#include "render/lighting/CustomLightSlot.h"

namespace morvane {

REGISTER(CustomLightSystem)

Ref<CustomLightSystem> CustomLightSystem::ms_Instance;

void CustomLightSystem::Awake() {
    // The static functions work on this reference, so it must be set before SetSyncSlot is called
    // below.
    ms_Instance = this;
    SetName("_CustomLightSystem");
    // A missing entry still adds a rotation, so that an index means the same light in both
    // vectors.
    for (const Ref<Component>& entry : Lights)
        m_arrBackupLightDirections.push_back(entry ? entry->GetTransform().Rotation() : Quaternion());
    Owner().MakePersistent();

    // A slot that was enabled before the rig existed would otherwise stay dark.
    if (CustomLightSlot* slot = CustomLightSlot::Top()) SetSyncSlot(slot);
}

void CustomLightSystem::SetFollow(Transform* follow) {
    CustomLightSystem* rig = ms_Instance.Get();
    if (!rig) return;

    rig->m_pFollow = follow;
    // The last slot's settings end here, so a plain transform only moves the rig. ApplySlot sets
    // them again for a slot.
    rig->m_bSyncRotate = rig->m_bSyncLightDirection = false;
    rig->EnableLight(follow != nullptr);
}

void CustomLightSystem::SetSyncSlot(CustomLightSlot* slot) {
    // The hooks may also destroy the slot, and this reference tells whether `slot` can still be
    // used.
    const Ref<CustomLightSlot> wanted = slot;
    SetFollow(slot ? &slot->GetTransform() : nullptr);

    // Switching the entries on runs their hooks, which may have handed the rig to another slot.
    if (ms_Instance && wanted && ms_Instance->m_pFollow.Get() == &slot->GetTransform()) ms_Instance->ApplySlot(*slot);
}

void CustomLightSystem::ApplySlot(const CustomLightSlot& slot) {
    for (size_t i = 0; i < Lights.size(); ++i) {
        Light* light = As<Light>(Lights[i]);
        if (!light) continue;

        light->cullingMask = slot.nCullingMask;
        light->shadows = slot.shadowTypes;
        // A slot that does not steer the lights gives them back their authored directions, or they
        // would keep those of the slot before it.
        if (slot.syncLightDirection) light->GetTransform().SetRotation(slot.GetTransform().Rotation());
        else if (i < m_arrBackupLightDirections.size())
            light->GetTransform().SetRotation(m_arrBackupLightDirections[i]);
    }
    m_bSyncLightDirection = slot.syncLightDirection;
    m_bSyncRotate = slot.bSyncRotate;
}

void CustomLightSystem::EnableLight(bool bEnable) {
    if (IsEnabled() == bEnable) return;

    SetEnabled(bEnable);
    if (!bEnable) m_bSyncRotate = false;
    // The state is read anew for each entry, because a hook may have switched the rig again in the
    // meantime.
    for (size_t i = 0; i < Lights.size(); ++i)
        if (Lights[i]) Lights[i]->SetEnabled(IsEnabled());
}

void CustomLightSystem::LateUpdate() {
    if (!ms_Instance) ms_Instance = this;
    const Transform* follow = m_pFollow.Get();
    if (!follow) return EnableLight(false);

    GetTransform().SetPosition(follow->Position());
    if (m_bSyncRotate) {
        GetTransform().SetRotation(follow->Rotation());
    } else if (m_bSyncLightDirection) {
        for (const Ref<Component>& entry : Lights)
            if (Light* light = As<Light>(entry)) light->GetTransform().SetRotation(follow->Rotation());
    }
}

}
