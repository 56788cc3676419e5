#pragma once

#include "engine/net/HttpClient.h"

#include <functional>
#include <thread>

namespace engine {

// Runs HTTP exchanges on a thread of its own while frames continue:
//
//     HttpTask task([&](HttpClient& client) { response = client.Exchange(request); });
//     while (!task.IsDone()) co_await NextFrame();         // then `response` is safe to read
//
// The destructor cancels the running exchange and joins the thread.
class HttpTask {
public:
    explicit HttpTask(std::function<void(HttpClient&)> work);
    ~HttpTask();
    HttpTask(const HttpTask&) = delete;

    bool IsDone() const { return isDone; }

    static int UnderWay() { return pending; } // Returns the number of pending tasks and waits.
    // Sleeps while a request is pending, so that game time does not outrun the network. Call after each Engine::Step.
    static void KeepPace(double frameSeconds);

    // While one of these exists, KeepPace sleeps as if a request were pending. Hold one while pausing before a retry.
    struct Wait {
        Wait() { ++pending; }
        ~Wait() { --pending; }
        Wait(const Wait&) = delete;
    };

private:
    static inline std::atomic<int> pending = 0;

    HttpClient client;
    std::atomic<bool> isDone = false;
    std::thread thread;
};

}
