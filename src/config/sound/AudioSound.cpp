/*
 * Plays one clip on an audio source and follows the sound while its file is still loading. Until
 * `audioer` is set, `pRequest` alone decides whether the sound is alive, so Step, HasEnded and
 * Stop also work without a source. The level goes from GetVolume through WriteVolume to the
 * source. Destroy with isClear undoes all of this.
 */
#include "config/sound/AudioSound.h"

#include "config/sound/AudioManager.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/Transform.h"
#include "framework/filesystem/Asset.h"

#include <utility>

namespace morvane {

float AudioSound::Get3DRatio() const {
    const AudioManager* manager = AudioManager::getInstance();
    if (!manager || (!bUseFollow && !use3DPosition)) return 1;

    Vector3 offset = (pFollow ? pFollow->Position() : triggerPosition) - AudioManager::ListenerPosition();
    float squared = Dot(offset, offset);
    if (squared <= manager->volumeMinDistanceFade * manager->volumeMinDistanceFade) return 1;
    // Falls with the square of the distance: for a fade distance of 100 and an offset of 50, 1 -
    // 2500 / 10000 gives 0.75.
    return ClampVolume(1 - squared / (manager->volumeDistanceFade * manager->volumeDistanceFade));
}

bool AudioSound::UpdateVolume(bool, bool bClose) {
    if (!IsPlaying()) return false;
    WriteVolume(bClose);
    return !HasLostTransform();
}

void AudioSound::WriteVolume(bool bClose) {
    if (audioer) audioer->SetVolume(bClose ? 0 : GetVolume());
}

bool AudioSound::Step(float fDeltaTime) { return audioer ? ASound::Step(fDeltaTime) : !HasEnded(); }

void AudioSound::Stop() {
    pRequest = nullptr;
    isPause = false;
    if (audioer) audioer->Stop();
}

void AudioSound::Destroy(bool isClear) {
    ClearState();
    prepare = isPause = false;
    if (!isClear) return;

    Stop();
    // The clip is taken off the source before the source is recycled and the asset reference
    // released.
    if (AudioSource* source = std::exchange(audioer, nullptr).Get()) {
        source->SetEnabled(false);
        source->clip = nullptr;
        if (role) role->RecycleSource(source);
    }
    if (Asset* asset = std::exchange(pAsset, nullptr).Get()) asset->Release(AssetReleaseDelay);
}

void AudioSound::Pause(bool bPause) {
    // Worked out before the source is paused. A loading sound can be paused too, since its request
    // keeps HasEnded false.
    isPause = bPause && !HasEnded();
    if (!audioer) return;

    if (bPause) audioer->Pause();
    else audioer->UnPause();
    Refresh();
}

bool AudioSound::IsPlaying() const { return audioer && audioer->IsPlaying(); }

bool AudioSound::HasEnded() const { return audioer ? !audioer->IsPlaying() && !audioer->IsPaused() : !pRequest; }

float AudioSound::SourceVolume() const { return audioer ? audioer->Volume() : 0; }

}
