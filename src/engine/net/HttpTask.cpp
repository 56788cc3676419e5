/*
 * Counts a task as pending from before its thread starts until its work has returned, so KeepPace
 * cannot miss one just created.
 */
#include "engine/net/HttpTask.h"

#include <chrono>

namespace engine {

HttpTask::HttpTask(std::function<void(HttpClient&)> work) {
    ++pending;
    thread = std::thread([this, work = std::move(work)] {
        work(client);
        isDone = true;
        --pending;
    });
}

void HttpTask::KeepPace(double frameSeconds) {
    if (pending > 0) std::this_thread::sleep_for(std::chrono::duration<double>(frameSeconds));
}

HttpTask::~HttpTask() {
    client.Cancel();
    thread.join();
}

}
