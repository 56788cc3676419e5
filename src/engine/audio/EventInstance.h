#pragma once

#include "engine/audio/Voice.h"
#include "engine/base/Ref.h"
#include "engine/math/Vector.h"

#include <optional>
#include <string_view>

namespace engine {

class AudioClip;
class EventInstance;
class SoundBank;
class Transform;
struct SoundEvent;
struct SoundParameter;

// A volume shared by all events that name the bus.
struct SoundBus {
    float volume = 1;
};

// The plain values of an EventInstance, as each new use starts with them.
struct EventInstanceState {
    using Notification = int (*)(uint32_t type, EventInstance* instance, void* parameters);

    float volume = 1;
    bool isMuted = false;    // silences it whatever its volume or channel level
    float scheduleDelay = 0; // in DelayUnitsPerSecond; read by Start
    float maxDistance = 0;   // starts as the event's

protected:
    std::optional<float> fadeOutLevel; // set while fading out
    std::string channel;
    float channelLevel = 0, channelTarget = 0;
    std::optional<Vector3> position;
    std::optional<Ref<const Transform>> followed;
    std::optional<Ref<const Tracked>> followedUse;

    Notification onStopped = nullptr;
    bool isStopUnreported = false, isReleased = false;
};

// One playing of a sound event, made by SoundEvents::CreateInstance. Hold it as a Ref: that reads null once the
// instance has been released and has stopped. Its gain is event volume x instance volume x bus volume x distance.
class EventInstance : public Tracked, public EventInstanceState {
public:
    static constexpr int DelayUnitsPerSecond = 30000;
    static constexpr float ChannelFadeSeconds = 0.5f; // between silence and full level
    static constexpr uint32_t StoppedCallback = 32;

    void Start();
    void Stop(bool allowsFadeOut);
    void Release() { isReleased = true; }               // frees it in the first mixer step that finds it stopped
    bool IsPlaying() const { return voice.IsActive(); } // also while delayed, paused or fading out
    bool Loops() const { return voice.loops; }
    void SetPaused(bool isPaused) { voice.isPaused = isPaused; }
    bool IsPaused() const { return voice.isPaused; }

    // Called from the mixer step in which the instance is found stopped, if `mask` has StoppedCallback.
    void SetCallback(Notification notification, uint32_t mask);

    // Switch to the clip of that value or label. False if the event has none.
    bool SetParameter(std::string_view name, float value);
    bool SetParameterLabel(std::string_view name, std::string_view label);

    // Puts the instance into a mix channel and moves its level there toward `target`. From then on that level, which
    // starts at `volume`, counts in place of `volume`. A level faded to 0 stops the instance.
    void FadeChannel(std::string_view name, float target);
    const std::string& Channel() const { return channel; }

    // A placed instance fades linearly with its distance from the listener.
    void SetPosition(const Vector3& point) { position = point; }
    // A loop stops when the object is destroyed or inactive, or when `use` expires: the current use of a pooled object.
    void Attach(const Transform& transform, const Tracked* use = nullptr);

private:
    friend class SoundEvents;

    void Reset(SoundBank& owner, const SoundEvent& description);
    void UpdateGain(float seconds);
    void FollowTransform();
    float DistanceFactor() const;
    const SoundParameter* FindParameter(std::string_view name) const;
    void SwitchTo(const AudioClip* newClip);

    Ref<SoundBank> bank;
    const SoundEvent* event = nullptr; // valid while `bank` is
    const SoundBus* bus = nullptr;
    std::shared_ptr<const Waveform> wave;
    Voice voice;
};

}
