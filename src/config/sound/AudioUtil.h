#pragma once

#include "config/sound/ISound.h"

#include <cstdint>
#include <string>

namespace engine {
class Transform;
struct Vector3;
}

namespace morvane {

class IAudioManager;

// How game code plays sounds: forwards to the sound manager of the main framework. Without one, every call does nothing
// and every play returns null. A file is a clip of the content or an event path; see IAudioManager.
//
//     AudioUtil::PlayBG("Assets/Sound/Town.wav", true, true);
//     Ref<ISound> hit = AudioUtil::PlayEffect("event:/Battle/Hit");
//     if (hit) hit->Stop();
class AudioUtil {
public:
    AudioUtil() = delete;

    static IAudioManager* GetInstance();

    // ---- Effects

    static ISound* PlayEffectSnd(const std::string& file); // a clip stays silent until its volume is set
    static ISound* PlayEffect(const std::string& file) { return PlayEffectVolume(file, 1); }
    static ISound* PlayEffectVolume(const std::string& file, float volume);
    static ISound* PlayEffectVolume(const std::string& file, float volume, const Vector3& position);
    static ISound* Play3DEffectVolume(const std::string& file, float volume, Transform* transform);
    // Play a row of the game's sound table, which may be an effect or a background track.
    static ISound* PlayID(uint32_t nId, const Vector3& position, bool bMix = false);
    static ISound* PlayID(uint32_t nId, Transform* transform, bool bMix = false);

    static void StopEffect(int id);
    static void StopEffect(const std::string& file);
    static void PauseEffect(int id);
    static void ResumeEffect(int id);
    static void FadeOutEffect(int id, float seconds); // 0 or less stops it
    static void FadeOutALLEffects(float seconds);     // 0 or less: clips in half a second, events not at all
    static void SetEffectVolume(float volume);

    // ---- Background tracks

    static ISound* PlayBG(const std::string& file, bool bStopAllBG, bool bLoop, const std::string& fastName = {});
    static ISound* PlayBG(const std::string& file, const AnimationCurve* fade, bool bAllBGFadeStop, bool bLoop,
        const std::string& fastName = {});
    // Add a track beside the others, in a mixer group.
    static ISound* MixBG(const std::string& file, bool bLoop, const std::string& fastName, int mixGroup);
    static ISound* MixBG(
        const std::string& file, const AnimationCurve* fade, bool bLoop, const std::string& fastName, int mixGroup);

    static void StopBG(int id);
    static void StopBG(const std::string& file);
    static void PauseBG(int id);
    static void ResumeBG(int id);
    static void FadeOutBG(int id, float seconds); // this and the next two stop the track for 0 or less
    static void FadeOutBG(const std::string& file, float seconds);
    static void FadeOutBGByName(const std::string& name, float seconds);
    static void FadeOutALLBGs(float seconds); // 0 or less: like FadeOutALLEffects
    static void SetBGVolume(float volume);
    static void SetBGVolume(int id, float volume);
    static float GetBGVolume(int id);

    // ---- Both

    static void StopAll(bool bBG, bool bEffect);
    static void FadeOutAll(float fadeOutBG, float fadeOutEffect); // 0 or less stops that role
};

}
