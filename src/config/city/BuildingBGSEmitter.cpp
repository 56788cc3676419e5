/*
 * Decides every frame whether a building's ambience should sound. m_played marks that the current
 * stay in range has had its Play, so a sound that ends by itself does not restart until a stop or
 * a disabling clears the mark.
 */
#include "config/city/BuildingBGSEmitter.h"

#include "engine/scene/SceneObject.h"
#include "render/camera/CameraKit.h"

namespace morvane {

REGISTER(BuildingBGSEmitter)

void BuildingBGSEmitter::Start() {
    if (!m_pEmitter) m_pEmitter = Owner().Get<SoundEmitter>();
    if (m_pEmitter) m_pEmitter->allowFadeOut = true;
}

void BuildingBGSEmitter::Update() {
    constexpr int AudibleLayer = 11;
    const Transform* camera = CameraKit::GetTransform();
    if (!camera || !m_pEmitter) return;

    const float distance = Distance(m_pEmitter->GetTransform().Position(), camera->Position());
    const bool isHidden = !m_pEmitter->IsActiveAndEnabled(); // it may be on another object
    // Written as a negated "less than" so that a NaN distance counts as out of range.
    if (isHidden || Owner().layer != AudibleLayer || !(distance < m_pEmitter->overrideMaxDistance)) {
        m_pEmitter->Stop();
        m_played = false;
    } else if (!m_played && !m_pEmitter->IsPlaying()) {
        m_played = true;
        m_pEmitter->Play();
    }
}

}
