#pragma once

#include "engine/net/HttpClient.h"

#include <functional>
#include <thread>

namespace engine {

// Talks to servers on a thread of its own, while the frames go on:
//
//     HttpTask task([&](HttpClient& client) { answer = client.Exchange(request); });
//     while (!task.IsDone()) co_await NextFrame();         // then `answer` is safe to read
//
// Its end cancels what is under way, and waits until that has stopped.
class HttpTask {
public:
    explicit HttpTask(std::function<void(HttpClient&)> work);
    ~HttpTask();
    HttpTask(const HttpTask&) = delete;

    bool IsDone() const { return isDone; }

    static int UnderWay() { return underWay; } // how many there are
    // Servers answer in real time. So while there is any task, this lets a frame last as long as it should; whoever
    // steps the frames calls it after each.
    static void KeepPace(double frameSeconds);

private:
    static inline std::atomic<int> underWay = 0;

    HttpClient client;
    std::atomic<bool> isDone = false;
    std::thread thread;
};

}
