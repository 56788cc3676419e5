#pragma once

#include "engine/base/Event.h"
#include "engine/scene/EngineObject.h"

#include <functional>
#include <memory>
#include <string>

namespace engine {

// Work that completes in a later frame, never inside the call that requested it.
class AsyncOperation : public Tracked {
public:
    bool isDone = false;
    float progress = 0;
    std::string error;        // empty on success
    Ref<EngineObject> result; // the loaded object, for operations that load one
    Event<AsyncOperation&> completed;

    // The number of frames that an operation takes. Tests raise it to exercise slow loads.
    static int latency;

    // Calls `finish` on the main thread `latency` frames from now, then raises `completed`.
    static std::shared_ptr<AsyncOperation> Start(std::function<void(AsyncOperation&)> finish);
    static void StepAll();
};

}
