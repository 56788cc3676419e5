/*
 * Checks, hides and clones item templates; a clone reaches its parent already inactive, so that
 * joining the scene does not wake it.
 */
#include "ui/widgets/list/ItemTemplates.h"

#include "core/Logger.h"

namespace morvane {

bool IsUsableTemplate(const SceneObject* original, const SceneObject& parent) {
    if (!original || !parent.IsBelow(*original)) return original;

    std::string path = parent.Name();
    for (const SceneObject* level = parent.Parent(); level; level = level->Parent()) path = level->Name() + "/" + path;
    Logger::Error("the item template '" + original->Name() + "' contains '" + path + "', the parent of the items");
    return false;
}

void HideTemplate(SceneObject& original) {
    const bool isPrefab = !original.GetScene() && !original.Parent();
    if (!isPrefab) original.SetActive(false);
}

SceneObject& CloneItem(const SceneObject& original, SceneObject& parent) {
    SceneObject& wrapper = SceneObject::NewPrefab(""); // outside any scene, where nothing wakes
    SceneObject& item = original.Clone(&wrapper);
    // This must come before SetParent, which takes the item out of the wrapper and into the
    // parent's scene. Only then can the wrapper be destroyed without its child.
    item.SetActive(false);
    item.SetParent(&parent, false);
    DestroyNow(&wrapper);
    return item;
}

}
