#include "core/BaseUtil.h"
#include "engine/scene/Scene.h"

namespace morvane::BaseUtil {

bool IsSubTransform(const Transform* pTran, const Transform* pParent) {
    return pTran && pParent && pTran->Owner().IsBelow(pParent->Owner());
}

std::string GetTransformToPath(const Transform* current, const Transform* root, bool bIncludeRoot) {
    std::string path;
    for (; current && current != root; current = current->Parent()) path = "/" + current->Name() + path;
    if (root && bIncludeRoot) return root->Name() + path;
    return path.empty() ? path : path.substr(1);
}

static Transform* SearchLevels(Transform* root, std::string_view name, int levels) {
    if (!root || root->Name() == name) return root;
    if (levels == 0) return nullptr;

    for (SceneObject* child : root->Owner().Children())
        if (Transform* found = SearchLevels(&child->GetTransform(), name, levels - 1)) return found;
    return nullptr;
}

Transform* FindTransform(Transform* root, std::string_view name, int nDepth) {
    return SearchLevels(root, name, std::max(nDepth, 0) + 1);
}

Transform* FindTransformByPath(Transform* root, std::string_view path) {
    if (!root || root->Name() == path) return root;

    size_t slash;
    do {
        slash = path.find('/');
        root = FindTransform(root, path.substr(0, slash));
        path.remove_prefix(std::min(slash, path.size() - 1) + 1);
    } while (root && slash != path.npos);
    return root;
}

void CollectSubTransform(
    const Transform* root, std::string_view name, std::vector<Transform*>& vCollect, bool bAbsMatch) {
    if (!root || name.empty()) return;

    for (SceneObject* child : root->Owner().Children()) {
        bool isMatch = bAbsMatch ? child->Name() == name : child->Name().find(name) != std::string::npos;
        if (isMatch) vCollect.push_back(&child->GetTransform());
        else CollectSubTransform(&child->GetTransform(), name, vCollect, bAbsMatch);
    }
}

Transform* FindTransformByTag(const Transform* root, std::string_view tag, std::string_view name) {
    for (SceneObject* object : Scenes::FindAllWithTag(tag))
        if (object->Name() == name)
            return IsSubTransform(&object->GetTransform(), root) ? &object->GetTransform() : nullptr;
    return nullptr;
}

void SetActive(Transform* pTrans, bool bActive) {
    if (pTrans) pTrans->SetLocalPosition(bActive ? Vector3::Zero : INVAILD_POS);
}

void SetRenderLayer(SceneObject* pGo, int layer, bool bChild) {
    if (!pGo || pGo->layer == layer) return;

    pGo->layer = layer;
    if (!bChild) return;
    for (SceneObject* child : pGo->Children()) SetRenderLayer(child, layer);
}

}
