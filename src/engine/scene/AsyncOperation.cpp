/*
 * Completes queued work in a later frame. Start notes the first and last frame of an operation,
 * and StepAll compares them with the clock, updates the progress and finishes what is due. The
 * list shares ownership, so an operation completes even if its caller has dropped it.
 */
#include "engine/scene/AsyncOperation.h"

#include "engine/base/Log.h"
#include "engine/scene/Clock.h"

#include <algorithm>
#include <vector>

namespace engine {

int AsyncOperation::latency = 1;

namespace {
struct Pending {
    std::shared_ptr<AsyncOperation> operation;
    std::function<void(AsyncOperation&)> finish;
    int startFrame, endFrame;
};
std::vector<Pending>& PendingOperations() {
    static auto& pending = *new std::vector<Pending>;
    return pending;
}
}

std::shared_ptr<AsyncOperation> AsyncOperation::Start(std::function<void(AsyncOperation&)> finish) {
    auto operation = std::make_shared<AsyncOperation>();
    int now = theClock.frameCount;
    // At least one frame lies between start and end, even for a latency of 0, which also keeps
    // StepAll from dividing by zero.
    PendingOperations().push_back({operation, std::move(finish), now, now + std::max(latency, 1)});
    return operation;
}

void AsyncOperation::StepAll() {
    auto& pending = PendingOperations();
    for (size_t i = 0; i < pending.size();) {
        Pending& next = pending[i];
        float frames = static_cast<float>(next.endFrame - next.startFrame);
        // With a latency of 4 this gives 0.25, 0.5 and 0.75. The cap holds back 1 until the work
        // has run.
        next.operation->progress = std::min(static_cast<float>(theClock.frameCount - next.startFrame) / frames, 0.9f);
        if (theClock.frameCount < next.endFrame) {
            ++i;
            continue;
        }

        Pending done = std::move(next); // moved out, because its callbacks may start other operations
        pending.erase(pending.begin() + static_cast<ptrdiff_t>(i));

        AsyncOperation& operation = *done.operation;
        if (!log::Guard("an operation", [&] { done.finish(operation); })) operation.error = "it was not finished";
        operation.progress = 1;
        operation.isDone = true;
        operation.completed.Raise(operation);
    }
}

}
