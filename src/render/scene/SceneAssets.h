#pragma once

#include "framework/instance/AInstanceAble.h"
#include "framework/instance/AShadersTabs.h"

namespace morvane {

// The class under which content authors the framework's shader table.
class ShadersTabs : public AShadersTabs {
    TYPE(ShadersTabs, AShadersTabs)
};

// A pooled sky, with themes for the game's scripts to choose from.
class SkyBox : public AInstanceAble {
    TYPE(SkyBox, AInstanceAble)
public:
    struct SkyTheme {
        std::string strName, strTexture;
        FIELDS(strName, strTexture)
    };

    std::vector<SkyTheme> skyThemes;
    FIELDS(skyThemes)
};

}
