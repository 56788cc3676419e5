/*
 * Compares the object's layer with the emitter's state each frame and calls Play or Stop only when
 * they disagree. Until Start finds an emitter, Update does nothing.
 */
#include "config/sound/AmbientEmitter.h"

#include "engine/scene/SceneObject.h"

namespace morvane {

REGISTER(AmbientEmitter)

void AmbientEmitter::Start() {
    if (!m_pEmitter) m_pEmitter = Owner().Get<SoundEmitter>();
    if (m_pEmitter) m_pEmitter->allowFadeOut = true;
}

void AmbientEmitter::Update() {
    bool shouldPlay = Owner().layer == AmbienceLayer;
    if (!m_pEmitter || m_pEmitter->IsPlaying() == shouldPlay) return;

    if (shouldPlay) m_pEmitter->Play();
    else m_pEmitter->Stop();
}

}
