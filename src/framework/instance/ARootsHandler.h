#pragma once

#include "core/Engine.h"
#include "engine/scene/Transform.h"

namespace morvane {

// The root transforms under which the game places its objects. They survive scene changes and are registered by name in
// DyncmicTransformCollects. Roots that are not authored are created.
class ARootsHandler : public Component {
    TYPE(ARootsHandler, Component)
public:
    // The roots are null while there is no handler.
    static Transform* ActorsRoot() { return RootOf(&ARootsHandler::actorsRoot); }
    static Transform* ParticlesRoot() { return RootOf(&ARootsHandler::particlesRoot); }
    static Transform* ScenesRoot() { return RootOf(&ARootsHandler::scenesRoot); }
    static Transform* ThemeRoot() { return RootOf(&ARootsHandler::themeRoot); }
    static std::vector<Ref<Transform>> ActorTypeRoots();
    static Transform* FindActorRoot(int type); // by EActorType
    static Transform* CameraControllRoot();    // the main framework's camera controller
    static Transform* CameraSystemRoot();      // the camera controller's parent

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
