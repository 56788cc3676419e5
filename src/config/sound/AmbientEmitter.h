#pragma once

#include "core/Engine.h"
#include "engine/audio/SoundEmitter.h"

namespace morvane {

// Keeps a sound emitter playing while its object is on the ambience layer, and stops it on any other.
class AmbientEmitter : public Component {
    TYPE(AmbientEmitter, Component)
public:
    static constexpr int AmbienceLayer = 11;

    EventReference m_event;       // for authoring tools; the emitter's own event is played
    Ref<SoundEmitter> m_pEmitter; // if not set, the one on the same object

    void Start() override;
    void Update() override;

    FIELDS(m_event, m_pEmitter)
};

}
