#pragma once

#include "core/Engine.h"
#include "engine/render/Shader.h"

namespace morvane {

// Two colours that all shaders see: one for scenes, one for actors.
class MatConfig {
public:
    struct PropertyID {
        ShaderId scene_colorID, actor_colorID;
    };

    PropertyID propertyIDs;
    Color sceneColor = Color::White, actorColor = Color::White;

    virtual ~MatConfig() = default;
    virtual void Init();
    virtual void Apply(); // nothing before Init
};

}
