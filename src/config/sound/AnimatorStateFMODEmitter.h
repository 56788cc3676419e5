#pragma once

#include "config/sound/ISound.h"
#include "engine/animation/AnimatorStateBehaviour.h"
#include "engine/audio/EventReference.h"

namespace morvane {

// Plays a sound event while an animator is in one state.
class AnimatorStateFMODEmitter : public AnimatorStateBehaviour {
    TYPE(AnimatorStateFMODEmitter, AnimatorStateBehaviour)
public:
    bool AllowFadeout = true;
    bool TriggerOnce = false; // plays on the first entry only, until it is disabled
    EventReference fmodEvent;

    void StopInstance();

    void OnStateEnter(Animator&) override;
    void OnStateExit(Animator&) override { StopInstance(); }
    void OnDisable() override; // also runs before it is destroyed

private:
    Ref<ISound> m_pSound;
    bool m_bTriggerd = false;

    FIELDS(AllowFadeout, TriggerOnce, fmodEvent)
};

}
