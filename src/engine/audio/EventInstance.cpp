/*
 * Drives the voice of one sound event from Reset through Start to its stop. Fades, channel moves
 * and attachments only record state; UpdateGain advances them by the elapsed seconds and
 * multiplies them into the voice's gain. The event is valid only while its bank is, so code that
 * reads it tests the bank first.
 */
#include "engine/audio/EventInstance.h"

#include "engine/audio/Mixer.h"
#include "engine/audio/SoundBank.h"
#include "engine/audio/SoundEvents.h"
#include "engine/scene/SceneObject.h"

namespace engine {

void EventInstance::Reset(SoundBank& owner, const SoundEvent& description) {
    // Assigns just the base part, which returns all of the plain state to its defaults, including
    // fades, attachment and callback left by an earlier use.
    static_cast<EventInstanceState&>(*this) = {};
    maxDistance = description.maxDistance;

    bank = &owner;
    event = &description;
    bus = &SoundEvents::Bus(description.bus);
    wave = description.clip ? description.clip->wave : nullptr;
    voice.loops = description.loop;
    voice.isPaused = false;
}

void EventInstance::Start() {
    // A fade left over from an earlier Stop would otherwise go on and end the new playback.
    fadeOutLevel.reset();
    isStopUnreported = true;
    // Converts the delay to samples: 15000 units are half a second, hence Mixer::Rate / 2 samples.
    voice.Play(wave, ToInteger<int64_t>(std::round(double{scheduleDelay} * Mixer::Rate / DelayUnitsPerSecond)));
}

// An instance that is not sounding has nothing to fade; a paused one would never finish.
void EventInstance::Stop(bool allowsFadeOut) {
    // Calling Stop again during a fade keeps the level reached, as only a missing fade is started
    // at 1.
    bool fades = allowsFadeOut && bank && event->fadeOut > 0 && !voice.isPaused && !voice.IsDelayed();
    if (!fades) voice.Stop();
    else if (!fadeOutLevel) fadeOutLevel = 1;
}

void EventInstance::SetCallback(Notification notification, uint32_t mask) {
    onStopped = mask & StoppedCallback ? notification : nullptr;
}

const SoundParameter* EventInstance::FindParameter(std::string_view name) const {
    if (!bank) return nullptr;
    for (const SoundParameter& parameter : event->parameters)
        if (parameter.name == name) return &parameter;
    return nullptr;
}

bool EventInstance::SetParameter(std::string_view name, float value) {
    const SoundParameter* parameter = FindParameter(name);
    if (!parameter) return false;

    const SoundParameter::Choice* best = nullptr;
    // Picks the highest choice that isn't above the value: of 0, 1 and 3, a value of 2.5 selects
    // 1. A value of -1 selects none and leaves the sound as it is.
    for (const auto& choice : parameter->choices)
        if (choice.value <= value && (!best || choice.value > best->value)) best = &choice;

    if (best) SwitchTo(best->clip.Get());
    return best != nullptr;
}

bool EventInstance::SetParameterLabel(std::string_view name, std::string_view label) {
    const SoundParameter* parameter = FindParameter(name);
    if (!parameter) return false;

    auto choice = std::ranges::find(parameter->choices, label, &SoundParameter::Choice::label);
    if (choice == parameter->choices.end()) return false;
    SwitchTo(choice->clip.Get());
    return true;
}

// A loop without a clip plays silence, so that it can be switched back.
void EventInstance::SwitchTo(const AudioClip* newClip) {
    static const auto silence =
        std::make_shared<const Waveform>(Waveform{Mixer::Rate, std::vector<float>(Mixer::Rate)});
    // Stored as well as handed to the voice, so a later Start plays the switched clip.
    wave = newClip ? newClip->wave : voice.loops ? silence : nullptr;
    voice.Replace(wave);
}

void EventInstance::FadeChannel(std::string_view name, float target) {
    // Only the first channel takes over the volume; a move to another channel goes on from the
    // current level without a jump.
    if (channel.empty()) channelLevel = ClampVolume(volume);
    channel = name;
    channelTarget = ClampVolume(target);
}

void EventInstance::Attach(const Transform& transform, const Tracked* use) {
    followed = &transform;
    followedUse.reset();
    if (use) followedUse = use;
}

// A sound that ends by itself stays where its object has gone.
void EventInstance::FollowTransform() {
    if (!followed) return;
    // The optional tells a use that was never given, which sets no condition, from one that was
    // given and has expired.
    const bool isInUse = !followedUse || *followedUse;
    if (isInUse && *followed && (*followed)->Owner().IsActiveInHierarchy()) position = (*followed)->Position();
    else if (voice.loops) Stop(true);
}

float EventInstance::DistanceFactor() const {
    // Written as a negation so that a NaN distance also means no falloff.
    if (!position || !(maxDistance > 0)) return 1;
    Vector3 listener = SoundEvents::listener ? SoundEvents::listener->Position() : Vector3::Zero;
    // At 5 units from the listener with a maximum of 20, the factor is 0.75.
    return ClampVolume(1 - Distance(*position, listener) / maxDistance);
}

void EventInstance::UpdateGain(float seconds) {
    if (!bank) voice.Stop();
    if (!voice.IsActive() || voice.isPaused) return;
    // Comes before the levels, so that a fade started here already counts in this step.
    FollowTransform();

    float level = ClampVolume(volume);
    if (!channel.empty()) {
        float mostChange = seconds / ChannelFadeSeconds;
        // A step of 0.02 seconds moves the level by at most 0.04. The clamp lands exactly on a
        // target within reach, so the comparison with 0 below is dependable.
        channelLevel = std::clamp(channelTarget, channelLevel - mostChange, channelLevel + mostChange);
        level = channelLevel;
        // The target is tested too, because a channel that fades in may still be at 0.
        if (channelLevel == 0 && channelTarget == 0) voice.Stop();
    }
    if (fadeOutLevel) {
        *fadeOutLevel -= seconds / event->fadeOut;
        level *= *fadeOutLevel;
        if (*fadeOutLevel <= 0) voice.Stop();
    }

    voice.gain = isMuted ? 0 : ClampVolume(event->volume) * level * ClampVolume(bus->volume) * DistanceFactor();
}

}
