#pragma once

#include "config/sound/AudioFadeCurve.h"
#include "config/sound/ISound.h"
#include "engine/math/Vector.h"
#include "framework/instance/FollowedTransform.h"

namespace morvane {

class SoundRole;

// What event sounds and clip sounds share: the volume rule, the fade and the place. Every change is written to what is
// playing at once, so that no frame is mixed at a stale level.
class ASound : public ISound {
public:
    int id = 0;
    float volumn = 0, volumnFactor = 1, fadeVolumeRatio = 1;
    int mixerGroup = 0;
    AudioFadeCurve Fade;

    bool bUseFollow = false, use3DPosition = false;
    FollowedTransform pFollow;
    Vector3 triggerPosition;

    SoundRole* role = nullptr; // the tracks or the effects, while the sound is one of them

    int GetID() const override { return id; }
    void SetGroup(int group) override;
    void SetVolumnRatio(float ratio) override;
    float GetVolumnRatio() const override { return fadeVolumeRatio * fadeLevel; }
    void SetFadeLevel(float level) override { fadeLevel = level; }
    float GetFadeLevel() const { return fadeLevel; }
    void SetGlobalVolume(float ratio); // like SetVolumnRatio, but keeps the level at which a fade has ended
    void SetVolume(float fVolume) override;
    float GetVolume() const; // the level by the volume rule

    void Start(float fTime, float fStart, float fEnd, bool bOverClear) override;
    void Start(const AnimationCurve* curve, float fStart, float fEnd, bool bOverClear) override;
    bool IsFadeingIn() const override { return Fade.IsFadeingIn(); }
    bool IsFadeingOut() const override { return Fade.IsFadeingOut(); }
    // Fades from the present level and releases the sound at the end. For 0 or less, a clip takes half a second, and an
    // event plays on.
    void FadeOut(float seconds);

    void SetPosition(const Vector3& position);
    void Follow(Transform* transform);

    virtual void Pause(bool bPause) = 0;
    virtual const std::string& Key() const = 0; // what it is found by
    virtual bool HasEnded() const = 0;          // it only waits to be released

    // One frame of fading. Returns false when the sound is to be released.
    virtual bool Step(float fDeltaTime);
    // False for a clip handed over by the caller, which the global volume does not scale.
    virtual bool IsManaged() const { return true; }
    void Refresh(); // writes the level to what is playing

protected:
    virtual void WriteVolume(bool bClose) = 0;
    bool IsClosed() const;
    void ClearState();

private:
    void OnFadeStarted();

    float fadeLevel = 1;
};

}
