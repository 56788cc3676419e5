#pragma once

#include "core/Engine.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Transform.h"

namespace morvane {

// Places in the scene that code finds by name or number. Scene objects list themselves through an ATransformRef.
class DyncmicTransformCollects {
public:
    DyncmicTransformCollects() = delete;

    struct DynamicNode {
        Ref<Transform> transform;
        Ref<Renderer> renderer;
        Ref<Component> serialzed; // the table of its widgets, if it is an interface
    };

    // The last one of a name or number counts.
    static void Collect(
        const std::string& name, Transform* trans, Renderer* render = nullptr, Component* serialzed = nullptr);
    static void Collect(int guid, Transform* trans, Renderer* render = nullptr, Component* serialzed = nullptr);
    static void UnCollect(const std::string& name);
    static void UnCollect(int guid);

    static DynamicNode FindNode(std::string_view strName); // an empty one if there is none
    static DynamicNode FindNode(int guid);
    static Transform* FindTransformByName(std::string_view strName) { return FindNode(strName).transform.Get(); }
    static Transform* FindTransformByGUID(int Guid) { return FindNode(Guid).transform.Get(); }

    // Shows or hides it: its renderer alone, if it has one; else by moving it away (`bPosActive`) or deactivating it.
    static void ActiveNodeByName(std::string_view strName, bool bActive, bool bPosActive);
    static void ActiveNodeByGUID(int Guid, bool bActive, bool bPosActive);
};

}
