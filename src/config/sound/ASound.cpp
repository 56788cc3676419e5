/*
 * Combines the factors of a sound's volume and writes the result whenever one of them changes.
 * Step advances the fade each frame and tells the caller when to release the sound.
 */
#include "config/sound/ASound.h"

#include "config/sound/AudioManager.h"
#include "engine/audio/Voice.h"
#include "engine/scene/Transform.h"

#include <utility>

namespace morvane {

void ASound::SetGroup(int group) {
    mixerGroup = group;
    Refresh();
}

void ASound::SetVolumnRatio(float ratio) {
    // Undoes a finished fade, which may have left the level at 0.
    if (!Fade.IsFading()) fadeLevel = 1;
    SetGlobalVolume(ratio);
}

void ASound::SetGlobalVolume(float ratio) {
    fadeVolumeRatio = ratio;
    WriteVolume(IsClosed());
}

void ASound::SetVolume(float fVolume) {
    volumn = ClampVolume(fVolume);
    WriteVolume(IsClosed());
}

float ASound::GetVolume() const {
    const AudioManager* manager = AudioManager::getInstance();
    float groupFactor = manager && mixerGroup >= 0 ? manager->GetGroupMixer(mixerGroup) : 1;
    // For example, volume 0.8 with ratio 0.5 and fade level 0.5 gives 0.2 if the other factors are
    // 1.
    return volumn * volumnFactor * Get3DRatio() * GetVolumnRatio() * groupFactor;
}

void ASound::Start(float fTime, float fStart, float fEnd, bool bOverClear) {
    Fade.Start(fTime, fStart, fEnd, bOverClear);
    OnFadeStarted();
}

void ASound::Start(const AnimationCurve* curve, float fStart, float fEnd, bool bOverClear) {
    Fade.Start(curve, fStart, fEnd, bOverClear);
    OnFadeStarted();
}

void ASound::OnFadeStarted() {
    // Takes the fade's first level now, before the first Step.
    fadeLevel = Fade.Level();
    Refresh();
}

// Starting from the present level avoids a jump when a fade-in is interrupted.
void ASound::FadeOut(float seconds) { Start(seconds, fadeLevel, 0, true); }

void ASound::SetPosition(const Vector3& position) {
    use3DPosition = true;
    triggerPosition = position;
}

void ASound::Follow(Transform* transform) {
    bUseFollow = true;
    pFollow = transform;
}

bool ASound::Step(float fDeltaTime) {
    bool wasFading = Fade.IsFading();
    bool isFading = wasFading && Fade.Evaluate(*this, fDeltaTime);
    bool isFadedAway = wasFading && !isFading && Fade.IsOverClear();

    // UpdateVolume stands first so that short-circuiting cannot skip it, even in the frame that
    // ends the fade.
    return UpdateVolume(isFading, IsClosed()) && !isFadedAway && IsPlaying();
}

void ASound::Refresh() { WriteVolume(IsClosed()); }

bool ASound::IsClosed() const { return role && role->IsClosed(); }

// Leaves id and role alone. The volume is 0 afterwards, so it must be set again before reuse.
void ASound::ClearState() {
    volumn = 0;
    volumnFactor = fadeVolumeRatio = fadeLevel = 1;
    mixerGroup = 0;
    Fade.Clear();

    bUseFollow = use3DPosition = false;
    pFollow = nullptr;
    triggerPosition = Vector3::Zero;
}

}
