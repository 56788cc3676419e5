#pragma once

#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "engine/timeline/Timeline.h"

namespace engine {

class TimelineRun;

// What a director does at the end of its timeline: stop, keep playing the last frame, or start again.
enum class TimelineWrap : uint8_t { None, Hold, Loop };

// Plays a timeline on the objects that are bound to its tracks. Directors are stepped after all Updates, and before
// animators pose their bones. Disabling a director stops it.
//
//     {"type": "Director", "timeline": "asset:Assets/Gate.timeline", "bindings": [["door", "Gate/door"]]}
class Director : public Component {
    TYPE(Director, Component)
public:
    struct Binding {
        std::string track;
        Ref<SceneObject> target;
        FIELDS(track, target)
    };

    Ref<Timeline> timeline;        // set it before the first use
    std::vector<Binding> bindings; // the authored ones; see SetBinding
    TimelineWrap wrapMode = TimelineWrap::None;
    bool playOnAwake = false;     // plays in the first step after it is enabled
    bool useUnscaledTime = false; // needed if the timeline takes the time scale to 0

    Event<Director&> played, stopped;

    // Starts or resumes it, unless it is playing or disabled. The next step evaluates the current time.
    void Play();
    void Restart(); // abandons the run without raising `stopped`, and plays from 0
    void Pause();
    void Stop();     // also returns to time 0
    void Evaluate(); // evaluates the current time at once, playing or not
    bool IsPlaying() const { return state == State::Playing; }

    double Time() const { return time; }
    void SetTime(double seconds); // clamped to the timeline
    double Duration() const { return timeline ? timeline->Duration() : 0; }

    const Timeline::Tracks& Tracks(); // this director's own copies, in the authored order
    EngineObject* GetBinding(const TimelineTrack& track) const { return track.binding.Get(); }
    void SetBinding(TimelineTrack& track, EngineObject* target) { track.binding = target; }
    void ResetBinding(TimelineTrack& track) const; // to the authored one

    static void StepAll();

    ~Director() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    enum class State : uint8_t { Stopped, Playing, Paused };

    void Step();
    void BeginRun();
    void EndRun();

    Timeline::Tracks tracks;
    TimelineRun* run = nullptr; // owned
    double time = 0;
    State state = State::Stopped;
    bool isAutoPlayDue = false, isFirstStep = false;

    FIELDS(timeline, bindings, wrapMode, playOnAwake, useUnscaledTime)
};

}
