#pragma once

#include "core/Engine.h"

#include <cstdint>
#include <string>

namespace engine {
class AnimationCurve;
class Transform;
struct Vector3;
}

namespace morvane {

class ISound;

// The sound manager as the framework and AudioUtil see it. A file is a clip of the content, or the path of a sound
// event if it begins with "event:/". Plays return null when nothing can be played.
class IAudioManager {
public:
    virtual void StartUp() = 0;
    virtual void Destroy() = 0; // stops everything; the manager stays usable

    // ---- Effects. Every play starts a new sound.

    virtual ISound* _PlayEffectSnd(const std::string& file) = 0; // a clip stays silent until its volume is set
    virtual ISound* _PlayEffectVolume(const std::string& file, float volume) = 0;
    virtual ISound* _PlayEffectVolume(const std::string& file, float volume, const Vector3& position) = 0;
    virtual ISound* _Play3DEffectVolume(const std::string& file, float volume, Transform* transform) = 0;
    virtual ISound* _PlayID(uint32_t nId, const Vector3& position, bool bMix) = 0;
    virtual ISound* _PlayID(uint32_t nId, Transform* transform, bool bMix) = 0;
    virtual void _StopEffect(const std::string& file) = 0; // the first one only
    virtual void _StopEffect(int id) = 0;
    virtual void _PauseEffect(int id) = 0;
    virtual void _ResumeEffect(int id) = 0;
    virtual void _FadeOutEffect(int id, float seconds) = 0;
    virtual void _FadeOutALLEffects(float seconds) = 0;
    virtual void _SetEffectVolume(float volume) = 0;
    virtual void StopAllEffect(bool isSetPermanent) = 0; // permanent: also closes the effects

    // ---- Background tracks. A track is known by its short name, or else its file; playing it again reuses it.

    virtual ISound* _PlayBG(const std::string& file, bool bStopAllBG, bool bLoop, const std::string& fastName) = 0;
    virtual ISound* _PlayBG(const std::string& file, const AnimationCurve* fade, bool bAllBGFadeStop, bool bLoop,
        const std::string& fastName) = 0;
    virtual ISound* _MixBG(const std::string& file, bool bLoop, const std::string& fastName, int mixGroup) = 0;
    virtual ISound* _MixBG(
        const std::string& file, const AnimationCurve* fade, bool bLoop, const std::string& fastName, int mixGroup) = 0;
    virtual void _StopBG(int id) = 0;
    virtual void _StopBG(const std::string& file) = 0; // an event track fades out over a second
    virtual void _PauseBG(int id) = 0;
    virtual void _ResumeBG(int id) = 0;
    virtual void _FadeOutBG(int id, float seconds) = 0;
    virtual void _FadeOutBG(const std::string& file, float seconds) = 0;
    virtual void _FadeOutBGByName(const std::string& name, float seconds) = 0;
    virtual void _FadeOutALLBGs(float seconds) = 0;
    virtual void _SetBGVolume(int id, float volume) = 0;
    virtual float _GetBGVolume(int id) = 0;
    virtual void _SetBGVolume(float volume) = 0;
    virtual void StopAllBG(bool isSetPermanent) = 0; // permanent: also closes the background

protected:
    ~IAudioManager() = default;
};

}
