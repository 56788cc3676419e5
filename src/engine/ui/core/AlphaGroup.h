#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/EffectLayer.h"
#include "engine/ui/events/UIRaycast.h"

namespace engine {

// Controls the opacity, interactivity and raycasts of a whole UI subtree. The alphas of nested groups multiply.
class AlphaGroup : public Component, public IRaycastFilter, public EffectLayer {
    TYPE(AlphaGroup, Component)
public:
    float alpha = 1; // applied at draw time, so changing it rebuilds nothing

    float ShownAlpha() const { return SeenValue(EffectKind::Alpha).w; } // with a running effect

    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool isInteractable);
    bool BlocksRaycasts() const { return blocksRaycasts; }
    void SetBlocksRaycasts(bool blocks) { blocksRaycasts = blocks; }
    bool IgnoresParentGroups() const { return ignoreParentGroups; }
    void SetIgnoreParentGroups(bool ignores);

    // These return the combined effect of the groups on an object and its ancestors.
    static bool AllowInteraction(const SceneObject& object);
    static float AlphaOf(const SceneObject* object);

    bool IsRaycastLocationValid(const Vector2&, const Camera*) const override { return blocksRaycasts; }
    void OnEnable() override;
    void OnDisable() override;

    Vector4 OwnValue(EffectKind) const override { return {1, 1, 1, alpha}; }
    void SetOwnValue(EffectKind, const Vector4& value) override { alpha = value.w; }

private:
    void OnEffectChanged() override {}
    void NotifyListeners();

    bool interactable = true, blocksRaycasts = true, ignoreParentGroups = false;

    FIELDS(alpha, interactable, blocksRaycasts, ignoreParentGroups)
};

// Implemented by components that react to the `interactable` setting of the groups above them.
class IAlphaGroupListener {
public:
    virtual void OnAlphaGroupChanged() = 0; // the result of AllowInteraction may have changed

protected:
    ~IAlphaGroupListener() = default;
};

}
