#pragma once

#include "core/Engine.h"
#include "engine/scene/Transform.h"

namespace morvane {

// The fixed places under which the game puts what it shows. They outlive the scenes, and are listed by name in
// DyncmicTransformCollects. Roots that are not authored are made.
class ARootsHandler : public Component {
    TYPE(ARootsHandler, Component)
public:
    // All answer none while there is no handler.
    static Transform* ActorsRoot() { return RootOf(&ARootsHandler::actorsRoot); }
    static Transform* ParticlesRoot() { return RootOf(&ARootsHandler::particlesRoot); }
    static Transform* ScenesRoot() { return RootOf(&ARootsHandler::scenesRoot); }
    static Transform* ThemeRoot() { return RootOf(&ARootsHandler::themeRoot); }
    static std::vector<Ref<Transform>> ActorTypeRoots();
    static Transform* FindActorRoot(int type); // by kind of actor
    static Transform* CameraControllRoot();    // of the main framework
    static Transform* CameraSystemRoot();      // above that

    void Awake() override;

private:
    static Transform* RootOf(Ref<Transform> ARootsHandler::*root);
    void Prepare(Ref<Transform>& root, std::string name, Transform& parent);

    static inline Ref<ARootsHandler> ms_Instance;

    Ref<Transform> actorsRoot, particlesRoot, scenesRoot, themeRoot;
    std::vector<Ref<Transform>> actorTypeRoots;
    FIELDS(actorsRoot, actorTypeRoots, particlesRoot, scenesRoot, themeRoot)
};

}
