#include "ui/widgets/list/ItemTemplates.h"

#include "core/Logger.h"
#include "ui/tween/Tweener.h"
#include "ui/tween/TweenerGroup.h"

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
    if (!original.IsActiveSelf()) return original.Clone(&parent);

    SceneObject& wrapper = SceneObject::NewPrefab(""); // outside any scene, where nothing wakes
    SceneObject& item = original.Clone(&wrapper);
    item.SetActive(false);
    item.SetParent(&parent, false);
    DestroyNow(&wrapper);
    return item;
}

void KeepPlace(SceneObject& item) {
    for (Component* component : item.Components()) {
        if (auto* tweener = As<Tweener>(component)) tweener->BackupPlace(item.GetTransform());
        if (auto* tweens = As<TweenerGroup>(component)) tweens->BackupPlace(item.GetTransform());
    }
}

}
