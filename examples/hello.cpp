// A first component: loads a scene from a text file and prints each hook as the engine calls it.
#include "engine/base/Paths.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"

#include <cstdio>

using namespace engine;

// A component adds behaviour to a scene object. This one waits a few frames, then activates its friend and destroys its
// own object.
class Greeter : public Component {
    TYPE(Greeter, Component) // names the class and its base, for casts and scene files
public:
    int steps = 0;            // frames left to wait
    Ref<SceneObject> friend_; // a Ref becomes null when its object is destroyed

    // The engine calls only the hooks that a class overrides.
    void Awake() override { Say("Awake"); }       // once, when the object first becomes active
    void OnEnable() override { Say("OnEnable"); } // each time it becomes active
    void Start() override { Say("Start"); }       // once, before the first Update

    void Update() override {
        Say("Update");
        if (steps-- != 0 || !friend_) return;

        friend_->SetActive(true);
        DestroyLater(&Owner()); // the object stays usable until the end of the frame
    }

    void LateUpdate() override { Say("LateUpdate"); } // after every component's Update
    void OnDisable() override { Say("OnDisable"); }
    void OnDestroy() override { Say("OnDestroy"); }

    void Say(const char* hook) { std::printf("frame %d  %-4s  %s\n", theClock.frameCount, Name().c_str(), hook); }

    // The members that a scene file may set. `Named` gives one a different key.
    FIELDS(steps, Named("friend", friend_))
};
REGISTER(Greeter) // lets scene files create it by name

int main() {
    // Define the scene. hello.json lists two objects with a Greeter each: the hero, and a dog that starts inactive.
    std::string text;
    if (!ReadFile("examples/hello.json", text)) return 1;
    Scenes::Define("hello", text);

    // Load it. This creates the objects and calls Awake and OnEnable on the active ones.
    if (!Scenes::Load("hello")) return 1;

    // Run six frames. Time passes only when the program steps the engine, so every run is the same.
    for (int frame = 0; frame < 6; ++frame) Engine::Step(1 / 30.0);

    // Destroy what is left.
    Engine::ShutDown();
}
