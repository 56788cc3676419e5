/*
 * Holds two independent maps, one by name and one by number, that last as long as the program.
 * Collect overwrites an entry, and FindNode copies it out or returns an empty node for an unknown
 * key. The functions that show or hide a node look it up in the same way on each call. Since an
 * entry may outlast its object, a found node can still have a null transform.
 */
#include "framework/instance/DyncmicTransformCollects.h"

#include "core/BaseUtil.h"
#include "engine/base/FindIn.h"
#include "engine/scene/SceneObject.h"
#include "ui/panel/AComSerialized.h"

#include <map>

namespace morvane {

using Node = DyncmicTransformCollects::DynamicNode;

static auto& CollectedNodes() {
    struct State {
        // The transparent comparison allows a search by string_view without building a string.
        std::map<std::string, Node, std::less<>> byName;
        std::map<int, Node> byNumber;
    };
    // Never freed, so objects that are destroyed while the program exits can still remove their
    // entries.
    static auto& state = *new State;
    return state;
}

// A copy stays usable when the entry is replaced or erased later.
static Node OrNone(const Node* node) { return node ? *node : Node(); }

void DyncmicTransformCollects::Collect(
    const std::string& name, Transform* trans, Renderer* render, AComSerialized* serialzed) {
    if (!name.empty()) CollectedNodes().byName[name] = {trans, render, serialzed};
}

void DyncmicTransformCollects::Collect(int guid, Transform* trans, Renderer* render, AComSerialized* serialzed) {
    // Number 0 means none and is skipped, like the empty name above. ATransformRef relies on this
    // and passes its GUID unchecked.
    if (guid) CollectedNodes().byNumber[guid] = {trans, render, serialzed};
}

// These two remove the entry whoever registered it. An object that cleans up after itself needs
// the overloads that take a transform.
void DyncmicTransformCollects::UnCollect(const std::string& name) { CollectedNodes().byName.erase(name); }
void DyncmicTransformCollects::UnCollect(int guid) { CollectedNodes().byNumber.erase(guid); }

// References to a transform are null already when the components of its object are notified of the end.
template<class Nodes, class Key> static void RemoveOwn(Nodes& nodes, const Key& key, const Transform* trans) {
    const auto found = nodes.find(key);
    if (found == nodes.end()) return;
    const Transform* collected = found->second.transform.Get();
    // If B has replaced A under the same name, the end of A leaves B's entry while B exists. A
    // null transform is accepted as well, because the caller's own reference may have been cleared
    // by now, and an entry for a vanished object is of no use.
    if (!collected || collected == trans) nodes.erase(found);
}

void DyncmicTransformCollects::UnCollect(const std::string& name, const Transform* trans) {
    RemoveOwn(CollectedNodes().byName, name, trans);
}
void DyncmicTransformCollects::UnCollect(int guid, const Transform* trans) {
    RemoveOwn(CollectedNodes().byNumber, guid, trans);
}

Node DyncmicTransformCollects::FindNode(std::string_view strName) {
    return OrNone(FindIn(CollectedNodes().byName, strName));
}
Node DyncmicTransformCollects::FindNode(int guid) { return OrNone(FindIn(CollectedNodes().byNumber, guid)); }

static void Show(const Node& node, bool bActive, bool bPosActive) {
    // Showing a node takes the same path as hiding it only if the renderer and `bPosActive` are
    // the same in both calls.
    if (node.renderer) node.renderer->SetEnabled(bActive);
    else if (bPosActive) BaseUtil::SetActive(node.transform.Get(), bActive);
    else if (node.transform) node.transform->Owner().SetActive(bActive);
}

void DyncmicTransformCollects::ActiveNodeByName(std::string_view strName, bool bActive, bool bPosActive) {
    Show(FindNode(strName), bActive, bPosActive);
}

void DyncmicTransformCollects::ActiveNodeByGUID(int Guid, bool bActive, bool bPosActive) {
    Show(FindNode(Guid), bActive, bPosActive);
}

}
