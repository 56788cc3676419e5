#pragma once

#include "core/Engine.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

// Puts copies of templates into the scene, which last as long as it does.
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
