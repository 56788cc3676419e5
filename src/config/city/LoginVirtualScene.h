/*
 * Describes the login backdrops as themes, each a named list of scene files with their placement
 * and optional theme settings.
 */
#pragma once

#include "config/settings/SceneThemeData.h"
#include "engine/scene/Component.h"
#include "render/timeline/TimelineController.h"

namespace morvane {

// The backdrops from which the scripts choose one for the login screen.
class LoginVirtualScene : public Component {
    TYPE(LoginVirtualScene, Component)
public:
    struct SceneNode {
        std::string strFile;
        Vector3 position, rotation;
        FIELDS(strFile, position, rotation)
    };
    struct Theme {
        std::string name;
        std::vector<SceneNode> scenes;
        // The Theme owns this object, so a Theme can be moved but not copied. It may be null.
        std::unique_ptr<SceneThemeData> theme;
        FIELDS(name, scenes, theme)
    };

    std::vector<Theme> themes;
    Ref<TimelineController> timelineController;
    FIELDS(themes, timelineController)
};

}
