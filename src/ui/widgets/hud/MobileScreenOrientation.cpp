/*
 * Records the target's rest position in Awake and switches the enabled state that the scripts
 * read.
 */
#include "ui/widgets/hud/MobileScreenOrientation.h"

#include "core/Logger.h"
#include "engine/base/Numbers.h"
#include "engine/scene/Transform.h"

namespace morvane {

REGISTER(MobileScreenOrientation)

void MobileScreenOrientation::Awake() {
    // Without a target, m_Trans stays unset and m_DefaultPos keeps its initial value.
    if (!Target) return;

    m_Trans = &Target->GetTransform();
    m_DefaultPos = m_Trans->LocalPosition();
    m_tagerTransform = m_tagerPos = {};
}

void MobileScreenOrientation::EnableGyro() {
    m_EnableRotation = m_DefaultRotation;
    Logger::Error("m_EnableRotation:(" + FormatFixed(m_EnableRotation.x, 3) + ", " +
        FormatFixed(m_EnableRotation.y, 3) + ", " + FormatFixed(m_EnableRotation.z, 3) + ")");
    m_IsEnabled = true;
}

}
