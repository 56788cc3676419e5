#pragma once

#include "engine/scene/SceneObject.h"
#include "ui/panel/AComSerialized.h"

#include <optional>

namespace morvane {

enum class UIEventType : int { Show, Hide, MoveOut, MoveIn, Count };

// The animation that a panel or widget plays for one UIEventType.
struct UIEventData {
    int animationID = 0;      // 0 means no animation.
    Ref<Transform> ApplyRoot; // The transform to animate. If null, the object's own.
    bool bReverse = false;
    float speedScale = 1;
    FIELDS(animationID, ApplyRoot, bReverse, speedScale)
};

// The root component of every panel and widget: holds its elements by name, and its show and hide animations.
class UISerialized : public ComSerialized {
    TYPE(UISerialized, ComSerialized)
public:
    std::vector<std::optional<UIEventData>> UIEventDatas; // Indexed by UIEventType; entries may be missing.
    std::vector<Ref<SceneObject>> Elements;

    SceneObject* Find(const std::string& strName); // Returns the first element of that name, or null.
    const UIEventData* GetEventData(UIEventType type) const;

    virtual void Visible() { Owner().SetActive(true); }
    virtual void Hidden() { Owner().SetActive(false); }

protected:
    void OnSerialized() override;

private:
    std::unordered_map<std::string, Ref<SceneObject>> m_vFinder;

    FIELDS(UIEventDatas, Elements)
};

}
