// A small scene from a text file: prints each hook of its components in order.
#include "engine/base/Paths.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"

#include <cstdio>

using namespace engine;

class Greeter : public Component {
    TYPE(Greeter, Component)
public:
    int steps = 0;
    Ref<SceneObject> friend_;
    FIELDS(steps, Named("friend", friend_))

    void Say(const char* hook) { std::printf("frame %d  %-4s  %s\n", theClock.frameCount, Name().c_str(), hook); }
    void Awake() override { Say("Awake"); }
    void OnEnable() override { Say("OnEnable"); }
    void Start() override { Say("Start"); }
    void Update() override {
        Say("Update");
        if (steps-- == 0 && friend_) friend_->SetActive(true), DestroyLater(&Owner());
    }
    void LateUpdate() override { Say("LateUpdate"); }
    void OnDisable() override { Say("OnDisable"); }
    void OnDestroy() override { Say("OnDestroy"); }
};
REGISTER(Greeter)

int main() {
    std::string text;
    ReadFile("examples/hello.json", text);
    Scenes::Define("hello", text);
    if (!Scenes::Load("hello")) return 1;
    for (int frame = 0; frame < 6; ++frame) Engine::Step(1 / 30.0);
    Engine::ShutDown();
}
