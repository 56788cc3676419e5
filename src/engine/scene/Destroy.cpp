/*
 * Destroys objects in two stages: first their hooks run and their Refs become null, then
 * DestroyDue frees the memory. Delayed requests wait in one list and ended objects in another.
 * DestroyDue works through the first before it empties the second, so what it destroys is also
 * freed in the same call.
 */
#include "engine/scene/Destroy.h"

#include "engine/base/Log.h"
#include "engine/scene/Clock.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {

static auto& Ending() {
    struct State {
        struct Due {
            Ref<EngineObject> object;
            double time;
        };
        std::vector<Due> due;
        std::vector<Object*> ended; // already expired; freed once none of their methods can be running
    };
    static auto& state = *new State;
    return state;
}

void DestroyLater(EngineObject* object, double seconds) {
    if (object) Ending().due.push_back({object, theClock.time + seconds});
}

void DestroyNow(EngineObject* object) {
    // An object that has ended is turned away here, which also keeps it from being listed, and
    // deleted, twice.
    if (!object || object->isEnded) return;
    if (auto* sceneObject = As<SceneObject>(object)) {
        sceneObject->End();
        sceneObject->Detach();
    } else if (auto* component = As<Component>(object)) {
        if (component == &component->GetTransform()) return; // every object needs its transform
        component->End();
        std::erase(component->owner->components, component);
    } else {
        // Marked before the hook, so that an OnDestroy that destroys its own object again returns
        // at once.
        object->isEnded = true;
        log::Guard(object->Type().name, [&] { object->OnDestroy(); });
        object->Expire();
    }

    Ending().ended.push_back(object);
}

void FreeLater(Object* object) {
    if (!object) return;
    object->Expire();
    Ending().ended.push_back(object);
}

void DestroyDue() {
    auto& due = Ending().due;
    size_t kept = 0;
    for (size_t i = 0; i < due.size(); ++i) { // objects that hooks destroy meanwhile join this pass
        // Waiting entries close up at the front: of due, waiting, due, the second moves to index 0
        // and the resize keeps one.
        if (due[i].time > theClock.time) due[kept++] = due[i];
        else DestroyNow(due[i].object.Get());
    }
    due.resize(kept);

    while (!Ending().ended.empty()) {
        Object* object = Ending().ended.back();
        // Removed before the delete, so a destructor may add further objects to the list.
        Ending().ended.pop_back();
        delete object;
    }
}

}
