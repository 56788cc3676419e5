#pragma once

#include "core/Engine.h"
#include "framework/instance/FollowedTransform.h"

namespace morvane {

class CustomLightSlot;

// The one rig of engine lights that survives scene changes. It is on exactly while it follows a transform, usually
// that of a CustomLightSlot. The static functions do nothing without a rig.
class CustomLightSystem : public Component {
    TYPE(CustomLightSystem, Component)
public:
    std::vector<Ref<Component>> Lights; // all are switched with the rig; those that are lights get the slot's settings

    static void SetFollow(Transform* follow);
    static void SetSyncSlot(CustomLightSlot* slot);
    void EnableLight(bool bEnable);

    void Awake() override;
    void OnEnable() override { ms_Instance = this; }
    void LateUpdate() override;

    FIELDS(Lights)

private:
    void ApplySlot(const CustomLightSlot& slot);

    static Ref<CustomLightSystem> ms_Instance;

    FollowedTransform m_pFollow;
    bool m_bSyncRotate = false, m_bSyncLightDirection = false;
    std::vector<Quaternion> m_arrBackupLightDirections; // of `Lights`, as authored
};

}
