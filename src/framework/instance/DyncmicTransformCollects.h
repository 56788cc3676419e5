#pragma once

#include "core/Engine.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Transform.h"

namespace morvane {

class AComSerialized;

// A registry of transforms by name or number. Scene objects register themselves through an ATransformRef.
class DyncmicTransformCollects {
public:
    DyncmicTransformCollects() = delete;

    struct DynamicNode {
        Ref<Transform> transform;
        Ref<Renderer> renderer;
        Ref<AComSerialized> serialzed; // the widget table, if the node is UI
    };

    // A later registration replaces an earlier one with the same name or number.
    static void Collect(
        const std::string& name, Transform* trans, Renderer* render = nullptr, AComSerialized* serialzed = nullptr);
    static void Collect(int guid, Transform* trans, Renderer* render = nullptr, AComSerialized* serialzed = nullptr);
    static void UnCollect(const std::string& name);
    static void UnCollect(int guid);
    // These leave an entry that another transform has replaced meanwhile.
    static void UnCollect(const std::string& name, const Transform* trans);
    static void UnCollect(int guid, const Transform* trans);

    static DynamicNode FindNode(std::string_view strName); // an empty node if not found
    static DynamicNode FindNode(int guid);
    static Transform* FindTransformByName(std::string_view strName) { return FindNode(strName).transform.Get(); }
    static Transform* FindTransformByGUID(int Guid) { return FindNode(Guid).transform.Get(); }

    // Shows or hides a node. If it has a renderer, only that is toggled. Otherwise the node is moved away
    // (`bPosActive`) or deactivated.
    static void ActiveNodeByName(std::string_view strName, bool bActive, bool bPosActive);
    static void ActiveNodeByGUID(int Guid, bool bActive, bool bPosActive);
};

}
