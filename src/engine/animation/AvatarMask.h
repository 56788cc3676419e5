#pragma once

#include "engine/scene/EngineObject.h"

namespace engine {

// The bones that an animation layer may move:   {"paths": ["hips/chest"]}
class AvatarMask : public NamedObject {
    TYPE(AvatarMask, NamedObject)
public:
    std::vector<std::string> paths; // each stands for a bone and all bones below it

    bool Includes(std::string_view bonePath) const;

    FIELDS(paths)
};

}
