/*
 * Plays an event when an animator state is entered and ends it when the behaviour is disabled.
 * With TriggerOnce, later entries are ignored until OnDisable resets the flag.
 */
#include "config/sound/AnimatorStateFMODEmitter.h"

#include "config/sound/AudioManager.h"

#include <utility>

namespace morvane {

REGISTER(AnimatorStateFMODEmitter)

void AnimatorStateFMODEmitter::OnStateEnter(Animator&) {
    if ((TriggerOnce && m_bTriggerd) || fmodEvent.IsNull()) return;
    m_pSound = AudioManager::PlayEvent(fmodEvent);
    if (TriggerOnce) m_bTriggerd = true;
}

void AnimatorStateFMODEmitter::OnDisable() {
    m_bTriggerd = false;
    StopInstance();
}

void AnimatorStateFMODEmitter::StopInstance() {
    // Emptying the field first makes a repeated call do nothing.
    ISound* sound = std::exchange(m_pSound, nullptr).Get();
    if (!sound) return;

    if (AllowFadeout) sound->Stop();
    else sound->Destroy(true);
}

}
