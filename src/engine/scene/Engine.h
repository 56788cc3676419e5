#pragma once

#include <functional>
#include <string>

namespace engine {

// The frame, and what concerns the program as a whole.
class Engine {
public:
    // Runs exactly one frame of this length, in the order written in Engine.cpp.
    static void Step(double seconds);

    // Work for the main thread, from any thread: done at the start of the next frame, in the order it came.
    static void Post(std::function<void()> work);
    // Reaches Component::OnMessage of the first active object of that name in the next frame. From any thread.
    static void SendMessage(std::string object, std::string method, std::string text);

    // Told to every active component, as when the player switches to another program and back.
    static void SetPaused(bool isPaused);
    static void SetFocused(bool isFocused);

    static void Quit() { hasQuit = true; } // a wish: whoever steps the frames stops and calls ShutDown
    static bool HasQuit() { return hasQuit; }
    // Tells every component that the program ends, then ends all objects.
    static void ShutDown();

private:
    static bool hasQuit;
};

}
