/*
 * Forwards each call to the sound manager of the main framework, which is looked up anew every
 * time, so no state is kept here. Plays refuse an empty file or a zero id before the manager sees
 * it. The timed fades of a single sound or track turn a time of 0 or less into the matching stop,
 * while the fades of a whole role pass the time on unchanged. StopAll and FadeOutAll combine the
 * two roles.
 */
#include "config/sound/AudioUtil.h"

#include "config/sound/IAudioManager.h"
#include "framework/module/ModuleManager.h"

namespace morvane {

// The result is not stored, because the main module can be absent on one call and present on
// another. Either a missing module or a module without a manager gives null.
IAudioManager* AudioUtil::GetInstance() {
    AFrameworkBase* framework = ModuleManager::mainModule();
    return framework ? framework->audioManager() : nullptr;
}

// ---- Effects

ISound* AudioUtil::PlayEffectSnd(const std::string& file) {
    IAudioManager* manager = GetInstance();
    // The null return covers both a missing manager and an empty file, so callers must check the
    // result before using it.
    return manager && !file.empty() ? manager->_PlayEffectSnd(file) : nullptr;
}

ISound* AudioUtil::PlayEffectVolume(const std::string& file, float volume) {
    IAudioManager* manager = GetInstance();
    return manager && !file.empty() ? manager->_PlayEffectVolume(file, volume) : nullptr;
}

ISound* AudioUtil::PlayEffectVolume(const std::string& file, float volume, const Vector3& position) {
    IAudioManager* manager = GetInstance();
    return manager && !file.empty() ? manager->_PlayEffectVolume(file, volume, position) : nullptr;
}

ISound* AudioUtil::Play3DEffectVolume(const std::string& file, float volume, Transform* transform) {
    IAudioManager* manager = GetInstance();
    return manager && !file.empty() ? manager->_Play3DEffectVolume(file, volume, transform) : nullptr;
}

ISound* AudioUtil::PlayID(uint32_t nId, const Vector3& position, bool bMix) {
    IAudioManager* manager = GetInstance();
    // Id 0 counts as no sound and never reaches the manager.
    return manager && nId != 0 ? manager->_PlayID(nId, position, bMix) : nullptr;
}

ISound* AudioUtil::PlayID(uint32_t nId, Transform* transform, bool bMix) {
    IAudioManager* manager = GetInstance();
    return manager && nId != 0 ? manager->_PlayID(nId, transform, bMix) : nullptr;
}

void AudioUtil::StopEffect(int id) {
    if (IAudioManager* manager = GetInstance()) manager->_StopEffect(id);
}

void AudioUtil::StopEffect(const std::string& file) {
    // Unlike the plays, this passes an empty file on and leaves it to the manager.
    if (IAudioManager* manager = GetInstance()) manager->_StopEffect(file);
}

void AudioUtil::PauseEffect(int id) {
    if (IAudioManager* manager = GetInstance()) manager->_PauseEffect(id);
}

void AudioUtil::ResumeEffect(int id) {
    if (IAudioManager* manager = GetInstance()) manager->_ResumeEffect(id);
}

void AudioUtil::FadeOutEffect(int id, float seconds) {
    // FadeOutEffect(7, 0) is the same as StopEffect(7). A NaN time is not caught by this
    // comparison and goes on to the manager.
    if (seconds <= 0) StopEffect(id);
    else if (IAudioManager* manager = GetInstance()) manager->_FadeOutEffect(id, seconds);
}

void AudioUtil::FadeOutALLEffects(float seconds) {
    // No stop is substituted for 0 here; FadeOutAll makes that choice before it calls this.
    if (IAudioManager* manager = GetInstance()) manager->_FadeOutALLEffects(seconds);
}

void AudioUtil::SetEffectVolume(float volume) {
    if (IAudioManager* manager = GetInstance()) manager->_SetEffectVolume(volume);
}

// ---- Background tracks

ISound* AudioUtil::PlayBG(const std::string& file, bool bStopAllBG, bool bLoop, const std::string& fastName) {
    IAudioManager* manager = GetInstance();
    return manager && !file.empty() ? manager->_PlayBG(file, bStopAllBG, bLoop, fastName) : nullptr;
}

ISound* AudioUtil::PlayBG(
    const std::string& file, const AnimationCurve* fade, bool bAllBGFadeStop, bool bLoop, const std::string& fastName) {
    IAudioManager* manager = GetInstance();
    // A null `fade` is passed on as it is, and is not the same as calling the overload without a
    // curve: AudioManager treats it as a curve that was given.
    return manager && !file.empty() ? manager->_PlayBG(file, fade, bAllBGFadeStop, bLoop, fastName) : nullptr;
}

ISound* AudioUtil::MixBG(const std::string& file, bool bLoop, const std::string& fastName, int mixGroup) {
    IAudioManager* manager = GetInstance();
    // There is no flag for stopping other tracks, since a mixed track plays beside them.
    return manager && !file.empty() ? manager->_MixBG(file, bLoop, fastName, mixGroup) : nullptr;
}

ISound* AudioUtil::MixBG(
    const std::string& file, const AnimationCurve* fade, bool bLoop, const std::string& fastName, int mixGroup) {
    IAudioManager* manager = GetInstance();
    return manager && !file.empty() ? manager->_MixBG(file, fade, bLoop, fastName, mixGroup) : nullptr;
}

void AudioUtil::StopBG(int id) {
    if (IAudioManager* manager = GetInstance()) manager->_StopBG(id);
}

void AudioUtil::StopBG(const std::string& file) {
    if (IAudioManager* manager = GetInstance()) manager->_StopBG(file);
}

void AudioUtil::PauseBG(int id) {
    if (IAudioManager* manager = GetInstance()) manager->_PauseBG(id);
}

void AudioUtil::ResumeBG(int id) {
    if (IAudioManager* manager = GetInstance()) manager->_ResumeBG(id);
}

void AudioUtil::FadeOutBG(int id, float seconds) {
    if (seconds <= 0) StopBG(id);
    else if (IAudioManager* manager = GetInstance()) manager->_FadeOutBG(id, seconds);
}

void AudioUtil::FadeOutBG(const std::string& file, float seconds) {
    // An empty file is not filtered here, but AudioManager ignores it both when stopping and when
    // fading.
    if (seconds <= 0) StopBG(file);
    else if (IAudioManager* manager = GetInstance()) manager->_FadeOutBG(file, seconds);
}

void AudioUtil::FadeOutBGByName(const std::string& name, float seconds) {
    if (name.empty()) return;
    // StopBG takes the name as a file, so a clip track is found by its key and an event track by
    // its path.
    if (seconds <= 0) StopBG(name);
    else if (IAudioManager* manager = GetInstance()) manager->_FadeOutBGByName(name, seconds);
}

void AudioUtil::FadeOutALLBGs(float seconds) {
    if (IAudioManager* manager = GetInstance()) manager->_FadeOutALLBGs(seconds);
}

void AudioUtil::SetBGVolume(float volume) {
    if (IAudioManager* manager = GetInstance()) manager->_SetBGVolume(volume);
}

void AudioUtil::SetBGVolume(int id, float volume) {
    // Changes one track by its id, whereas the overload above sets the level of the background as
    // a whole.
    if (IAudioManager* manager = GetInstance()) manager->_SetBGVolume(id, volume);
}

float AudioUtil::GetBGVolume(int id) {
    IAudioManager* manager = GetInstance();
    // A result of 0 can also mean that there is no manager, so it does not prove that the track is
    // silent.
    return manager ? manager->_GetBGVolume(id) : 0;
}

// ---- Both

void AudioUtil::StopAll(bool bBG, bool bEffect) {
    IAudioManager* manager = GetInstance();
    if (!manager) return;

    // Passing false keeps the role open, so new sounds can be played after the stop.
    if (bBG) manager->StopAllBG(false);
    if (bEffect) manager->StopAllEffect(false);
}

void AudioUtil::FadeOutAll(float fadeOutBG, float fadeOutEffect) {
    // Each role is decided by its own time: FadeOutAll(2, 0) fades the background over two seconds
    // and stops the effects. The stop has to be chosen here, because FadeOutALLBGs and
    // FadeOutALLEffects do not stop at 0.
    if (fadeOutBG <= 0) StopAll(true, false);
    else FadeOutALLBGs(fadeOutBG);

    if (fadeOutEffect <= 0) StopAll(false, true);
    else FadeOutALLEffects(fadeOutEffect);
}

}
