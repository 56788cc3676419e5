/*
 * Drives one event instance as a sound. Set binds the instance and its stop callback, and both
 * Start overloads make sure the event runs before they begin a fade. Once Stop has dropped the
 * instance, the volume, pause and playing methods do nothing or report false, and HasEnded is
 * true.
 */
#include "config/sound/FmodSound.h"

#include "engine/audio/EventInstance.h"

namespace morvane {

void FmodSound::Set(EventInstance* instance, int newId, const std::string& path) {
    // Clears what an earlier use left behind before the new id and path go in.
    ClearState();
    id = newId;
    eventPath = path;
    fmodGUID = {};
    volumn = 1;

    eventInstance = instance;
    if (instance) instance->SetCallback(BeatEventCallback, EventInstance::StoppedCallback);
}

int FmodSound::BeatEventCallback(uint32_t, EventInstance* instance, void*) {
    // Releases the instance it is given and touches no FmodSound, which may have let go of it by
    // then.
    instance->Release();
    return 0;
}

bool FmodSound::UpdateVolume(bool, bool bClose) {
    WriteVolume(bClose);
    return static_cast<bool>(eventInstance);
}

// Muted as well, because an instance in a mix channel ignores its volume.
void FmodSound::WriteVolume(bool bClose) {
    if (!eventInstance) return;
    eventInstance->volume = bClose ? 0 : GetVolume();
    eventInstance->isMuted = bClose;
}

void FmodSound::StartEvent() {
    if (eventInstance && !eventInstance->IsPlaying()) eventInstance->Start();
    Refresh();
}

void FmodSound::Start(float fTime, float fStart, float fEnd, bool bOverClear) {
    StartEvent();
    // With a time of 0 the event still starts, but fStart and fEnd are not applied.
    if (fTime > 0) ASound::Start(fTime, fStart, fEnd, bOverClear);
}

void FmodSound::Start(const AnimationCurve* curve, float fStart, float fEnd, bool bOverClear) {
    StartEvent();
    if (curve) ASound::Start(curve, fStart, fEnd, bOverClear);
}

// Released here too: an instance that was never started sends no stop notification.
void FmodSound::Stop() {
    if (!eventInstance) return;
    eventInstance->Stop(true);
    eventInstance->Release();
    // Makes a second Stop, such as the one in Destroy, return at once.
    eventInstance = nullptr;
}

void FmodSound::Destroy(bool) {
    Stop();
    ClearState();
}

void FmodSound::Pause(bool bPause) {
    if (eventInstance) eventInstance->SetPaused(bPause);
    Refresh();
}

bool FmodSound::IsPlaying() const { return eventInstance && eventInstance->IsPlaying(); }
bool FmodSound::IsPause() const { return eventInstance && eventInstance->IsPaused(); }

}
