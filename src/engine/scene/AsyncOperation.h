#pragma once

#include "engine/base/Event.h"
#include "engine/scene/EngineObject.h"

#include <functional>
#include <memory>
#include <string>

namespace engine {

// Work that ends in a later frame, never inside the call that asked for it. Its maker and its callers share it.
class AsyncOperation : public Tracked {
public:
    bool isDone = false;
    float progress = 0;
    std::string error;        // empty if it went well
    Ref<EngineObject> result; // of those that load something
    Event<AsyncOperation&> completed;

    // How many frames an operation takes. Tests raise it to see what others do meanwhile.
    static int latency;

    // Calls `finish` on the main thread `latency` frames from now, then tells the listeners.
    static std::shared_ptr<AsyncOperation> Start(std::function<void(AsyncOperation&)> finish);
    static void StepAll();
};

}
