#pragma once

#include "core/Engine.h"
#include "engine/audio/SoundEmitter.h"

namespace morvane {

// Starts a building's ambience once each time the camera comes within the emitter's range, and stops it when the camera
// leaves. Only buildings on layer 11 play. One that was hidden plays again when it is shown.
class BuildingBGSEmitter : public Component {
    TYPE(BuildingBGSEmitter, Component)
public:
    Ref<SoundEmitter> m_pEmitter; // if null, the one on this object

    void SetBGMVolume(float) {} // Has no effect; kept for scripts that call it.

    void Start() override;
    void OnDisable() override { m_played = false; }
    void Update() override;

private:
    bool m_played = false;

    FIELDS(m_pEmitter)
};

}
