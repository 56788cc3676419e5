#pragma once

#include "core/Engine.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

// Remembers objects' local poses and whether they are active, to undo what a cut scene has changed.
class RestState {
public:
    void Remember(SceneObject& object);
    void PutBack() const;
    bool IsEmpty() const { return entries.empty(); }

private:
    struct Entry {
        Ref<SceneObject> object;
        bool isActive;
        Vector3 position;
        Quaternion rotation;
        Vector3 scale;
    };
    std::vector<Entry> entries;
};

}
