#pragma once

#include "engine/audio/EventReference.h"
#include "engine/scene/Component.h"

namespace engine {

class EventInstance;

// Plays a sound event at the position of its object. A looping event plays only while the emitter is enabled; any other
// plays to its end, so that a button's click outlasts the panel it closes.
class SoundEmitter : public Component {
    TYPE(SoundEmitter, Component)
public:
    EventReference event;
    std::string channel; // if set, each play raises SoundEvents::Triggered
    bool allowFadeOut = true;
    float overrideMaxDistance = 0; // if above 0, replaces the event's distance

    void Play(); // a loop that is playing already goes on
    void Stop();
    bool IsPlaying() const;

    void OnDisable() override;

private:
    Ref<EventInstance> instance; // the one started last

    FIELDS(event, channel, allowFadeOut, overrideMaxDistance)
};

}
