/*
 * Completes the hierarchy of root transforms on waking and publishes each root by name. The static
 * getters read the handler that woke last, while the camera roots come from the main framework
 * instead.
 */
#include "framework/instance/ARootsHandler.h"

#include "engine/scene/Scene.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "framework/module/ModuleManager.h"

namespace morvane {

REGISTER(ARootsHandler)

void ARootsHandler::Awake() {
    Owner().MakePersistent();
    ms_Instance = this;
    DyncmicTransformCollects::Collect(Name(), &GetTransform());

    Prepare(actorsRoot, "ActorSystems", GetTransform());
    // Needs `actorsRoot` to be prepared already, since it is the parent here. Only empty slots are
    // filled, so the authored list sets how many types exist; a missing root for type 2 is named
    // "2s".
    for (size_t i = 0; i < actorTypeRoots.size(); ++i) Prepare(actorTypeRoots[i], std::to_string(i) + "s", *actorsRoot);
    Prepare(particlesRoot, "Particles", GetTransform());
    Prepare(scenesRoot, "SceneRoots", GetTransform());
    Prepare(themeRoot, "ThemeRoot", GetTransform());
}

void ARootsHandler::Prepare(Ref<Transform>& root, std::string name, Transform& parent) {
    if (!root) {
        SceneObject& made = Scenes::Active().Add(std::move(name));
        made.SetParent(&parent.Owner());
        root = &made.GetTransform();
    }
    // Authored roots keep their own names and are registered under those, not under `name`.
    DyncmicTransformCollects::Collect(root->Name(), root.Get());
}

Transform* ARootsHandler::RootOf(Ref<Transform> ARootsHandler::*root) {
    return ms_Instance ? ((*ms_Instance).*root).Get() : nullptr;
}

std::vector<Ref<Transform>> ARootsHandler::ActorTypeRoots() {
    return ms_Instance ? ms_Instance->actorTypeRoots : std::vector<Ref<Transform>>();
}

Transform* ARootsHandler::FindActorRoot(int type) {
    // The negative check must precede the cast, which would turn -1 into a huge index.
    if (!ms_Instance || type < 0 || static_cast<size_t>(type) >= ms_Instance->actorTypeRoots.size()) return nullptr;
    return ms_Instance->actorTypeRoots[static_cast<size_t>(type)].Get();
}

Transform* ARootsHandler::CameraControllRoot() {
    AFrameworkBase* framework = ModuleManager::mainFramework();
    return framework ? framework->GetCameraControllerTransform() : nullptr;
}

Transform* ARootsHandler::CameraSystemRoot() {
    Transform* controller = CameraControllRoot();
    return controller ? controller->Parent() : nullptr;
}

}
