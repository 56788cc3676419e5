#pragma once

#include "config/sound/ASound.h"
#include "engine/audio/EventReference.h"

namespace engine {
class EventInstance;
}

namespace morvane {

// A sound that plays an event of a sound bank. Its place is recorded but does not change its level.
class FmodSound final : public ASound {
public:
    std::string eventPath; // empty if it was played by reference
    EventGuid fmodGUID{};  // of that reference
    Ref<EventInstance> eventInstance;

    // Makes this a fresh sound for the instance, which will release itself when it stops.
    void Set(EventInstance* instance, int newId, const std::string& path);
    bool IsValid() const { return (id > 0 || !eventPath.empty()) && eventInstance; }
    static int BeatEventCallback(uint32_t type, EventInstance* instance, void* parameters);

    float Get3DRatio() const override { return 1; }
    bool UpdateVolume(bool bForce, bool bClose) override;

    // Both start the event if it is not playing. No fade starts for a time of 0 or less, or without a curve.
    void Start(float fTime, float fStart, float fEnd, bool bOverClear) override;
    void Start(const AnimationCurve* curve, float fStart, float fEnd, bool bOverClear) override;
    void StartEvent();

    void Stop() override; // lets the event fade out by itself
    void Destroy(bool isClear) override;
    void Pause(bool bPause) override;
    bool IsPlaying() const override;
    bool IsPause() const override;

    const std::string& Key() const override { return eventPath; }
    bool HasEnded() const override { return !IsPlaying(); }

private:
    void WriteVolume(bool bClose) override;
};

}
