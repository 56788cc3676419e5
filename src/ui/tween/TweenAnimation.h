#pragma once

#include "framework/instance/PooledPart.h"
#include "ui/tween/AnimatedProperty.h"
#include "ui/tween/VeskTweenUtil.h"

namespace morvane {

// The tweening kit: one tween of its own object that the engine steps, so that it needs no manager and can be paused
// and restarted. Effects and simple widgets use it.
class TweenAnimation : public Component {
    TYPE(TweenAnimation, Component)
public:
    ETweenPropertyType property = ETweenPropertyType::Scale;
    VeskTweenerProperty from, to; // positions and rotations are local
    bool isRelative = false;      // the values are offsets from where the object was when the tween was created
    float duration = 1, delay = 0;
    EEaseType transition = EEaseType::VESK_LINEAR;
    EQuationType equation = EQuationType::VESK_EASE_OUT;
    int loops = 1;         // 0 repeats for ever
    bool pingpong = false; // every second loop runs backwards
    bool autoPlay = true;  // plays when the component starts
    bool isUnscaled = false;

    Event<> completed;

    void CreateTween(); // saves the object's current value, once; Play and Restart do it if needed
    void Play();        // goes on from where it is; does nothing once it has completed
    void Pause() { state = state == State::Playing ? State::Paused : state; }
    void Restart();             // shows the start value at once
    void Rewind();              // stops, and puts the object back as it was before the tween was created
    void Goto(float seconds);   // pauses at that time after the delay, and shows its value
    float FullDuration() const; // of all loops, without the delay; of one loop if it repeats for ever
    bool IsPlaying() const { return state == State::Playing; }

    void Start() override;
    void OnPooled() override;
    void OnReuse() override;
    void Update() override;

private:
    enum class State : uint8_t { New, Playing, Paused, Completed };

    AnimatedProperty::Target GetTarget() {
        return {this, property, true, isRelative, elapsed < delay, pingpong && loops % 2 == 0 ? from : to};
    }
    bool Show(double played); // returns true if the tween is over at that time

    AnimatedProperty animated;
    double elapsed = 0;
    State state = State::New;
    bool isReused = false; // the next update plays it as Start did

    FIELDS(property, from, to, isRelative, duration, delay, transition, equation, loops, pingpong, autoPlay, isUnscaled)
};

}
