#pragma once

#include "engine/scene/SceneObject.h"
#include "ui/panel/AComSerialized.h"

#include <optional>

namespace morvane {

enum class UIEventType : int { Show, Hide, MoveOut, MoveIn, Count };

// How a part of the interface comes or goes.
struct UIEventData {
    int animationID = 0;      // 0: without one
    Ref<Transform> ApplyRoot; // what the animation moves; none: the object itself
    bool bReverse = false;
    float speedScale = 1;
    FIELDS(animationID, ApplyRoot, bReverse, speedScale)
};

// What stands at the top of every panel and widget: its parts by name, and how it comes and goes.
class UISerialized : public ComSerialized {
    TYPE(UISerialized, ComSerialized)
public:
    std::vector<std::optional<UIEventData>> UIEventDatas; // one for each UIEventType; any may be missing
    std::vector<Ref<SceneObject>> Elements;

    SceneObject* Find(const std::string& strName); // the first element of that name; null if there is none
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
