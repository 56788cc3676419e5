#pragma once

#include "core/Engine.h"
#include "engine/base/Ref.h"

namespace engine {
class AnimationCurve;
}

namespace morvane {

// A playing sound, owned by the sound manager. Keep it as a Ref<ISound>, which reads null once the sound has ended, or
// keep its id. Its level is volume x ratio x distance x group.
class ISound : public Tracked {
public:
    virtual ~ISound() = default;

    virtual int GetID() const = 0;
    virtual void SetGroup(int group) = 0; // the mixer group; negative for none
    virtual float Get3DRatio() const = 0; // the distance attenuation, 0 to 1

    // The ratio carries the global volume. A fade scales it; setting it forgets the level that a finished fade left.
    virtual void SetVolumnRatio(float ratio) = 0;
    virtual float GetVolumnRatio() const = 0; // including the fade
    virtual void SetFadeLevel(float level) = 0;

    virtual void SetVolume(float fVolume) = 0; // clamped to 0..1
    // Writes the level, or 0 with bClose, to what is playing. Returns false once the sound has ended.
    virtual bool UpdateVolume(bool bForce, bool bClose) = 0;

    // Start a fade from fStart to fEnd. With bOverClear the sound is released when the fade ends.
    virtual void Start(float fTime, float fStart, float fEnd, bool bOverClear) = 0;
    virtual void Start(const AnimationCurve* curve, float fStart, float fEnd, bool bOverClear) = 0;

    virtual void Stop() = 0;
    virtual void Destroy(bool isClear) = 0; // clears the sound for reuse

    virtual bool IsPlaying() const = 0;
    virtual bool IsPause() const = 0;
    virtual bool IsFadeingIn() const = 0;
    virtual bool IsFadeingOut() const = 0;
};

}
