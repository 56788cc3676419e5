#pragma once

#include "engine/render/Renderer.h"

namespace engine {

// Shows the renderers of one level of detail and hides those of the others. It shows level 0 until another is forced;
// while it is disabled, all levels are shown.
class LODGroup : public Component {
    TYPE(LODGroup, Component)
public:
    std::vector<std::vector<Ref<Renderer>>> levels; // the most detailed first

    int LevelCount() const { return static_cast<int>(levels.size()); }
    int Level() const { return level; }
    void ForceLevel(int newLevel); // a level that the group does not have counts as 0

    void OnEnable() override { ForceLevel(level); }
    void OnDisable() override { HideAll(false); }

    FIELDS(levels)

private:
    void HideAll(bool isHidden);

    int level = 0;
};

}
