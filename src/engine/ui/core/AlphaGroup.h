#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/events/UIRaycast.h"

namespace engine {

// Fades and silences all below it at once. Groups inside groups multiply.
class AlphaGroup : public Component, public IRaycastFilter {
    TYPE(AlphaGroup, Component)
public:
    float alpha = 1; // applied when drawing: changing it dirties nothing

    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool isInteractable);
    bool BlocksRaycasts() const { return blocksRaycasts; }
    void SetBlocksRaycasts(bool blocks) { blocksRaycasts = blocks; }
    bool IgnoresParentGroups() const { return ignoreParentGroups; }
    void SetIgnoreParentGroups(bool ignores);

    // What the groups on an object and above it make of it together.
    static bool AllowInteraction(const SceneObject& object);
    static float AlphaOf(const SceneObject* object);

    bool IsRaycastLocationValid(const Vector2&, const Camera*) const override { return blocksRaycasts; }
    void OnEnable() override;
    void OnDisable() override;

private:
    void TellBelow();

    bool interactable = true, blocksRaycasts = true, ignoreParentGroups = false;

    FIELDS(alpha, interactable, blocksRaycasts, ignoreParentGroups)
};

// A component that shows whether the groups around it allow interaction.
class IAlphaGroupListener {
public:
    virtual void OnAlphaGroupChanged() = 0; // interaction may have been allowed or forbidden

protected:
    ~IAlphaGroupListener() = default;
};

}
