#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"

namespace morvane {

// A row of the game's sound table, played with AudioUtil::PlayID.
struct IDSoundData {
    static constexpr uint8_t EffectType = 0, BackgroundType = 1;

    uint32_t id = 0;
    uint8_t group = 0; // mixer group
    uint8_t type = EffectType;
    std::string location; // a file or an event path
    std::string channel;
    Vector2 volume;   // in percent; each play draws a value between the two
    bool b3D = false; // an effect follows the transform it is played on

    bool IsValid() const { return id != 0; }
    static const IDSoundData Null; // NULL is taken by a macro

    FIELDS(id, group, type, location, channel, volume, b3D)
};
inline const IDSoundData IDSoundData::Null{};

// A sound described in configuration data. The fields are those of IDSoundData.
struct ConfigAudio {
    uint8_t group = 0;
    uint8_t type = IDSoundData::EffectType;
    std::string location;
    Vector2 volume;
    bool b3D = false;

    bool IsValid() const { return !location.empty(); }

    FIELDS(group, type, location, volume, b3D)
};

}
