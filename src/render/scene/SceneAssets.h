#pragma once

#include "actionstate/GlobalSucceedAction.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/instance/AInstancesLimit.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/instance/AShadersTabs.h"
#include "framework/instance/ATransformRef.h"
#include "ui/panel/AComSerialized.h"

namespace morvane {

// The classes under which content authors the framework's components and assets.
class ShadersTabs : public AShadersTabs {
    TYPE(ShadersTabs, AShadersTabs)
};
class RootsHandler : public ARootsHandler {
    TYPE(RootsHandler, ARootsHandler)
};
class TransformRef : public ATransformRef {
    TYPE(TransformRef, ATransformRef)
};
class InstancesLimit : public AInstancesLimit {
    TYPE(InstancesLimit, AInstancesLimit)
};
class DummyInstanceAble : public AInstanceAble {
    TYPE(DummyInstanceAble, AInstanceAble)
};
class GlobalSucceedData : public AGlobalSucceedData {
    TYPE(GlobalSucceedData, AGlobalSucceedData)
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
