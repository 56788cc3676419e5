#pragma once

#include <functional>
#include <string>

namespace engine {

// The frame loop, and application-wide events.
class Engine {
public:
    // Runs exactly one frame of the given length. The function's body lists the steps in order.
    static void Step(double seconds);

    // Queues work for the main thread; it runs in order at the start of the next frame. Thread-safe.
    static void Post(std::function<void()> work);
    // Calls Component::OnMessage on the first active object with that name in the next frame. Thread-safe.
    static void SendMessage(std::string object, std::string method, std::string text);

    // Notifies every component of an active object, as when the player switches to another app and back.
    static void SetPaused(bool isPaused);

    // Only a request: the host stops stepping and calls ShutDown. The program returns the code of the first request.
    static void Quit(int code = 0);
    static bool HasQuit() { return hasQuit; }
    static int ExitCode() { return exitCode; }
    // Calls OnApplicationQuit on the components of active objects, then destroys all objects.
    static void ShutDown();

private:
    static bool hasQuit;
    static int exitCode;
};

}
