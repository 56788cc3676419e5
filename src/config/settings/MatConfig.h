#pragma once

#include "core/Engine.h"
#include "engine/render/Shader.h"

namespace morvane {

// Two global shader colours: one tints scenes, the other actors.
class MatConfig {
public:
    struct PropertyID {
        ShaderId scene_colorID, actor_colorID;
    };

    PropertyID propertyIDs;
    Color sceneColor = Color::White, actorColor = Color::White;

    virtual ~MatConfig() = default;
    virtual void Init();
    virtual void Apply(); // Does nothing before Init.
};

}
