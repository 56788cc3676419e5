#pragma once

#include "core/Engine.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

// Instantiates prefabs when it wakes, and destroys the instances when it is destroyed.
class DynamicSpawn : public Component {
    TYPE(DynamicSpawn, Component)
public:
    std::vector<Ref<SceneObject>> Prefabs;
    FIELDS(Prefabs)

    void Awake() override;
    void OnDestroy() override;

private:
    std::vector<Ref<SceneObject>> m_vInstnace;
};

}
